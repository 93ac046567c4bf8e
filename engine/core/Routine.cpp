/*
 * Runs nested coroutines as one stack of handles for each started routine. Continue resumes the
 * top in a loop: awaiting another routine pushes it, and the loop goes straight on with it, while
 * awaiting a Wait records when it is due and ends the loop. A finished routine is popped and its
 * waiter resumed. IsDue tells whether Continue may be called again.
 */
#include "engine/core/Routine.h"

#include "engine/core/Lifecycle.h"
#include "engine/core/Time.h"

bool Routine::await_suspend(Handle waiting) {
    RunningRoutine* running = waiting.promise().running;
    handle.promise().running = running;
    running->stack.push_back(handle);
    return true;  // the running routine goes on with its innermost
}

void Routine::await_resume() {
    if (handle && handle.promise().error) std::rethrow_exception(handle.promise().error);
}

bool WaitAwaiter::await_suspend(Routine::Handle waiting) {
    waiting.promise().running->WaitFor(std::move(wait));
    return true;
}

void RunningRoutine::Start() {
    if (!routine.handle) return void(ended = true);
    routine.handle.promise().running = this;
    stack.push_back(routine.handle);
    Continue();
}

void RunningRoutine::Continue() {
    waiting = false;
    inside = true;
    while (!ended && !waiting) {
        // Held by value, since resuming may push another routine and move the stack's storage.
        Routine::Handle innermost = stack.back();
        innermost.resume();
        if (!innermost.done()) continue;
        stack.pop_back();
        if (!stack.empty()) continue;  // who waited for it goes on, or gets its error
        ended = true;
        // Only the outermost routine's error gets here; await_resume has rethrown an inner one in
        // its waiter.
        if (auto error = innermost.promise().error; error && owner)
            Lifecycle::Guard(*owner, "routine", [&] { std::rethrow_exception(error); });
    }
    inside = false;
}

void RunningRoutine::WaitFor(Wait newWait) {
    auto& state = Loop::Get().Inside();
    wait = std::move(newWait);
    until = (wait.moment == Wait::RealTime ? state.realNow : state.now) + wait.seconds;
    sinceFrame = state.frameNumber;
    sincePass = state.pass;
    waiting = true;
}

bool RunningRoutine::IsDue(Wait::Moment pass) const {
    auto& state = Loop::Get().Inside();
    // A wait begun while the pass count is 7 is not due before 8, so a routine that waits in a
    // loop cannot go round twice in one pass.
    if (pass != Wait::Frame) return wait.moment == pass && state.pass > sincePass;
    switch (wait.moment) {
        case Wait::Frame: return state.frameNumber > sinceFrame;
        // Even Seconds(0) lasts until the next frame.
        case Wait::GameTime: return state.frameNumber > sinceFrame && Reached(state.now, until);
        case Wait::RealTime: return state.frameNumber > sinceFrame && Reached(state.realNow, until);
        case Wait::Condition: return wait.condition();
        default: return false;
    }
}

bool RoutineHandle::Running() const {
    auto one = running.lock();
    return one && !one->ended;
}

void RoutineHandle::Stop() {
    if (auto one = running.lock()) one->ended = true;
}

Routine AfterWait(Wait wait, std::function<void()> action) {
    co_await std::move(wait);
    action();
}
