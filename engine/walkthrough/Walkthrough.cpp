/*
 * Plays the steps of a walkthrough against the running game. Play hands each line to Do, which
 * picks a method by the first word; that method finds its target through Sight, feeds made-up
 * input and lets time pass. Time passes through Frame, which also counts the frames that deadlines
 * are measured in and checks the log for errors. A step fails by throwing an Error, to which Play
 * adds the place and a picture. Finish belongs after the last line, as it looks for expected
 * errors that never came.
 */
#include "engine/walkthrough/Walkthrough.h"

#include <filesystem>
#include <fstream>
#include <map>

#include "engine/animation/Skeleton.h"
#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "engine/navigation/NavigationShapes.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Cutout.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Rectangle.h"
#include "engine/walkthrough/Fumbler.h"

const char* const Walkthrough::HELP = R"(A walkthrough has a step a line, as one would tell a friend:

  start [SWITCHES]            starts the game; again: quits, and starts it anew on the same files
  from WALKTHROUGH            begins with a copy of the files that another one left
  include FILE                the steps of FILE.txt
  until CONDITION [within N]  waits, for 20 seconds unless it says otherwise
  expect CONDITION            it is so now
  expect error WORDS          such an error will be logged; any other one fails the walkthrough
  if CONDITION then STEP      which may be an include, as in a repeat or a stroll
  repeat STEP until CONDITION [within N]
  try STEP                    goes on when it fails; a logged error counts all the same
  wait SECONDS
  picture WORDS               writes WORDS.png

  click NAME                  a control, as soon as a finger can reach it
  hold NAME SECONDS
  tap PLACE
  go PLACE [to N]             taps along the way until the hero is there, or N units from it
  steer PLACE [to N]          the same with the arrow keys
  stroke PLACE PLACE...       draws or drags through them
  stroke over NAME            scribbles across it
  circle PLACE RADIUS
  push PLACE PLACE SECONDS    drags, and rests at the end
  key NAME [SECONDS]          Space, Escape, Return, Left, A ...
  type WORDS
  wheel AMOUNT
  fumble SECONDS [sparing NAME...]
                              a careless player's taps, strokes and keys, by the seed; never on those
                              controls and keys. If they end the game, the next step is the next start
  dismiss NAME...             clicks the first of them that can be reached, until none can for a second
  stroll [else STEP]          taps around the hero, who has to walk a few steps; the step comes between tries

  NAME       of an active object, or the words of a text: Farmer, "Rain pencil", Dialog/Yes, Slot#2
  PLACE      NAME, or NAME @X,Y: on a canvas in shares of its rectangle from the lower left, in the world in
             units along the ground, right and up the screen. "screen" is the whole screen; @X,Y alone goes by
             the name before it
  CONDITION  scene NAME | text WORDS | sound PATH | file PATH | time runs | no CONDITION
             NAME shows | NAME is gone | NAME is [not] STATE, of its state machine
             NAME is near [N] NAME | NAME is far [N] from NAME
             NAME.member is [not | above | below] VALUE: a described field, a const operation, or a
             variable of its machine
)";

// Time is counted in frames of this length and not by the clock, so a slow machine does not run
// into a deadline sooner. A patience of 20 seconds comes to about 1200 frames.
static constexpr float FRAME_SECONDS = 1 / 60.0f;
static constexpr float USUAL_PATIENCE = 20, WALKING_PATIENCE = 90;

namespace {
// A type of its own, so that Try can tell an error in the log from a step that merely failed.
struct LoggedError : Error {
    using Error::Error;
};
}  // namespace

Walkthrough::Walkthrough(Options options)
    : options(std::move(options)), listening([this](LogLevel level, std::string_view line) {
          // Lines are collected here and judged later by CheckLog, so whatever logged the error
          // first finishes what it was doing.
          if (level == LogLevel::Error) errors.emplace_back(line);
      }) {}

