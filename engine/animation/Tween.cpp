/*
 * Moves things over time, one step a frame. The factories go through Begin, which puts a Course on
 * the list of RunningTweens; the handle given back shares that Course, and the setters only write
 * into it. In the Tweens phase the list is walked, and Course::Advance turns elapsed time into a
 * share, bends it by the curve and hands it to the function that does the moving. The parts of a
 * sequence are taken off the list, so that only AdvanceParts moves them. Cancelling merely sets a
 * flag; ended courses leave the list when no walk is going on.
 */
#include "engine/animation/Tween.h"

#include <cmath>

#include "engine/core/Curve.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/TakeOut.h"
#include "engine/core/Time.h"

// A frame that comes this little before the end is the last one: frame lengths do not add up exactly.
static constexpr double NEARLY = 1e-4;

// Held by the handles and by the list, so a tween whose handle was let go still runs. A plain
// tween works through begin and apply, a sequence through parts.
struct Tween::Course {
    Owner owner;
    std::function<std::function<void(float)>()> begin;  // looks where things are; gives what moves them
    std::function<void(float)> apply;
    std::vector<std::shared_ptr<Course>> parts;  // of a sequence
    size_t part = 0;

    std::function<float(float)> curve;
    std::function<void()> onStart, onStep, onDone;
    // In seconds. The delay is counted in elapsed, so the time in motion is elapsed - delay.
    double duration = 0, delay = 0, elapsed = 0;
    // Negative times means without end. Only a sequence counts its rounds in played; a plain tween
    // works its round out from the time.
    int times = 1, played = 0;
    int madeInFrame = 0;
    bool yoyo = false, realTime = false, ofInterface = false;
    // Restart takes begun back, but nothing takes back over: a part that was cancelled stays out
    // of later rounds too.
    bool paused = false, begun = false, over = false;

    // Gives the time that was left over at its end, or less than nothing while it goes on.
    double Advance(double seconds);
    double AdvanceParts(double seconds);
    void Restart();
};

namespace {
struct RunningTweens {
    std::vector<std::shared_ptr<Tween::Course>> all;
    bool advancing = false;

    RunningTweens() {
        Loop::Get().At(Phase::Tweens, [this] { Advance(); });
    }
    void Advance() {
        advancing = true;
        // What starts meanwhile has its first frame in the next walk.
        for (size_t i = 0, count = all.size(); i < count; i++) {
            // A copy of the pointer, because a callback may start another tween, and the growing
            // vector may then move its storage while this course is still at work.
            auto course = all[i];
            if (course->owner.IsGone()) course->over = true;
            // One made earlier in this frame waits for the next, so it is not charged for time
            // before it existed. Pause and clock are read only in this walk, so for a sequence
            // those of the whole count and not those of its parts.
            if (course->over || course->paused || course->madeInFrame == Time::Frame()) continue;
            try {
                // Only courses on the list are marked over at their end. Parts of a sequence
                // finish unmarked, so that Restart can play them again.
                if (course->Advance(course->realTime ? Time::RealDelta() : Time::Delta()) >= 0)
                    course->over = true;
            } catch (...) {
                // Whatever throws ends its own tween; the walk goes on with the next.
                course->over = true;
                ReportListenerError();
            }
        }
        advancing = false;
        RemoveEnded();
    }
    // Taking entries out during a walk would shift the rest under its index. A call from a
    // callback therefore does nothing, and the walk catches up at its end.
    void RemoveEnded() {
        if (!advancing) TakeOut(all, [](auto& course) { return course->over; });
    }
};

// The share may lie outside 0 to 1, as curves that overshoot need: Mix(2, 4, 1.1) gives 4.2.
float Mix(float a, float b, float share) { return a + (b - a) * share; }
Vector2 Mix(Vector2 a, Vector2 b, float share) { return a + (b - a) * share; }
Vector3 Mix(Vector3 a, Vector3 b, float share) { return a + (b - a) * share; }
Color Mix(Color a, Color b, float share) {
    return {Mix(a.r, b.r, share), Mix(a.g, b.g, share), Mix(a.b, b.b, share), Mix(a.a, b.a, share)};
}

// A reference, so that the same choice of axis serves for reading and for writing.
float& Along(Vector3& vector, Tween::Axis axis) {
    if (axis == Tween::Axis::X) return vector.x;
    return axis == Tween::Axis::Y ? vector.y : vector.z;
}

std::function<void(float)> MoveOnAxis(Ref<SceneObject> object, Tween::Axis axis, float to,
                                      Vector3 (Transform::*get)() const, void (Transform::*set)(Vector3)) {
    Vector3 start = (object->transform.*get)();
    return [=, from = Along(start, axis)](float share) {
        // Read anew at each step: the other two coordinates are written back as they are now, not
        // as they were at the start.
        Vector3 position = (object->transform.*get)();
        Along(position, axis) = Mix(from, to, share);
        (object->transform.*set)(position);
    };
}

// The turn between two rotations as an axis and an angle, so that a curve may go past the end.
std::function<Quaternion(float)> TurnBetween(Quaternion from, Quaternion to) {
    Quaternion way = from.Inverse() * to;
    // A quaternion and its negative are the same rotation, but w below 0 describes the long way
    // round. With w = -0.5 the angle would be 240 degrees; negated, it is 120 the other way.
    if (way.w < 0) way = {-way.x, -way.y, -way.z, -way.w};
    Vector3 axis{way.x, way.y, way.z};
    float degrees = std::atan2(axis.Length(), way.w) * 2 * RADIANS_TO_DEGREES;
    return [=](float share) { return share == 1 ? to : from * Quaternion::AngleAxis(degrees * share, axis); };
}
}  // namespace

