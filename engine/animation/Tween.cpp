#include "engine/animation/Tween.h"

#include <cmath>

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/core/TakeOut.h"
#include "engine/core/Time.h"

// A frame that comes this little before the end is the last one: frame lengths do not add up exactly.
static constexpr double NEARLY = 1e-4;

struct Tween::Course {
    Owner owner;
    std::function<std::function<void(float)>()> begin;  // looks where things are; gives what moves them
    std::function<void(float)> apply;
    std::vector<std::shared_ptr<Course>> parts;  // of a sequence
    size_t part = 0;

    std::function<float(float)> curve;
    std::function<void()> onStart, onDone;
    double duration = 0, delay = 0, elapsed = 0;
    int times = 1, played = 0;
    int madeInFrame = 0;
    bool yoyo = false, realTime = false, ofInterface = false;
    bool paused = false, begun = false, over = false;

    // Gives the time that was left over at its end, or less than nothing while it goes on.
    double Advance(double seconds);
    double AdvanceParts(double seconds);
    void Restart();
};

namespace {
struct RunningTweens {
    std::vector<std::shared_ptr<Tween::Course>> all;

    RunningTweens() {
        Loop::Get().At(Phase::Tweens, [this] { Advance(); });
    }
    void Advance() {
        // What starts meanwhile has its first frame in the next walk.
        for (size_t i = 0, count = all.size(); i < count; i++) {
            auto course = all[i];
            if (course->owner.IsGone()) course->over = true;
            if (course->over || course->paused || course->madeInFrame == Time::Frame()) continue;
            try {
                if (course->Advance(course->realTime ? Time::RealDelta() : Time::Delta()) >= 0)
                    course->over = true;
            } catch (...) {
                course->over = true;
                ReportListenerError();
            }
        }
        TakeOut(all, [](auto& course) { return course->over; });
    }
};

float Mix(float a, float b, float share) { return a + (b - a) * share; }
Vector2 Mix(Vector2 a, Vector2 b, float share) { return a + (b - a) * share; }
Vector3 Mix(Vector3 a, Vector3 b, float share) { return a + (b - a) * share; }
Color Mix(Color a, Color b, float share) {
    return {Mix(a.r, b.r, share), Mix(a.g, b.g, share), Mix(a.b, b.b, share), Mix(a.a, b.a, share)};
}

// The turn between two rotations as an axis and an angle, so that a curve may go past the end.
std::function<Quaternion(float)> TurnBetween(Quaternion from, Quaternion to) {
    Quaternion way = from.Inverse() * to;
    if (way.w < 0) way = {-way.x, -way.y, -way.z, -way.w};
    Vector3 axis{way.x, way.y, way.z};
    float degrees = std::atan2(axis.Length(), way.w) * 2 * RADIANS_TO_DEGREES;
    return [=](float share) { return share == 1 ? to : from * Quaternion::AngleAxis(degrees * share, axis); };
}
}  // namespace

void Tween::Course::Restart() {
    elapsed = 0;
    part = 0;
    played = 0;
    begun = false;
    for (auto& one : parts) one->Restart();
}

double Tween::Course::Advance(double seconds) {
    elapsed += seconds;
    double time = elapsed - delay;
    if (time < -NEARLY) return -1;
    if (!begun) {
        begun = true;
        if (onStart) onStart();
        if (over) return -1;
        if (begin) apply = begin();
        seconds = std::max(time, 0.0);
    }
    double left;
    if (!parts.empty()) {
        left = AdvanceParts(seconds);
        if (left < 0) return left;
    } else {
        bool last = times >= 0 && time >= duration * times - NEARLY;
        int run = last ? times - 1 : duration > 0 ? int(time / duration) : 0;
        float share = last || duration <= 0 ? 1 : float(time / duration - run);
        if (yoyo && run % 2) share = 1 - share;
        if (apply) apply(curve ? curve(share) : share);
        if (!last) return -1;
        left = std::max(time - duration * times, 0.0);
    }
    if (onDone && !over) onDone();
    return left;
}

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

Tween Tween::TurnBy(const Ref<SceneObject>& object, Vector3 localAxis, float degrees, float seconds) {
    return Begin(&*object, seconds, [=] {
        return [=, from = object->transform.LocalRotation()](float share) {
            object->transform.SetLocalRotation(from * Quaternion::AngleAxis(degrees * share, localAxis));
        };
    });
}

template <class T>
static std::function<std::function<void(float)>()> Between(T from, T to, std::function<void(T)> set) {
    return [=] { return [=](float share) { set(Mix(from, to, share)); }; };
}

Tween Tween::Value(Owner owner, float from, float to, float seconds, std::function<void(float)> set) {
    return Begin(owner, seconds, Between(from, to, std::move(set)));
}
Tween Tween::Value(Owner owner, Vector2 from, Vector2 to, float seconds, std::function<void(Vector2)> set) {
    return Begin(owner, seconds, Between(from, to, std::move(set)));
}
Tween Tween::Value(Owner owner, Vector3 from, Vector3 to, float seconds, std::function<void(Vector3)> set) {
    return Begin(owner, seconds, Between(from, to, std::move(set)));
}
Tween Tween::Value(Owner owner, Color from, Color to, float seconds, std::function<void(Color)> set) {
    return Begin(owner, seconds, Between(from, to, std::move(set)));
}

Tween Tween::Sequence(std::vector<Tween> parts) {
    Tween whole = Begin({}, 0, nullptr);
    auto& running = Loop::Get().Part<RunningTweens>().all;
    for (auto& part : parts) {
        if (!part.course) continue;
        std::erase(running, part.course);
        whole.course->parts.push_back(part.course);
        if (!whole.course->owner.Id()) whole.course->owner = part.course->owner;
    }
    return whole;
}

Tween& Tween::Ease(::Ease ease) {
    return Ease([ease](float share) { return Eased(ease, share); });
}
Tween& Tween::Ease(std::function<float(float)> curve) { return course->curve = std::move(curve), *this; }
Tween& Tween::Delay(float seconds) { return course->delay = seconds, *this; }
Tween& Tween::Loop(int times) { return course->times = times, *this; }
Tween& Tween::Yoyo(int times) { return course->yoyo = true, Loop(times); }
Tween& Tween::RealTime() { return course->realTime = true, *this; }
Tween& Tween::OfInterface() { return course->ofInterface = true, RealTime(); }
Tween& Tween::OnStart(std::function<void()> action) { return course->onStart = std::move(action), *this; }
Tween& Tween::OnDone(std::function<void()> action) { return course->onDone = std::move(action), *this; }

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

void Tween::CancelAll(const Ref<SceneObject>& object) {
    std::vector<uint64_t> owners{object->Id()};
    for (auto& component : object->Components()) owners.push_back(component->Id());
    auto concerned = [&](const auto& course) { return std::ranges::count(owners, course->owner.Id()) > 0; };
    for (auto& course : Loop::Get().Part<RunningTweens>().all)
        if (!course->ofInterface && (concerned(course) || std::ranges::any_of(course->parts, concerned)))
            course->over = true;
}
