/*
 * Feeds made-up touches, keys, texts and wheel turns into the input, frame by frame. Each of the
 * three hands has a queue of frames: Act fills an empty one now and then, and WindUp plays the
 * front frame of each. A touch follows a way of points, which begins at a control, a thing or
 * anywhere, or goes around a ring. Every choice is rolled on one generator, so a changed order of
 * rolls changes all that follows.
 */
#include "engine/walkthrough/Fumbler.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/ui/Control.h"
#include "engine/walkthrough/Sight.h"

using Input::Happening;

Fumbler::Fumbler(std::vector<std::string> spared)
    : spared(std::move(spared)), chance(unsigned(Random::Range(0, 1'000'000'000))) {}

void Fumbler::Act() {
    // So many frames pass, on average, before a hand that is free does something.
    constexpr size_t FIRST_FINGER_RESTS = 12, SECOND_FINGER_RESTS = 300, KEYBOARD_RESTS = 90;
    // The dice are rolled only for an empty hand. A plan for something spared comes back empty, so
    // the hand stays free and may try again in the next frame.
    if (firstFinger.empty() && OneIn(FIRST_FINGER_RESTS)) firstFinger = PlanTouch(Input::MOUSE_FINGER);
    if (secondFinger.empty() && OneIn(SECOND_FINGER_RESTS)) secondFinger = PlanTouch(0);
    if (keyboard.empty() && OneIn(KEYBOARD_RESTS)) keyboard = PlanKey();
    WindUp();
}

bool Fumbler::WindUp() {
    bool busy = false;
    for (Plan* plan : {&firstFinger, &secondFinger, &keyboard}) {
        if (plan->empty()) continue;
        for (const Happening& happening : plan->front()) Input::Feed(happening);
        plan->pop_front();
        // Still true for the call that plays the last frame, so only the call after it gives
        // false. Stopping sooner could leave a finger or key down.
        busy = true;
    }
    return busy;
}

Fumbler::Plan Fumbler::PlanTouch(int finger) {
    constexpr size_t LONG_PRESS = 70;
    constexpr float SLOWEST = 12, FASTEST = 70;  // pixels a frame
    std::vector<Vector2> way = Way();
    // Only the start is checked, so a stroke may still pass over something spared.
    if (IsSpared(way.front())) return {};

    Plan plan{{{Happening::TouchMove, finger, way.front()}, {Happening::TouchDown, finger, way.front()}}};
    if (finger != Input::MOUSE_FINGER) plan.front().erase(plan.front().begin());  // only a mouse hovers
    float pace = Between(SLOWEST, FASTEST);
    for (size_t i = 1; i < way.size(); i++) {
        // A distance of 100 at a pace of 30 takes 4 frames of 25 each. The added 1 keeps the
        // division below from zero when two points coincide.
        int frames = 1 + int(Distance(way[i - 1], way[i]) / pace);
        for (int frame = 1; frame <= frames; frame++)
            plan.push_back({{Happening::TouchMove, finger, Lerp(way[i - 1], way[i], float(frame) / frames)}});
    }
    // Empty frames at the end hold the finger still: 70 in one case of 15, otherwise 0 to 4. With
    // none, a tap goes down and up in the same frame.
    plan.resize(plan.size() + (OneIn(15) ? LONG_PRESS : Below(5)));
    plan.back().push_back({Happening::TouchUp, finger, way.back()});
    if (way.size() == 1 && OneIn(5)) {  // an impatient second tap
        // Copied before the pause is added, so the second tap is the same press after 0 to 5 idle
        // frames.
        Plan again = plan;
        plan.resize(plan.size() + Below(6));
        plan.insert(plan.end(), again.begin(), again.end());
    }
    return plan;
}

Fumbler::Plan Fumbler::PlanKey() {
    // A key that is listed twice is pressed twice as often.
    static const std::string KEYS[] = {"Escape", "Escape", "Return", "Return", "Space",     "Tab",
                                       "Left",   "Right",  "Up",     "Down",   "Backspace", "Mouse Right"};
    static const std::string TEXTS[] = {"a", "Zoë 7", " ", "{0} %s", "../\"<b>\\", "画画", "@example.org"};
    if (Input::TextWanted() && OneIn(2))
        return {{{.kind = Happening::Text, .name = TEXTS[Below(std::size(TEXTS))]}}};
    if (OneIn(12)) return {{{.kind = Happening::Wheel, .amount = Between(-5, 5)}}};

    const std::string& key = KEYS[Below(std::size(KEYS))];
    if (std::ranges::count(spared, key)) return {};
    LOG_INFO("[Fumbler] presses {0}", key);
    Plan plan{{{.kind = Happening::KeyDown, .name = key}}};
    // The key is let go in the last of 1 to 5 frames, or of up to 60 in one case of three.
    plan.resize(1 + Below(OneIn(3) ? 60 : 5));
    plan.back().push_back({.kind = Happening::KeyUp, .name = key});
    return plan;
}

std::vector<Vector2> Fumbler::Way() {
    // Of ten cases, four go for a control, two for a thing and two anywhere; the last two are a
    // scribble and a ring.
    size_t whim = Below(10);
    if (whim < 4) return {SomeControl().value_or(Anywhere())};
    if (whim < 6) return {SomeThing().value_or(Anywhere())};
    if (whim < 8) return {Anywhere()};
    return whim == 8 ? Scribble() : Ring();
}

// It may well leave the window.
std::vector<Vector2> Fumbler::Scribble() {
    float reach = Graphics::ScreenSize().y * Between(0.01f, 0.4f);
    std::vector<Vector2> way{(OneIn(3) ? SomeControl() : SomeThing()).value_or(Anywhere())};
    for (size_t turns = 1 + Below(4); turns > 0; turns--)
        way.push_back(way.back() + Vector2{Between(-reach, reach), Between(-reach, reach)});
    return way;
}

std::vector<Vector2> Fumbler::Ring() {
    constexpr int CORNERS = 20;
    Vector2 center = SomeThing().value_or(Anywhere());
    float radius = Graphics::ScreenSize().y * Between(0.01f, 0.25f);
    // From 0.8 to 1.3 turns, so the ring may stay open or overlap itself.
    float sweep = 2 * PI * Between(0.8f, 1.3f);
    std::vector<Vector2> way;
    for (int corner = 0; corner <= CORNERS; corner++) {
        float angle = sweep * float(corner) / CORNERS;
        way.push_back(center + Vector2{std::sin(angle), std::cos(angle)} * radius);
    }
    return way;
}

// Also one that is still sliding in or already fading.
std::optional<Vector2> Fumbler::SomeControl() {
    auto controls = Find::All<Control>();
    // Shuffled so that the first one that will do is a random one.
    std::ranges::shuffle(controls, chance);
    for (auto& control : controls) {
        auto pixel = Sight::Reachable(control->object);
        if (!pixel || IsSpared(*pixel)) continue;
        LOG_INFO("[Fumbler] reaches for {0}/{1}", control->object.Parent()->name, control->object.name);
        return pixel;
    }
    return {};
}

std::optional<Vector2> Fumbler::SomeThing() {
    if (!Camera::Main()) return {};
    auto colliders = Find::All<Collider>();
    std::ranges::shuffle(colliders, chance);
    for (auto& collider : colliders)
        if (auto pixel = Sight::OnScreen(collider->GetBounds().center)) return pixel;
    return {};
}

Vector2 Fumbler::Anywhere() { return Graphics::ScreenSize() * Vector2{Between(0, 1), Between(0, 1)}; }

bool Fumbler::IsSpared(Vector2 pixel) const {
    auto under = Pointer::Under(pixel);
    // Goes up from the frontmost object through its parents, so the name of a panel spares
    // everything inside it.
    for (auto above = under.empty() ? nullptr : under.front(); above; above = above->Parent())
        if (std::ranges::count(spared, above->name)) return true;
    return false;
}

float Fumbler::Between(float least, float most) {
    return std::uniform_real_distribution(least, most)(chance);
}