// With begun taken back, begin runs again, so a new round starts from wherever things are by then.
// Nested sequences restart all the way down.
void Tween::Course::Restart() {
    elapsed = 0;
    part = 0;
    played = 0;
    begun = false;
    for (auto& one : parts) one->Restart();
}

// The order is onStart, the move, onStep, onDone. Each callback may cancel this very tween, so
// over is asked again before the next one is called.
double Tween::Course::Advance(double seconds) {
    elapsed += seconds;
    double time = elapsed - delay;
    if (time < -NEARLY) return -1;
    if (!begun) {
        begun = true;
        if (onStart) onStart();
        if (over) return -1;
        // Only now, after the delay and onStart, is the starting place looked up, so what onStart
        // moves still counts.
        if (begin) apply = begin();
        // Parts may only have what lies beyond the delay: with a delay of 1 and 1.2 elapsed, they
        // get 0.2 and not the whole frame.
        seconds = std::max(time, 0.0);
    }
    double left;
    if (!parts.empty()) {
        left = AdvanceParts(seconds);
    } else {
        // The round comes from the total time, so long frames lose nothing. With a duration of 0.5
        // and 3 times, time 0.7 gives run 1 and share 0.4, which yoyo turns into 0.6. The last
        // step is set to share 1 outright, since 1.5 / 0.5 would otherwise open a fourth round at
        // share 0.
        bool last = times >= 0 && time >= duration * times - NEARLY;
        int run = last ? times - 1 : duration > 0 ? int(time / duration) : 0;
        float share = last || duration <= 0 ? 1 : float(time / duration - run);
        if (yoyo && run % 2) share = 1 - share;
        if (apply) apply(curve ? curve(share) : share);
        // Ending a little early must not give a negative rest, because that would mean it goes on.
        left = last ? std::max(time - duration * times, 0.0) : -1;
    }
    if (onStep && !over) onStep();
    if (left < 0) return left;
    if (onDone && !over) onDone();
    return left;
}

// Hands the time on from part to part within one frame. If a part of 1 second stands at 1.02 after
// this frame, the next one starts with 0.02, so a sequence does not fall behind at its joints. A
// cancelled part uses up no time.
double Tween::Course::AdvanceParts(double seconds) {
    while (!over) {
        auto current = parts[part];
        if (current->owner.IsGone()) over = true;
        double left = current->over ? seconds : current->Advance(seconds);
        if (left < 0) return -1;
        if (++part == parts.size()) {
            if (times >= 0 && ++played >= times) return left;
            part = 0;
            for (auto& one : parts) one->Restart();
            if (left == seconds) return -1;  // without any length it would go round for ever
        }
        seconds = left;
    }
    return -1;
}

// The function has two stages: the outer one runs when the tween begins and notes the start, the
// inner one runs at each step. Loops of a plain tween keep that first start; a restarted part
// notes a new one.
Tween Tween::Begin(Owner owner, float seconds, std::function<std::function<void(float)>()> begin) {
    auto course = std::make_shared<Course>();
    course->owner = owner;
    course->duration = std::max(seconds, 0.0f);
    course->begin = std::move(begin);
    course->madeInFrame = Time::Frame();
    Loop::Get().Part<RunningTweens>().all.push_back(course);
    return Tween(course);
}

