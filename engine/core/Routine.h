#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "engine/core/Object.h"

// What a routine waits for. Make them with the functions below.
struct Wait {
    enum Moment { Frame, FrameEnd, PhysicsStep, GameTime, RealTime, Condition };

    Wait(Moment moment, float seconds = 0) : moment(moment), seconds(seconds) {}
    Wait(std::function<bool()> condition) : moment(Condition), condition(std::move(condition)) {}

    Moment moment;
    float seconds = 0;
    std::function<bool()> condition;
};

inline Wait NextFrame() { return Wait(Wait::Frame); }
inline Wait FrameEnd() { return Wait(Wait::FrameEnd); }        // after drawing
inline Wait PhysicsStep() { return Wait(Wait::PhysicsStep); }  // after the next one
inline Wait Seconds(float seconds) { return Wait(Wait::GameTime, seconds); }
inline Wait RealSeconds(float seconds) { return Wait(Wait::RealTime, seconds); }
inline Wait Until(std::function<bool()> condition) { return Wait(std::move(condition)); }  // asked each frame

struct RunningRoutine;

// A function that can wait, for a moment or for another routine:
//   Routine Door::Open() { SetLocked(false); co_await Seconds(0.5f); co_await Swing(); }
// It does nothing until a component starts it, then runs at once up to its first wait.
// A statement with co_await must not build a temporary that owns memory: name it first, then move it in.
class Routine {
public:
    struct promise_type {
        RunningRoutine* running = nullptr;
        std::exception_ptr error;

        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }
    };
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Routine() {
        if (handle) handle.destroy();
    }

    // Waiting for another routine.
    bool await_ready() const { return !handle || handle.done(); }
    bool await_suspend(Handle waiting);
    void await_resume();

private:
    friend struct RunningRoutine;
    explicit Routine(Handle handle) : handle(handle) {}
    Handle handle;
};

struct WaitAwaiter {
    explicit WaitAwaiter(Wait wait) : wait(std::move(wait)) {}
    bool await_ready() const { return false; }
    bool await_suspend(Routine::Handle waiting);
    void await_resume() {}
    Wait wait;
};
inline WaitAwaiter operator co_await(Wait wait) { return WaitAwaiter(std::move(wait)); }

// A started routine.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::weak_ptr<RunningRoutine> running) : running(std::move(running)) {}

    bool Running() const;
    void Stop();  // also from inside the routine, which then ends at its next wait

private:
    std::weak_ptr<RunningRoutine> running;
};

inline Wait Finished(RoutineHandle routine) {
    return Until([routine] { return !routine.Running(); });
}

// Calls the action once, after the wait.
Routine AfterWait(Wait wait, std::function<void()> action);
