/*
 * Gathers what the devices report into one state for each frame. Feed() only queues; in the loop's
 * input phase TakeSnapshot() clears what lasted a frame, then applies the queue in order and puts
 * back what has to wait for the next frame. The queries read that shared Devices state. Questions
 * about what went down or up pass through CurrentEdges(), which answers frames and physics steps
 * from separate records, so that neither takes an edge from the other.
 */
#include "engine/input/Input.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"

namespace {
// What went down and up.
struct Edges {
    std::set<std::string, std::less<>> keysDown, keysUp;
    bool pointerDown = false, pointerUp = false;

    // Over several frames a key can end up in both sets, down in one frame and up in a later one.
    void Add(const Edges& more) {
        keysDown.insert(more.keysDown.begin(), more.keysDown.end());
        keysUp.insert(more.keysUp.begin(), more.keysUp.end());
        pointerDown |= more.pointerDown;
        pointerUp |= more.pointerUp;
    }
};

// What the devices look like in this frame. A finger or a key changes at most once a frame; what came
// later waits for the next one, so that no quick tap is lost.
struct Devices {
    std::vector<Input::Happening> waiting;
    std::vector<Touch> touches;
    Vector2 pointer;
    std::optional<Vector2> mouse;
    // Stays set in the frame in which the finger lifts, so that its last position and path can
    // still be asked for; the next snapshot clears it.
    std::optional<int> pointerFinger;
    std::set<std::string, std::less<>> held;
    Edges ofFrame, ofStep;  // a physics step gets those of all frames since the step before
    int step = 0;           // the number of that step
    std::map<std::string, float, std::less<>> axes;
    float wheel = 0;
    std::string text;
    bool textWanted = false;

    Devices() {
        Loop::Get().At(Phase::Input, [this] { TakeSnapshot(); });
    }

    void TakeSnapshot();
    bool Take(const Input::Happening& happening);
    bool TakeTouch(const Input::Happening& happening);
    bool TakeKey(const Input::Happening& happening);
};

Devices& TheDevices() { return Loop::Get().Part<Devices>(); }

const Edges& CurrentEdges() {
    static const Edges NONE;
    const Devices& devices = TheDevices();
    if (!Time::InPhysicsStep()) return devices.ofFrame;
    // Edges belong to the one step whose number they carry. When several steps run in a frame, the
    // first gets them and the others get none, so that one press does not act twice.
    return devices.step == Time::PhysicsStepNumber() ? devices.ofStep : NONE;
}

// Letters, and the keys that change where and how they stand.
bool Writes(const Input::Happening& happening) {
    constexpr std::string_view KEYS[] = {"Backspace", "Delete", "Left", "Right", "Home", "End", "Tab"};
    return happening.kind == Input::Happening::Text ||
           (happening.kind == Input::Happening::KeyDown && std::ranges::count(KEYS, happening.name));
}

bool IsOver(const Touch& touch) {
    return touch.phase == TouchPhase::Ended || touch.phase == TouchPhase::Canceled;
}

void Devices::TakeSnapshot() {
    // A touch that ended was shown for one frame and goes now; the others rest until something new
    // is taken for them.
    std::erase_if(touches, IsOver);
    for (Touch& touch : touches) {
        touch.phase = TouchPhase::Stationary;
        touch.delta = {};
        touch.path.clear();
    }
    // Has to come before ofFrame is emptied, which still tells here that the pointer lifted in the
    // last frame.
    if (ofFrame.pointerUp) pointerFinger.reset();
    ofFrame = {};
    wheel = 0;
    text.clear();

    std::vector<Input::Happening> later;
    // Whether next must stay behind waits. Letters and editing keys form one source, whatever
    // their names, since their order decides what is written.
    auto sameSource = [](const Input::Happening& waits, const Input::Happening& next) {
        if (Writes(waits) && Writes(next)) return true;
        if (waits.kind == Input::Happening::Text) return false;
        // The comparisons rely on the order of Happening::Kind: the touches first, then the keys,
        // then the rest.
        bool touch = next.kind <= Input::Happening::TouchUp,
             key = !touch && next.kind <= Input::Happening::KeyUp;
        if (waits.kind <= Input::Happening::TouchUp) return touch && waits.finger == next.finger;
        return key && waits.name == next.name;
    };
    // Once something is put back, all that follows from its source is put back, too, or a finger
    // could lift before it moved. Down, move and up of one finger, fed together, take two frames:
    // Began, then Ended with the move in its delta.
    for (auto& happening : std::exchange(waiting, {})) {
        bool blocked =
            std::any_of(later.begin(), later.end(), [&](auto& one) { return sameSource(one, happening); });
        if (blocked || !Take(happening)) later.push_back(std::move(happening));
    }
    // Goes ahead of whatever is fed before the next snapshot, so the order holds across frames.
    waiting = std::move(later);

    // The edges are meant for the next step. While step 41 is the latest, frame after frame adds
    // to those for 42; once 42 has run, they are dropped and collecting starts for 43.
    if (step != Time::PhysicsStepNumber() + 1) ofStep = {};
    step = Time::PhysicsStepNumber() + 1;
    if (Time::Scale() > 0) ofStep.Add(ofFrame);  // what is pressed in a pause is not meant for the hero
}

bool Devices::Take(const Input::Happening& happening) {
    switch (happening.kind) {
        case Input::Happening::TouchDown:
        case Input::Happening::TouchMove:
        case Input::Happening::TouchUp: return TakeTouch(happening);
        case Input::Happening::KeyDown:
        case Input::Happening::KeyUp: return TakeKey(happening);
        case Input::Happening::Text: text += happening.name; return true;
        case Input::Happening::Wheel: wheel += happening.amount; return true;
        // An axis keeps its value until the device reports another, while the wheel's turns add up
        // within a frame.
        case Input::Happening::Axis: axes[happening.name] = happening.amount; return true;
    }
    return true;
}

bool Devices::TakeTouch(const Input::Happening& happening) {
    if (happening.finger == Input::MOUSE_FINGER) mouse = happening.position;
    auto touch = std::find_if(touches.begin(), touches.end(),
                              [&](auto& one) { return one.finger == happening.finger; });
    bool down = happening.kind == Input::Happening::TouchDown,
         up = happening.kind == Input::Happening::TouchUp;
    if (touch == touches.end()) {
        if (down) {
            touches.push_back(
                {happening.finger, TouchPhase::Began, happening.position, {}, {happening.position}});
            // Further fingers do not take the pointer over while the first one holds it.
            if (!pointerFinger) {
                pointerFinger = happening.finger;
                ofFrame.pointerDown = true;
            }
        }
        // A mouse also moves without a button held.
        if (!up && (pointerFinger == happening.finger || !pointerFinger)) pointer = happening.position;
        // Taken even if it is an up without a touch: put back, it would block this finger's next
        // touch.
        return true;
    }
    // Began and Ended each have to be seen for a frame, so whatever would overwrite them waits.
    if (touch->phase == TouchPhase::Began || IsOver(*touch)) return false;
    // Several moves in a frame add up, each measured from the position before it is replaced.
    touch->delta += happening.position - touch->position;
    touch->position = happening.position;
    // A finger that lifts where it last moved to adds no second point.
    if (touch->path.empty() || touch->path.back() != happening.position)
        touch->path.push_back(happening.position);
    touch->phase = up ? TouchPhase::Ended : TouchPhase::Moved;
    if (pointerFinger == happening.finger) {
        pointer = happening.position;
        ofFrame.pointerUp = up;
    }
    return true;
}

bool Devices::TakeKey(const Input::Happening& happening) {
    const std::string& key = happening.name;
    bool down = happening.kind == Input::Happening::KeyDown;
    if (held.contains(key) == down) return true;  // a key that repeats itself while held
    // A key pressed and released at once goes down in this frame and up in the next.
    if (ofFrame.keysDown.contains(key) || ofFrame.keysUp.contains(key)) return false;
    // With "a" and then Backspace in one frame, the field would delete first and keep the "a"; so
    // Backspace waits.
    if (!text.empty() && Writes(happening))
        return false;  // a field takes the frame's keys before its letters
    (down ? ofFrame.keysDown : ofFrame.keysUp).insert(key);
    if (down)
        held.insert(key);
    else
        held.erase(key);
    return true;
}
}  // namespace