Tween Tween::Move(const Ref<SceneObject>& object, Vector3 to, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, from = object->transform.Position()](float share) {
            object->transform.SetPosition(Mix(from, to, share));
        };
    });
}

Tween Tween::MoveLocal(const Ref<SceneObject>& object, Vector3 to, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, from = object->transform.LocalPosition()](float share) {
            object->transform.SetLocalPosition(Mix(from, to, share));
        };
    });
}

Tween Tween::Scale(const Ref<SceneObject>& object, Vector3 to, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, from = object->transform.LocalScale()](float share) {
            object->transform.SetLocalScale(Mix(from, to, share));
        };
    });
}

Tween Tween::Turn(const Ref<SceneObject>& object, Quaternion to, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, turn = TurnBetween(object->transform.Rotation(), to)](float share) {
            object->transform.SetRotation(turn(share));
        };
    });
}

Tween Tween::TurnLocal(const Ref<SceneObject>& object, Quaternion to, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, turn = TurnBetween(object->transform.LocalRotation(), to)](float share) {
            object->transform.SetLocalRotation(turn(share));
        };
    });
}

// The angle itself is scaled, so 720 degrees are two full turns. Turn knows only the goal and
// takes the shorter way there.
Tween Tween::TurnBy(const Ref<SceneObject>& object, Vector3 localAxis, float degrees, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, from = object->transform.LocalRotation()](float share) {
            object->transform.SetLocalRotation(from * Quaternion::AngleAxis(degrees * share, localAxis));
        };
    });
}

Tween Tween::Move(const Ref<SceneObject>& object, Axis axis, float to, float seconds) {
    return Begin(&*object, seconds,
                 [=] { return MoveOnAxis(object, axis, to, &Transform::Position, &Transform::SetPosition); });
}

Tween Tween::MoveLocal(const Ref<SceneObject>& object, Axis axis, float to, float seconds) {
    return Begin(&*object, seconds, [=] {
        return MoveOnAxis(object, axis, to, &Transform::LocalPosition, &Transform::SetLocalPosition);
    });
}

Tween Tween::MoveTo(const Ref<SceneObject>& object, const Ref<SceneObject>& target, float seconds) {
    // The target's place is noted at the call already, in case it is gone before this tween
    // begins.
    return Begin(&*object, seconds, [=, seen = target->transform.Position()] {
        return [=, from = object->transform.Position(), to = seen](float share) mutable {
            if (target) to = target->transform.Position();
            object->transform.SetPosition(Mix(from, to, share));
        };
    });
}

// The path is captured by value, so the caller's own may go away.
Tween Tween::MoveAlong(const Ref<SceneObject>& object, const Spline& path, float seconds) {
    return Value(&*object, 0.0f, 1.0f, seconds,
                 [=](float share) { object->transform.SetPosition(path.At(share)); });
}

// Only the change since the frame before is added, so it may tremble while something else moves it.
Tween Tween::Shake(const Ref<SceneObject>& object, Vector3 strength, float seconds) {
    return Value(&*object, 0.0f, 1.0f, seconds, [=, before = Vector3()](float share) mutable {
        auto wave = [&](float hertz) { return std::sin(share * seconds * hertz * 2 * PI); };
        // Zero at share 0, because the sines are, and at share 1, because of the last factor. The
        // added changes thus cancel out over a full run.
        Vector3 offset = Vector3{wave(11), wave(14), wave(9)} * strength * (1 - share);
        object->transform.SetLocalPosition(object->transform.LocalPosition() + offset - before);
        before = offset;
    });
}

Tween Tween::Punch(const Ref<SceneObject>& object, Vector3 amount, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, before = 0.0f](float share) mutable {  // another punch may still be going on
            constexpr float FIRST_SWING = 0.72f;          // how high the fading wave gets
            // One and a half waves that fade. The scale peaks near share 0.14 with almost the
            // whole amount, dips to about -0.35 of it at 0.5, and is back at 0 at the end.
            float swing = std::sin(share * 3 * PI) * (1 - share) * (1 - share) / FIRST_SWING;
            float more = swing - std::exchange(before, swing);
            object->transform.SetLocalScale(object->transform.LocalScale() + amount * more);
        };
    });
}