void Walkthrough::Play(const std::vector<ScriptLine>& lines) {
    for (const ScriptLine& line : lines) {
        // Once a fumble has ended the game, the remaining lines have nothing to act on. An
        // included file and the one around it stop by the same flag.
        if (fumbledOut) return;
        try {
            Do(line);
        } catch (const Error& error) {
            // A failure inside an included file comes through here once for the inner line and
            // again for the outer one, so the message names both places, the outer first.
            WritePicture("failed");
            throw Error(Format("{0}: {1}: {2}\nIt looked like {3}/failed.png", line.Place(), line.Text(),
                               error.what(), options.pictures));
        }
    }
}

void Walkthrough::CheckLog() {
    // The list is emptied before it is judged; otherwise an error that has been thrown would be
    // met again at the next frame.
    for (const std::string& error : std::exchange(errors, {})) {
        auto expected = std::ranges::find_if(expectedErrors,
                                             [&](auto& words) { return error.find(words) != error.npos; });
        if (expected == expectedErrors.end()) throw LoggedError("an error was logged: " + error);
        // An expectation is used up by one error. If the same error is logged twice, it takes two
        // "expect error" lines.
        expectedErrors.erase(expected);
    }
}

void Walkthrough::Finish() {
    // Errors logged since the last frame come first, as they may still meet an expectation.
    CheckLog();
    if (!expectedErrors.empty()) throw Error("this error was never logged: " + expectedErrors.front());
}

// The line is a copy, because reading uses up its words. Repeat and Stroll can hand in the same
// step again and it starts from its first word.
void Walkthrough::Do(ScriptLine line) {
    static const std::map<std::string, void (Walkthrough::*)(ScriptLine&)> STEPS = {
        {"until", &Walkthrough::Until},     {"expect", &Walkthrough::Expect},
        {"if", &Walkthrough::If},           {"repeat", &Walkthrough::Repeat},
        {"wait", &Walkthrough::Wait},       {"picture", &Walkthrough::Picture},
        {"click", &Walkthrough::Click},     {"hold", &Walkthrough::Hold},
        {"tap", &Walkthrough::Tap},         {"go", &Walkthrough::Go},
        {"steer", &Walkthrough::Steer},     {"stroke", &Walkthrough::Stroke},
        {"circle", &Walkthrough::Circle},   {"push", &Walkthrough::Push},
        {"key", &Walkthrough::Key},         {"type", &Walkthrough::Type},
        {"wheel", &Walkthrough::Wheel},     {"fumble", &Walkthrough::Fumble},
        {"dismiss", &Walkthrough::Dismiss}, {"stroll", &Walkthrough::Stroll},
        {"try", &Walkthrough::Try}};
    auto step = STEPS.find(line.Word());
    if (step == STEPS.end()) throw Error("there is no such step");
    (this->*step->second)(line);
    // Leftover words fail the step after it has been carried out, since only its method knows how
    // many it needs.
    line.ExpectEnd();
}

// An include cannot go through Do, which has no entry for it. Its lines hang on the whole line and
// not on the part cut out of it, so both are passed.
void Walkthrough::DoWithin(const ScriptLine& line, ScriptLine step) {
    if (step.Take("include")) return Play(line.included);
    Do(step);
}

void Walkthrough::Frame() {
    // Asking for a frame after the game's end is a failure. Callers for whom the end is acceptable
    // look at Quitting first, as Pass and Fumble do.
    if (Loop::Get().Quitting()) throw Error("the game has ended");
    if (options.step)
        options.step(FRAME_SECONDS);
    else
        Loop::Get().Step(FRAME_SECONDS);
    // Counted before the log is checked, so the frame counts even if CheckLog throws.
    frames++;
    CheckLog();
}

// Rounds to whole frames: 0.4 seconds are 24. It stops quietly when the game quits, so a click
// that closes the game does not fail in the frames after it.
void Walkthrough::Pass(float seconds) {
    for (int left = int(std::lround(seconds / FRAME_SECONDS)); left > 0 && !Loop::Get().Quitting(); left--)
        Frame();
}

