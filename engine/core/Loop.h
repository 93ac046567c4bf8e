#pragma once

#include <functional>
#include <memory>

#include "engine/core/Stream.h"

// The places of a frame at which the engine's parts do their work, in order. The loop itself starts,
// steps and updates the components and resumes the routines in between.
enum class Phase {
    Input,              // one snapshot of the devices, then pointer events
    Services,           // answers from outside arrive
    BeforePhysicsStep,  // before the OnPhysicsStep of every step
    PhysicsStep,        // once for every step that is due, after the components' own OnPhysicsStep
    AfterPhysicsSteps,  // once a frame, also in one without a step
    Tweens,             // after the components' OnFrame and the due routines …
    Skeletons,
    Animators,
    Particles,
    Draw,  // after OnLateFrame
    Count
};

class Component;

// The frame loop with everything that lives in it. One exists at a time; it dies with all its scenes.
class Loop {
public:
    Loop();
    ~Loop();
    static Loop& Get();
    static bool Exists();

    void Step(float realSeconds);  // one whole frame
    void Quit();                   // after this frame the components hear: focus lost, pause, quit
    bool Quitting() const;

    // Tells all components something that concerns the whole application, such as a loss of focus.
    void ForEachComponent(const std::function<void(Component&)>& tell);

    // The engine's parts add themselves when they are first needed, and go with the loop.
    void At(Phase phase, std::function<void()> work);

    // A part of the engine of which one lives as long as the loop: made on first use.
    template <class T>
    T& Part() {
        static const char key = 0;
        std::shared_ptr<void>& slot = PartSlot(&key);
        if (!slot) {
            auto made = std::make_shared<T>();
            PartSlot(&key) = made;
            return *made;
        }
        return *static_cast<T*>(slot.get());
    }

    struct State;
    State& Inside() { return *state; }

private:
    std::shared_ptr<void>& PartSlot(const void* key);
    std::unique_ptr<State> state;
};

// One value a frame: the game seconds since the frame before.
Stream<float> EveryFrame();      // after the components' OnFrame
Stream<float> EveryLateFrame();  // after OnLateFrame
Stream<float> EveryFrameEnd();   // after drawing
Stream<float> EveryPhysicsStep();
Stream<float> NowAndEveryFrame();  // a 0 inside Subscribe, then as EveryFrame

// Ticks count from 0 and do not drift. For a number of them: Interval(1).Take(3).
Stream<int> Interval(float seconds, ClockKind clock = ClockKind::Game);     // the first after one period
Stream<int> NowAndEvery(float seconds, ClockKind clock = ClockKind::Game);  // the first inside Subscribe
Stream<int> After(float seconds, ClockKind clock = ClockKind::Game);        // one tick, then it completes

// What the function gives, told now and whenever it has changed since the frame before.
template <class F>
auto Watch(F read) {
    return NowAndEveryFrame().Select(std::move(read)).Distinct();
}