// Both ends are fixed at the call, so there is nothing to look up. Each begin copies set afresh,
// and with it what a mutable function remembers, such as the last offset in Shake.
template <class T>
static std::function<std::function<void(float)>()> Blend(T from, T to, std::function<void(T)> set) {
    return [=] { return [=](float share) { set(Mix(from, to, share)); }; };
}

Tween Tween::Value(Owner owner, float from, float to, float seconds, std::function<void(float)> set) {
    return Begin(owner, seconds, Blend(from, to, std::move(set)));
}
Tween Tween::Value(Owner owner, Vector2 from, Vector2 to, float seconds, std::function<void(Vector2)> set) {
    return Begin(owner, seconds, Blend(from, to, std::move(set)));
}
Tween Tween::Value(Owner owner, Vector3 from, Vector3 to, float seconds, std::function<void(Vector3)> set) {
    return Begin(owner, seconds, Blend(from, to, std::move(set)));
}
Tween Tween::Value(Owner owner, Color from, Color to, float seconds, std::function<void(Color)> set) {
    return Begin(owner, seconds, Blend(from, to, std::move(set)));
}

// The whole takes the owner of the first part that has one. Empty handles are passed over; without
// any part it ends in its first step.
Tween Tween::Sequence(std::vector<Tween> parts) {
    Tween whole = Begin({}, 0, nullptr);
    auto& running = Loop::Get().Part<RunningTweens>().all;
    for (auto& part : parts) {
        if (!part.course) continue;
        // Begin had already put the part on the list. Left there, it would be moved twice a frame,
        // and before its turn.
        std::erase(running, part.course);
        whole.course->parts.push_back(part.course);
        if (!whole.course->owner.Id()) whole.course->owner = part.course->owner;
    }
    return whole;
}

Tween& Tween::Ease(::Ease ease) {
    return Ease([ease](float share) { return Eased(ease, share); });
}
// The setters need a handle that a factory gave; a default Tween has no course to write to.
Tween& Tween::Ease(std::function<float(float)> curve) {
    course->curve = std::move(curve);
    return *this;
}

Tween& Tween::Ease(const Curve& curve) {
    return Ease([curve](float share) { return curve.Evaluate(share); });
}

Tween& Tween::Delay(float seconds) {
    course->delay = seconds;
    return *this;
}

Tween& Tween::Loop(int times) {
    course->times = times;
    return *this;
}

Tween& Tween::Yoyo(int times) {
    course->yoyo = true;
    return Loop(times);
}

Tween& Tween::RealTime() {
    course->realTime = true;
    return *this;
}

Tween& Tween::OfInterface() {
    course->ofInterface = true;
    return RealTime();
}

Tween& Tween::OnStart(std::function<void()> action) {
    course->onStart = std::move(action);
    return *this;
}

Tween& Tween::OnStep(std::function<void()> action) {
    course->onStep = std::move(action);
    return *this;
}

Tween& Tween::OnDone(std::function<void()> action) {
    course->onDone = std::move(action);
    return *this;
}

void Tween::Cancel() {
    if (course) course->over = true;
}
void Tween::Pause(bool paused) {
    if (course) course->paused = paused;
}
bool Tween::Running() const { return course && !course->over && !course->owner.IsGone(); }
float Tween::Elapsed() const { return course ? float(course->elapsed) : 0; }

void Tween::CancelAll() {
    for (auto& course : Loop::Get().Part<RunningTweens>().all)
        if (!course->ofInterface) course->over = true;
}

void Tween::Reset() {
    CancelAll();
    // From inside a callback this takes nothing out yet; the end of the walk does.
    Loop::Get().Part<RunningTweens>().RemoveEnded();
}

void Tween::CancelAll(const Ref<SceneObject>& object) {
    // A tween may belong to the object or to one of its components, so the ids of both are
    // gathered. One such part is enough to cancel a whole sequence.
    std::vector<uint64_t> owners{object->Id()};
    for (auto& component : object->Components()) owners.push_back(component->Id());
    auto concerned = [&](const auto& course) { return std::ranges::count(owners, course->owner.Id()) > 0; };
    for (auto& course : Loop::Get().Part<RunningTweens>().all)
        if (!course->ofInterface && (concerned(course) || std::ranges::any_of(course->parts, concerned)))
            course->over = true;
}