// A condition returns an empty string when it is met, or else what is the case instead, which
// becomes the error. It is asked before any frame passes: with 0 seconds, as Expect uses, it is
// asked once and the game does not move.
void Walkthrough::Await(const Condition& condition, float seconds) {
    int last = frames + int(seconds / FRAME_SECONDS);
    for (std::string instead = condition(); !instead.empty(); instead = condition()) {
        if (frames >= last) throw Error(instead);
        Frame();
    }
}

static float ReadPatience(ScriptLine& line) { return line.Take("within") ? line.Number() : USUAL_PATIENCE; }

void Walkthrough::Until(ScriptLine& line) {
    // Read in a statement of its own, as the order in which arguments are evaluated is not fixed
    // and both take their words from the same line.
    Condition condition = ReadCondition(line);
    Await(condition, ReadPatience(line));
}

void Walkthrough::Expect(ScriptLine& line) {
    if (line.Take("error")) return expectedErrors.push_back(Join(line.Rest(), " "));
    Await(ReadCondition(line), 0);
}

void Walkthrough::If(ScriptLine& line) {
    Condition condition = ReadCondition(line);
    if (!line.Take("then")) throw Error("\"then\" is missing");
    // Cut out whether or not the condition holds, so that no words are left over for ExpectEnd to
    // complain about.
    ScriptLine step = line.Cut();
    if (condition().empty()) DoWithin(line, step);
}

void Walkthrough::Repeat(ScriptLine& line) {
    ScriptLine step = line.Cut("until");
    Condition condition = ReadCondition(line);
    // The frames that the step itself takes count too. The limit is looked at between rounds, so a
    // long step that has begun may run past it.
    int last = frames + int(ReadPatience(line) / FRAME_SECONDS);
    for (std::string instead = condition(); !instead.empty(); instead = condition()) {
        if (frames >= last) throw Error(instead);
        DoWithin(line, step);
        // The game is over, and the Frame below would report that as a failure.
        if (fumbledOut) return;
        // Moves the count on even when the step takes no time, such as an "if" that does not
        // apply; without it the limit would never come.
        Frame();
    }
}

void Walkthrough::Try(ScriptLine& line) {
    try {
        Do(line.Cut());
    } catch (const LoggedError&) {
        throw;
    } catch (const Error& error) {
        LOG_INFO("{0} was tried in vain: {1}", line.Text(), error.what());
    }
}

void Walkthrough::Wait(ScriptLine& line) { Pass(line.Number()); }

void Walkthrough::Picture(ScriptLine& line) { WritePicture(Join(line.Rest(), " ")); }

void Walkthrough::WritePicture(const std::string& name) {
    std::filesystem::create_directories(options.pictures);
    std::string path = Files::Join(options.pictures, name + ".png");
    std::ofstream file(path, std::ios::binary);
    // A file that could not be opened is noticed here as well, as writing to it leaves the stream
    // failed.
    if (!(file << Graphics::Screenshot()->EncodePng())) throw Error("cannot write " + path);
}

// Down at the first corner, along the lines at a hand's pace, up at the last.
void Walkthrough::Touch(const std::vector<Vector2>& corners, float restSeconds) {
    // At most 18 pixels a frame, or about 1080 a second. Needs at least one corner; with a single
    // one the loop is skipped and it is a tap.
    constexpr float PIXELS_APART = 6;
    constexpr int PLACES_PER_FRAME = 3;
    auto feed = [](Input::Happening::Kind kind, Vector2 at) { Input::Feed({kind, Input::MOUSE_FINGER, at}); };

    feed(Input::Happening::TouchMove, corners.front());
    feed(Input::Happening::TouchDown, corners.front());
    // The finger stays down for three frames even without a rest, so that the game sees it down
    // before it is lifted.
    Pass(3 * FRAME_SECONDS);
    int fed = 0;
    for (size_t i = 1; i < corners.size(); i++) {
        // A line of 100 pixels gets 1 + 16 = 17 places, a little under 6 pixels apart. The 1 keeps
        // two equal corners from dividing by zero.
        int places = 1 + int(Distance(corners[i - 1], corners[i]) / PIXELS_APART);
        for (int place = 1; place <= places; place++) {
            feed(Input::Happening::TouchMove, Lerp(corners[i - 1], corners[i], float(place) / float(places)));
            // The count runs on over the corners, so a shape of many short lines does not cost a
            // frame for each of them.
            if (++fed % PLACES_PER_FRAME == 0) Frame();
        }
    }
    Pass(restSeconds);
    feed(Input::Happening::TouchUp, corners.back());
    Pass(3 * FRAME_SECONDS);
}

