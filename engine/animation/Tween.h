#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/animation/Ease.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"

class Curve;
class SceneObject;
class Spline;

// Moves something over time, from where it is when its turn comes. It starts by itself and ends with its
// object:
//
//   Tween::Move(door, top, 0.5f).Ease(Ease::OutBack).Delay(1).OnDone([] { … });
//   Tween::Value(this, 0.0f, 1.0f, 2, [this](float share) { Fill(share); }).Yoyo();
//   Tween::Move(lava, Tween::Axis::Y, 12, 3).OnStep([this] { Boil(); });
//   Tween::MoveAlong(grenade, Spline::Bezier(arc), 2).Ease(jumpCurve);
//   Tween::Sequence({Tween::Move(door, top, 1), Tween::Move(door, bottom, 2)}).Loop();
//
// What these calls return is a handle: keep it to cancel the tween, or let it go.
class Tween {
public:
    enum class Axis { X, Y, Z };

    Tween() = default;

    // In the world, or relative to the parent.
    static Tween Move(const Ref<SceneObject>& object, Vector3 to, float seconds);
    static Tween MoveLocal(const Ref<SceneObject>& object, Vector3 to, float seconds);
    static Tween Scale(const Ref<SceneObject>& object, Vector3 to, float seconds);
    static Tween Turn(const Ref<SceneObject>& object, Quaternion to, float seconds);
    static Tween TurnLocal(const Ref<SceneObject>& object, Quaternion to, float seconds);
    static Tween TurnBy(const Ref<SceneObject>& object, Vector3 localAxis, float degrees, float seconds);

    // One axis only: the others are left to whoever moves them meanwhile.
    static Tween Move(const Ref<SceneObject>& object, Axis axis, float to, float seconds);
    static Tween MoveLocal(const Ref<SceneObject>& object, Axis axis, float to, float seconds);

    // To wherever the target is by then, or was when it went.
    static Tween MoveTo(const Ref<SceneObject>& object, const Ref<SceneObject>& target, float seconds);

    // Along a path in the world, from its start.
    static Tween MoveAlong(const Ref<SceneObject>& object, const Spline& path, float seconds);

    // Trembles by up to so much on each local axis, ever less, and ends where it began.
    static Tween Shake(const Ref<SceneObject>& object, Vector3 strength, float seconds);
    // Swells by so much, and springs back to its size.
    static Tween Punch(const Ref<SceneObject>& object, Vector3 amount, float seconds);

    // Anything else: the function gets every value on the way. The owner may be nobody ({}).
    static Tween Value(Owner owner, float from, float to, float seconds, std::function<void(float)> set);
    static Tween Value(Owner owner, Vector2 from, Vector2 to, float seconds,
                       std::function<void(Vector2)> set);
    static Tween Value(Owner owner, Vector3 from, Vector3 to, float seconds,
                       std::function<void(Vector3)> set);
    static Tween Value(Owner owner, Color from, Color to, float seconds, std::function<void(Color)> set);

    // One after another. Delay, loops, clock and completion of the whole are set on the sequence.
    static Tween Sequence(std::vector<Tween> parts);

    Tween& Ease(::Ease ease);  // else linear
    Tween& Ease(std::function<float(float share)> curve);
    Tween& Ease(const Curve& curve);
    Tween& Delay(float seconds);
    Tween& Loop(int times = -1);                   // from the start each time; -1: without end
    Tween& Yoyo(int times = -1);                   // there and back; each way counts as one time
    Tween& RealTime();                             // goes on while the game's time stands still
    Tween& OfInterface();                          // real time, and only its own handle cancels it
    Tween& OnStart(std::function<void()> action);  // after the delay
    Tween& OnStep(std::function<void()> action);   // after every move, the last one too
    Tween& OnDone(std::function<void()> action);   // not when it is cancelled

    void Cancel();  // everything stays where it is
    void Pause(bool paused = true);
    bool Running() const;   // waiting for its delay counts
    float Elapsed() const;  // since its start, with the delay

    // Except those of the interface.
    static void CancelAll();
    static void CancelAll(const Ref<SceneObject>& object);
    static void Reset();  // cancels all, and lets go at once of what they hold

    struct Course;

private:
    explicit Tween(std::shared_ptr<Course> course) : course(std::move(course)) {}
    static Tween Begin(Owner owner, float seconds, std::function<std::function<void(float)>()> begin);
    std::shared_ptr<Course> course;
};