const std::vector<Touch>& Input::Touches() { return TheDevices().touches; }
Vector2 Input::PointerPosition() { return TheDevices().pointer; }

const std::vector<Vector2>& Input::PointerPath() {
    // Static, because a reference to it is returned.
    static const std::vector<Vector2> NOWHERE;
    for (const Touch& touch : Touches())
        if (touch.finger == TheDevices().pointerFinger) return touch.path;
    return NOWHERE;
}

std::optional<Vector2> Input::MousePosition() { return TheDevices().mouse; }
// The finger is still noted in the frame in which it lifts, hence the second test.
bool Input::PointerDown() { return TheDevices().pointerFinger && !TheDevices().ofFrame.pointerUp; }
bool Input::PointerWentDown() { return CurrentEdges().pointerDown; }
bool Input::PointerWentUp() { return CurrentEdges().pointerUp; }
float Input::Wheel() { return TheDevices().wheel; }

bool Input::IsDown(std::string_view key) { return TheDevices().held.contains(key); }
bool Input::WentDown(std::string_view key) { return CurrentEdges().keysDown.contains(key); }
bool Input::WentUp(std::string_view key) { return CurrentEdges().keysUp.contains(key); }
// Clears the press for frames and physics steps alike; the key still counts as held.
void Input::UseUp(std::string_view key) {
    TheDevices().ofFrame.keysDown.erase(std::string(key));
    TheDevices().ofStep.keysDown.erase(std::string(key));
}
std::string Input::TypedText() { return TheDevices().text; }

void Input::WantText(bool wanted) { TheDevices().textWanted = wanted; }
bool Input::TextWanted() { return TheDevices().textWanted; }

float Input::Axis(std::string_view name) {
    struct Keys {
        std::string_view axis, less[2], more[2];
    };
    static constexpr Keys KEYS[] = {{"Horizontal", {"Left", "A"}, {"Right", "D"}},
                                    {"Vertical", {"Down", "S"}, {"Up", "W"}}};
    auto& axes = TheDevices().axes;
    auto pad = axes.find(name);
    float value = pad == axes.end() ? 0 : pad->second;
    for (auto& keys : KEYS) {
        if (keys.axis != name || TextWanted()) continue;  // who writes does not walk
        // Two keys for the same side count once, and opposite sides cancel out. A pad at 0.6 with
        // "D" held makes 1.6, which is cut to 1.
        value += float(IsDown(keys.more[0]) || IsDown(keys.more[1])) -
                 float(IsDown(keys.less[0]) || IsDown(keys.less[1]));
    }
    return std::clamp(value, -1.0f, 1.0f);
}

void Input::Feed(Happening happening) { TheDevices().waiting.push_back(std::move(happening)); }