// Nobody hits what is still sliding in.
Vector2 Walkthrough::AwaitReachable(const std::string& name) {
    constexpr int FRAMES_AT_REST = 4;
    constexpr float RESTING_PIXELS = 1.5f;
    Vector2 pixel;
    int resting = 0;
    Await(
        [&]() -> std::string {
            auto candidates = Sight::Named(name);
            for (auto& object : candidates) {
                auto reached = Sight::Reachable(*object);
                if (!reached) continue;
                // Compared with the place one frame earlier: it takes four looks in a row that
                // differ by less than 1.5 pixels. A button sliding 2 pixels a frame keeps the
                // count at 0, one drifting by 1 counts as resting.
                resting = Distance(*reached, pixel) < RESTING_PIXELS ? resting + 1 : 0;
                pixel = *reached;
                return resting < FRAMES_AT_REST ? "it does not come to rest" : "";
            }
            // Being covered for a single frame starts the count anew. The answer tells a wrong
            // name from a control that is there but cannot be touched.
            resting = 0;
            return candidates.empty() ? "there is no " + name : "it is hidden, covered or switched off";
        },
        USUAL_PATIENCE);
    return pixel;
}

void Walkthrough::Click(ScriptLine& line) { Touch({AwaitReachable(line.Word())}); }

void Walkthrough::Hold(ScriptLine& line) {
    Vector2 pixel = AwaitReachable(line.Word());
    Touch({pixel}, line.Number());
}

// A place that begins with @ keeps the object from before: in "stroke Farmer @3,0 @0,5" both
// offsets count from the Farmer. With nothing before it, it counts in shares of the screen.
static Sight::Spot ReadSpot(ScriptLine& line, Ref<SceneObject> before = {}) {
    Sight::Spot spot{before};
    if (!line.Peek().starts_with('@'))
        spot.object = line.Take("screen") ? nullptr : Sight::Require(line.Word());
    if (!line.Peek().starts_with('@')) return spot;

    // The offset has to be a single word: "@3,-2" gives 3 and -2, but with a blank after the comma
    // the second part is missing and it fails.
    auto numbers = Split(line.Word().substr(1), ',');
    if (numbers.size() != 2 || !ParseNumber(numbers[0]) || !ParseNumber(numbers[1]))
        throw Error("a place is written @X,Y");
    spot.offset = Vector2{float(*ParseNumber(numbers[0])), float(*ParseNumber(numbers[1]))};
    return spot;
}

void Walkthrough::Tap(ScriptLine& line) { Touch({ReadSpot(line).Pixel()}); }

void Walkthrough::Push(ScriptLine& line) {
    Sight::Spot from = ReadSpot(line), to = ReadSpot(line, from.object);
    // Both pixels are worked out before the finger goes down, so a thing that moves with the drag
    // does not shift its own target.
    Touch({from.Pixel(), to.Pixel()}, line.Number());
}

// A zigzag from side to side, over the ground on which it stands.
static std::vector<Vector2> ScribbleOver(Ref<SceneObject> object) {
    constexpr int TURNS = 4;
    Vector3 extents = Sight::BoundsOf(*object).extents;
    // At least 4 units to each side for small things and at most 8 for large ones. A reach of 4
    // gives the corners (-4,-2), (-2,4), (0,-2), (2,4) and (4,-2).
    float reach = std::clamp(std::max(extents.x, extents.z), 4.0f, 8.0f);
    std::vector<Vector2> corners;
    for (int turn = 0; turn <= TURNS; turn++) {
        Vector2 offset{reach * (2.0f * float(turn) / TURNS - 1), turn % 2 ? reach : -reach / 2};
        corners.push_back(Sight::Spot{object, offset}.Pixel());
    }
    return corners;
}

void Walkthrough::Stroke(ScriptLine& line) {
    if (line.Take("over")) return Touch(ScribbleOver(Sight::Require(line.Word())));
    std::vector<Vector2> corners;
    Sight::Spot spot;
    // Reads at least one place, as Touch needs a corner; a line without any fails in ReadSpot.
    do {
        spot = ReadSpot(line, spot.object);
        corners.push_back(spot.Pixel());
    } while (!line.AtEnd());
    Touch(corners);
}

// Round on the screen, and with its end across its start, as a hand closes a shape.
static std::vector<Vector2> LoopAround(Vector2 center, float radius) {
    constexpr int CORNERS = 40;
    constexpr float TURNS = 1.08f;
    std::vector<Vector2> corners;
    for (int corner = 0; corner <= CORNERS; corner++) {
        float share = float(corner) / CORNERS, angle = 2 * PI * TURNS * share;
        // The radius is 1.125 times as large at both ends as in the middle. After a full turn the
        // line is at 1.09, inside its start, and 29 degrees later it is at 1.125 where the
        // beginning had 1.09, so the two must have crossed.
        float out = radius * (1 + 0.5f * (share - 0.5f) * (share - 0.5f));
        corners.push_back(center + Vector2{std::sin(angle), std::cos(angle)} * out);
    }
    return corners;
}

void Walkthrough::Circle(ScriptLine& line) {
    constexpr int CORNERS = 36;
    Sight::Spot spot = ReadSpot(line);
    bool inWorld = spot.object && !spot.object->GetComponent<Rectangle>();
    Vector2 middle = spot.offset.value_or(inWorld ? Vector2{} : Vector2{0.5f, 0.5f});
    float radius = line.Number();
    if (inWorld) {
        Vector2 center = spot.Pixel();
        // The radius is in units of the world, so a second point that far to the right tells how
        // many pixels it is here. The loop is then round on the screen, whatever the slant of the
        // ground.
        spot.offset = middle + Vector2{radius, 0};
        return Touch(LoopAround(center, Distance(center, spot.Pixel())));
    }
    std::vector<Vector2> corners;
    for (int corner = 0; corner <= CORNERS; corner++) {
        float angle = 2 * PI * float(corner) / CORNERS;
        // Shares count separately for width and height: a radius of 0.4 on a rectangle of 200 by
        // 100 reaches 80 pixels sideways and 40 up. The last corner falls on the first and closes
        // the line.
        spot.offset = middle + Vector2{std::cos(angle), std::sin(angle)} * radius;
        corners.push_back(spot.Pixel());
    }
    Touch(corners);
}

static float GroundDistance(Vector3 a, Vector3 b) { return Vector2{a.x - b.x, a.z - b.z}.Length(); }

// The point so far along the way, or its end.
static Vector3 AlongWay(const std::vector<Vector3>& way, float distance) {
    // With corners at 0, 10 and 25, a distance of 12 uses up the first 10 and ends 2/15 into the
    // second part. Equal corners are skipped before the division, as a distance of 0 is not below
    // 0.
    for (size_t i = 1; i < way.size(); i++) {
        float length = Distance(way[i - 1], way[i]);
        if (distance < length) return Lerp(way[i - 1], way[i], distance / length);
        distance -= length;
    }
    return way.back();
}

// The loop that Go and Steer share: measure, find a new path, let advance do its part, pass a
// frame. The path is sought anew each round because both the hero and the goal may move.
void Walkthrough::WalkTo(ScriptLine& line, const Advance& advance) {
    constexpr float BESIDE_THE_WAY = 12;  // the middle of a thing that is walked up to
    Sight::Spot spot = ReadSpot(line);
    float closeEnough = line.Take("to") ? line.Number() : 3;
    // With no offset or a small one, the object itself is walked up to. Go is then told of it, so
    // that its own parts do not count as standing in the way.
    bool isThing = !spot.offset || spot.offset->Length() < BESIDE_THE_WAY;
    int last = frames + int(WALKING_PATIENCE / FRAME_SECONDS);
    Vector3 goal;
    for (bool first = true;; first = false) {
        if (first ||
            (spot.object && spot.object->IsActive()))  // what is picked up on arrival is gone by then
            goal = spot.offset ? spot.InWorld() : spot.object->transform.Position();
        auto walker = Find::ByTag(options.walkerTag);
        if (!walker) throw Error("nobody is there to walk");
        Vector3 here = walker->transform.Position();
        // The middle of a house cannot be stood on, so the hero heads for the nearest walkable
        // point.
        Vector3 end = Navigation::NearestPoint(goal, BESIDE_THE_WAY).value_or(goal);
        // Within 2 units of that point counts as arrived, whatever N is. With N at 3, a goal 7
        // away and the end 1.5 away, it is min(7, 1.5 + 3 - 2) = 2.5, which is enough.
        float left = std::min(GroundDistance(here, goal), GroundDistance(here, end) + closeEnough - 2);
        if (left <= closeEnough) return;
        if (frames >= last) throw Error(Format("the hero stays {0} away", left));

        NavigationPath path = Navigation::FindPath(here, end);
        if (path.Found()) advance(path.corners, isThing ? spot.object.Get() : nullptr);
        // Needed even after an advance that only presses keys, or when no path was found: the hero
        // has to move and the limit has to come nearer.
        Frame();
    }
}

// Without a whole the answer is no, as the climb ends before a null could be compared.
static bool IsPartOf(const SceneObject& object, const SceneObject* whole) {
    for (const SceneObject* above = &object; above; above = above->Parent().Get())
        if (above == whole) return true;
    return false;
}

// A figure, a house, or a thing whose drawing is seen there. What nobody feels is only scenery.
static bool Stands(const RaycastHit& hit, const Ray& ray) {
    constexpr float TALL = 10;
    if (hit.object->GetComponent<Skeleton>()) return true;
    if (hit.object->GetComponent<NavigationObstacle>() && hit.collider->GetBounds().Size().y > TALL)
        return true;
    // The part that is touched hangs beside the drawing, below the same thing.
    constexpr float SAME_THING = 12;
    // Keeps a parent that holds many things from lending the drawing of a distant one to this hit.
    auto isNear = [&](auto& look) {
        return Distance(look->transform.Position(), hit.object->transform.Position()) < SAME_THING;
    };
    auto isSeen = [&](auto& drawing) { return !drawing->lies && isNear(drawing) && drawing->IsMetBy(ray); };
    auto whole = hit.object->Parent();
    return std::ranges::any_of(hit.object->GetComponentsInChildren<Cutout>(), isSeen) ||
           (whole && (std::ranges::any_of(whole->GetComponentsInChildren<Cutout>(), isSeen) ||
                      std::ranges::any_of(whole->GetComponentsInChildren<Skeleton>(), isNear)));
}

// Something stands before this place, or before the goal, and would be meant in its stead: a drawing is often
// larger than what is felt of it.
static bool IsHidden(Vector3 place, Vector2 pixel, const SceneObject* goal) {
    Ray ray = Camera::Main()->ScreenToRay(pixel);
    // Depth along the ray, the same measure by which the drawings below are judged to be before or
    // behind the place.
    float away = Dot(place - ray.origin, ray.direction);
    for (auto& drawing : Find::All<Cutout>()) {
        if (drawing->lies || !drawing->GetComponent<Collider>() || IsPartOf(drawing->object, goal)) continue;
        bool isBefore = Dot(drawing->transform.Position() - ray.origin, ray.direction) < away;
        if (isBefore && drawing->IsMetBy(ray)) return true;
    }
    constexpr float INTO_THE_GROUND = 12;  // what is felt of a figure; what it hears reaches much deeper
    for (auto& hit : Physics::RaycastAll(ray, away + INTO_THE_GROUND)) {
        // The first hit that belongs to the goal or stands decides; mere scenery is passed over.
        if (IsPartOf(*hit.object, goal)) return false;
        if (Stands(hit, ray)) return true;
    }
    return false;
}

// It taps bare ground along the way, or else beside it, while there is any.
void Walkthrough::Go(ScriptLine& line) {
    WalkTo(line, [this](const std::vector<Vector3>& way, const SceneObject* goal) {
        constexpr float FARTHEST = 24, NEARER = 4, BETWEEN_TAPS = 0.4f;
        std::optional<Vector2> chosen;
        auto finds = [&](float aside) {
            // Looks 24 units ahead first, then 20 and so on down to 4, as far taps need fewer
            // stops. If the way is shorter than that, AlongWay gives its end.
            for (float ahead = FARTHEST; ahead > 0; ahead -= NEARER) {
                Vector3 place = AlongWay(way, ahead);
                place += Cross(Vector3::Up, place - way.front()).Normalized() * aside;
                auto pixel = Sight::OnScreen(place);
                if (!pixel || !Pointer::Under(*pixel).empty()) continue;
                // The first place that is on the screen and under no control is kept as a
                // makeshift, in case all the others are hidden or off the mesh as well.
                if (!chosen) chosen = pixel;
                if (IsHidden(place, *pixel, goal) || !Navigation::IsOnMesh(place)) continue;
                chosen = pixel;
                return true;
            }
            return false;
        };
        for (float aside : {0, 8, -8, 16, -16})
            if (finds(aside)) break;
        // Nothing to tap just now; WalkTo passes a frame and asks again with a new path.
        if (!chosen) return;
        Touch({*chosen});
        Pass(BETWEEN_TAPS);
    });
}

static void FeedKey(const std::string& name, bool down) {
    Input::Feed({down ? Input::Happening::KeyDown : Input::Happening::KeyUp, 0, {}, name});
}

void Walkthrough::Steer(ScriptLine& line) {
    auto press = [](Vector2 direction) {
        constexpr float SLANT = 0.38f;  // half way between straight and diagonal
        // All four keys are fed each time, down or up, so a turn also releases the old direction.
        // (0.9, 0.43) presses Right and Up, (0.95, 0.3) only Right, and a zero direction lets go
        // of everything.
        FeedKey("Right", direction.x > SLANT);
        FeedKey("Left", direction.x < -SLANT);
        FeedKey("Up", direction.y > SLANT);
        FeedKey("Down", direction.y < -SLANT);
    };
    WalkTo(line, [&](const std::vector<Vector3>& way, const SceneObject*) {
        // Aims a short way ahead rather than at the next corner, and measures it along the
        // camera's directions, since the arrow keys are meant as seen on the screen.
        Vector3 ahead = AlongWay(way, 3) - way.front(), right = Camera::Main()->transform.Right();
        press(Vector2{Dot(ahead, right), Dot(ahead, Cross(right, Vector3::Up))}.Normalized());
    });
    press({});
    // Lets the game take in the released keys before the next step begins.
    Frame();
}

void Walkthrough::Key(ScriptLine& line) {
    std::string name = line.Word();
    FeedKey(name, true);
    Pass(line.TakeNumber().value_or(3 * FRAME_SECONDS));
    FeedKey(name, false);
    Pass(3 * FRAME_SECONDS);
}

void Walkthrough::Type(ScriptLine& line) {
    Input::Feed({.kind = Input::Happening::Text, .name = Join(line.Rest(), " ")});
    Frame();
}

void Walkthrough::Wheel(ScriptLine& line) {
    Input::Feed({.kind = Input::Happening::Wheel, .amount = line.Number()});
    Frame();
}

void Walkthrough::Fumble(ScriptLine& line) {
    float seconds = line.Number();
    LOG_INFO("[Fumbler] begins, for {0} seconds", seconds);
    int last = frames + int(seconds / FRAME_SECONDS);
    Fumbler fumbler(line.Take("sparing") ? line.Rest() : std::vector<std::string>{});
    // The end of the game is allowed here, so it is looked for before Frame could take it for a
    // failure.
    while (frames < last && !Loop::Get().Quitting()) {
        fumbler.Act();
        Frame();
    }
    while (!Loop::Get().Quitting() && fumbler.WindUp()) Frame();
    // Play and Repeat stop by this flag; it stays false when the game has survived.
    fumbledOut = Loop::Get().Quitting();
}

// The order of the names is their rank: a later one is taken only when none before it can be
// reached.
static std::optional<Vector2> FirstReachable(const std::vector<std::string>& names) {
    for (const std::string& name : names)
        for (auto& object : Sight::Named(name))
            if (auto pixel = Sight::Reachable(*object)) return pixel;
    return {};
}

void Walkthrough::Dismiss(ScriptLine& line) {
    constexpr float BETWEEN_LOOKS = 0.5f;
    constexpr int CALM_LOOKS = 3;
    std::vector<std::string> names = line.Rest();
    int last = frames + int(WALKING_PATIENCE / FRAME_SECONDS);
    for (int calm = 0; calm < CALM_LOOKS; calm++) {
        if (frames >= last) throw Error("it does not go away");
        Pass(BETWEEN_LOOKS);
        auto pixel = FirstReachable(names);
        if (!pixel) continue;
        Touch({*pixel});
        // The loop's own step makes this 0, so three calm looks in a row are needed after a click.
        // They come 0.5, 1 and 1.5 seconds later, which gives a following dialog time to open.
        calm = -1;
    }
}

// In one direction after the other, as some of them are barred; by a tap, and by a finger that stays.
bool Walkthrough::HeroWalks() {
    constexpr Vector2 AROUND[] = {{0, -8}, {10, 0}, {-10, 0}, {0, 14}, {8, -6}, {-8, -6}, {8, 10}, {-8, 10}};
    constexpr float FEW_STEPS = 3, SECONDS_EACH = 0.7f;
    auto walker = Find::ByTag(options.walkerTag);
    if (!walker) return false;
    Vector3 start = walker->transform.Position();
    // A try that fails uses up 16 offsets, twice the list of 8, so without this one more the next
    // would begin in the same direction.
    strollTaps++;  // the first tap of the last try may have opened a dialog, and would do so again
    for (float rest : {0.0f, SECONDS_EACH}) {
        for (size_t turn = 0; turn < std::size(AROUND); turn++) {
            Vector2 offset = AROUND[strollTaps++ % std::size(AROUND)];
            auto pixel = Sight::OnScreen(Sight::Spot{walker, offset}.InWorld());
            if (!pixel || !Pointer::Under(*pixel).empty()) continue;
            Touch({*pixel}, rest);
            // A tap waits 0.7 seconds afterwards, a finger that stays has already spent them, so
            // both give the hero the same time.
            Pass(SECONDS_EACH - rest);
            // The tap may have led to another scene or taken the hero away, and then there is
            // nobody left to measure.
            if (!walker || !walker->IsActive()) return false;
            // Measured from where the try began and not from the last tap, so short moves in one
            // direction add up.
            if (GroundDistance(walker->transform.Position(), start) >= FEW_STEPS) return true;
        }
    }
    return false;
}

void Walkthrough::Stroll(ScriptLine& line) {
    bool persists = line.Take("else");
    ScriptLine remedy = persists ? line.Cut() : line;
    int last = frames + int(WALKING_PATIENCE / FRAME_SECONDS);
    while (!HeroWalks()) {
        // Without an "else" one failed try is final. With one, the step and a new try follow each
        // other until the 90 seconds are over.
        if (!persists || frames >= last) throw Error("the hero does not obey");
        DoWithin(line, remedy);
        Frame();
    }
}
