/*
 * Steps the program frame by frame and holds the clocks, timers and frame streams. Step advances
 * the times, then runs input and services, starts new components, catches up with physics, and
 * goes on to frame hooks, timers, routines, late hooks and drawing. Destruction and scene changes
 * come last, when no walk over components is under way. All of it works on the one Loop::State,
 * which the free functions reach through Loop::Get, so a Loop must exist before they are used.
 */
#include "engine/core/Loop.h"

#include <algorithm>

#include "engine/core/Connection.h"
#include "engine/core/Lifecycle.h"
#include "engine/core/Log.h"
#include "engine/core/TakeOut.h"
#include "engine/core/Time.h"

static Loop* current = nullptr;

// After a pause of the whole program, game time goes on as if only this much had passed.
static constexpr float LONGEST_FRAME = 0.33f;

// A timer lives until its connection is closed. The next time is on the clock that was chosen,
// real or game time.
struct Loop::State::Timer {
    ClockKind clock;
    double next;
    float period;  // 0: ticks once
    std::shared_ptr<Connection> connection;
    int count = 0;
};

Loop::Loop() {
    if (current) throw Error("there is a frame loop already");
    current = this;
    state = std::make_unique<State>();
    state->lasting = std::make_unique<Scene>("");
    state->lasting->awake = true;
}

Loop::~Loop() {
    state->stepping = true;  // no scene comes any more
    // The scenes end while the loop can still be reached, because their hooks may call Loop::Get;
    // current is cleared last.
    for (Scene* scene : Scenes::Loaded()) Lifecycle::Clear(*scene);
    Lifecycle::DestroyMarked();
    for (auto& work : state->work) work.clear();
    while (!state->parts.empty()) state->parts.pop_back();
    state->routines.clear();
    // The list is emptied before the connections are disposed, so whatever that sets off does not
    // touch the list being walked.
    for (auto& timer : std::exchange(state->timers, {})) timer->connection->Dispose();
    current = nullptr;
}

Loop& Loop::Get() {
    if (!current) throw Error("there is no frame loop");
    return *current;
}

bool Loop::Exists() { return current; }
void Loop::Quit() { state->quitting = true; }
bool Loop::Quitting() const { return state->quitting; }
void Loop::At(Phase phase, std::function<void()> work) { state->work[int(phase)].push_back(std::move(work)); }

// The first call for a key makes an empty slot, which the caller fills. The reference holds only
// until another slot is added, as the vector may move.
std::shared_ptr<void>& Loop::PartSlot(const void* key) {
    for (auto& [one, part] : state->parts)
        if (one == key) return part;
    return state->parts.emplace_back(key, nullptr).second;
}

void Loop::ForEachComponent(const std::function<void(Component&)>& tell) {
    // Collected as Refs first: a component may destroy others when told, and those are then
    // skipped.
    std::vector<Ref<Component>> all;
    for (SceneObject* root : Find::Roots())
        for (auto& component : root->GetComponentsInChildren<Component>()) all.push_back(component);
    for (auto& component : all)
        if (component) Lifecycle::Guard(*component, "application event", [&] { tell(*component); });
}

// Called between walks, so the indices of a running walk stay valid. The sort is stable: joining
// with order 0 turns 0, 5 into 0, 0, 5, with the newcomer second.
void Loop::State::HookList::Merge() {
    if (joining.empty()) return;
    auto earlier = [](Component* a, Component* b) { return a->Class().order < b->Class().order; };
    calls.insert(calls.end(), joining.begin(), joining.end());
    joining.clear();
    if (!std::is_sorted(calls.begin(), calls.end(), earlier))
        std::stable_sort(calls.begin(), calls.end(), earlier);
}

void Loop::State::ForgetEndedRoutines() {
    // A routine whose code is running now must stay, even if ended; a later call takes it out.
    TakeOut(routines, [](auto& routine) { return (routine->ended || !routine->owner) && !routine->inside; });
}

namespace {
template <class Call>
void CallHooks(Loop::State::HookList& list, const char* name, bool Component::*running, Call call) {
    list.Merge();
    // The count is fixed, since newcomers wait in the joining list until the next walk.
    size_t i = 0, count = list.calls.size();
    while (i < count) {
        // The guard stands outside the inner loop: it costs nothing until something is thrown.
        try {
            for (; i < count; i++) {
                Component* component = list.calls[i];
                if (component->*running) call(*component);
            }
        } catch (...) {
            // The index moves past the component that threw, so the outer loop goes on with the
            // next one and no other misses its call.
            Lifecycle::Report(*list.calls[i++], name);
        }
    }
}

void DoWork(Loop::State& state, Phase phase) {
    auto& work = state.work[int(phase)];
    for (size_t i = 0; i < work.size(); i++) {
        try {
            // Copied, because the work may add more through At, and the vector would then move the
            // function that is running. The size is read anew each time, so what is added still
            // runs in this phase.
            auto one = work[i];
            one();
        } catch (const std::exception& error) {
            LOG_ERROR("The frame loop caught: {0}", error.what());
        }
    }
}

void ResumeRoutines(Loop::State& state, Wait::Moment moment) {
    state.pass++;
    // Routines started during this pass lie beyond the count and are not resumed in it.
    for (size_t i = 0, count = state.routines.size(); i < count; i++) {
        // The shared pointer keeps the routine alive, whatever its own code does to the list.
        auto routine = state.routines[i];
        if (routine->ended || routine->inside || !routine->owner) continue;
        bool due = false, asked = false;
        Lifecycle::Guard(*routine->owner, "routine", [&] {
            due = routine->IsDue(moment);
            // Reached only when the condition did not throw. Without it a condition that throws
            // would be asked and reported again on every pass.
            asked = true;
        });
        if (!asked) routine->ended = true;  // its condition failed
        if (due) routine->Continue();
    }
    state.ForgetEndedRoutines();
}

void Tick(Loop::State& state) {
    for (size_t i = 0, count = state.timers.size(); i < count; i++) {
        auto timer = state.timers[i];
        double now = timer->clock == ClockKind::Real ? state.realNow : state.now;
        // For example, with a period of 1, next at 5 and now at 7.5, there is one tick and next
        // becomes 8.
        if (!Reached(now, timer->next)) continue;
        // One tick a frame at most; what was missed is left out, the rhythm stays.
        while (timer->period > 0 && Reached(now, timer->next)) timer->next += timer->period;
        int tick = timer->count++;
        timer->connection->Tell(&tick);
        if (timer->period == 0) timer->connection->Complete();
    }
    // Finished timers leave the list before they are disposed, so that a listener may start a
    // timer in answer.
    for (auto& timer : TakeOut(state.timers, [](auto& timer) { return !timer->connection->IsOpen(); }))
        timer->connection->Dispose();
}

void StartComponents(Loop::State& state) {
    // An OnStart may create further components; they start in another round of the same call.
    while (!state.toStart.empty()) {
        auto starting = std::exchange(state.toStart, {});
        auto earlier = [](auto& a, auto& b) { return a && b && a->Class().order < b->Class().order; };
        // Empty Refs must go before the sort: they would compare equal to everything, and the
        // order would no longer be consistent.
        std::erase_if(starting, [](auto& component) { return !component; });
        std::stable_sort(starting.begin(), starting.end(), earlier);
        for (auto& component : starting)
            if (component) Lifecycle::Start(*component);
    }
}

// What one part of a step spawns has started before the next part can tell it anything.
void StepPhysics(Loop::State& state) {
    // With steps of 0.02, a stored 0.05 gives two steps and leaves 0.01 for later frames. The
    // factor lets a sum that falls short by rounding count as a full step.
    while (state.physicsTime >= state.physicsStepSeconds * 0.999) {
        state.physicsTime -= state.physicsStepSeconds;
        state.physicsStepNumber++;
        // While this is set, Time::Delta gives the length of a physics step.
        state.inPhysicsStep = true;
        DoWork(state, Phase::BeforePhysicsStep);
        Lifecycle::StepHooks(Hook::PhysicsStep);
        StartComponents(state);
        DoWork(state, Phase::PhysicsStep);
        state.physicsStep.Publish(Time::Delta());
        ResumeRoutines(state, Wait::PhysicsStep);
        // Cleared before the last start, so an OnStart there sees the frame's delta again.
        state.inPhysicsStep = false;
        StartComponents(state);
    }
    DoWork(state, Phase::AfterPhysicsSteps);
}

// As a phone does it, so that whoever saves on a pause also saves at the end.
void TellOfQuitting(Loop& loop) {
    loop.ForEachComponent([](Component& component) { component.OnApplicationFocus(false); });
    loop.ForEachComponent([](Component& component) { component.OnApplicationPause(true); });
    loop.ForEachComponent([](Component& component) { component.OnApplicationQuit(); });
}

}  // namespace

void Lifecycle::Start(Component& component) {
    // One that was put to sleep before its start is dropped here; Enable queues it again when it
    // wakes.
    if (component.started || !component.running) return;
    // Marked before the hook runs, so that sleeping and waking inside OnStart does not list it a
    // second time.
    component.started = component.listed = true;
    auto& state = Loop::Get().Inside();
    for (int hook = 0; hook < int(Hook::Count); hook++)
        if (component.type->hooks[hook]) state.hooks[hook].joining.push_back(&component);
    Guard(component, "OnStart", [&] { component.OnStart(); });
}

void Lifecycle::StepHooks(Hook hook) {
    auto& list = Loop::Get().Inside().hooks[int(hook)];
    switch (hook) {
        case Hook::Frame:
            return CallHooks(list, "OnFrame", &Component::running, [](Component& one) { one.OnFrame(); });
        case Hook::LateFrame:
            return CallHooks(list, "OnLateFrame", &Component::running,
                             [](Component& one) { one.OnLateFrame(); });
        default:
            return CallHooks(list, "OnPhysicsStep", &Component::running,
                             [](Component& one) { one.OnPhysicsStep(); });
    }
}

void Loop::Step(float realSeconds) {
    if (state->stepping) throw Error("a frame cannot be stepped from inside a frame");
    state->stepping = true;
    state->frameNumber++;
    state->realDelta = realSeconds;
    state->realNow += realSeconds;
    // A pause of 2 seconds at scale 0.5 adds 0.33 * 0.5 = 0.165 to game time, while real time
    // gains the full 2.
    state->delta = std::min(realSeconds, LONGEST_FRAME) * Time::Scale();
    state->now += state->delta;

    DoWork(*state, Phase::Input);
    DoWork(*state, Phase::Services);
    StartComponents(*state);

    state->physicsTime += state->delta;
    StepPhysics(*state);

    Lifecycle::StepHooks(Hook::Frame);
    state->frame.Publish(state->delta);
    Tick(*state);
    for (size_t i = 0; i < state->laterDestructions.size(); i++)
        if (auto& later = state->laterDestructions[i]; Reached(state->now, later.time) && later.object)
            later.object->Destroy();
    // Objects destroyed by other means before their time leave the list here, too.
    std::erase_if(state->laterDestructions,
                  [this](auto& later) { return !later.object || later.object->IsDestroyed(); });
    ResumeRoutines(*state, Wait::Frame);
    for (Phase phase : {Phase::Tweens, Phase::Skeletons, Phase::Animators, Phase::Particles})
        DoWork(*state, phase);

    Lifecycle::StepHooks(Hook::LateFrame);
    state->lateFrame.Publish(state->delta);
    DoWork(*state, Phase::Draw);
    state->frameEnd.Publish(state->delta);
    ResumeRoutines(*state, Wait::FrameEnd);

    // Only now, after drawing and the frame's last listeners, are marked objects ended and their
    // memory freed.
    Lifecycle::DestroyMarked();
    Lifecycle::ChangeScenes();
    // Quit only sets a flag, so the frame runs to its end and the components are told once, after
    // any scene change.
    if (state->quitting && !state->toldOfQuitting) {
        state->toldOfQuitting = true;
        TellOfQuitting(*this);
    }
    state->stepping = false;
}

float Time::Now() { return float(Loop::Get().Inside().now); }
float Time::Delta() { return InPhysicsStep() ? PhysicsStep() : Loop::Get().Inside().delta; }
float Time::RealNow() { return float(Loop::Get().Inside().realNow); }
float Time::RealDelta() { return Loop::Get().Inside().realDelta; }
int Time::Frame() { return Loop::Get().Inside().frameNumber; }
// Halting leaves the scale itself alone, so it applies again afterwards.
float Time::Scale() { return Loop::Get().Inside().halted ? 0 : Loop::Get().Inside().scale; }
void Time::SetScale(float scale) { Loop::Get().Inside().scale = std::max(scale, 0.0f); }
void Time::Halt(bool halted) { Loop::Get().Inside().halted = halted; }

float Time::PhysicsStep() { return Loop::Get().Inside().physicsStepSeconds; }
void Time::SetPhysicsStep(float seconds) {
    // A length of zero would never use up the stored time, and StepPhysics would not end.
    Loop::Get().Inside().physicsStepSeconds = std::max(seconds, 1e-3f);
}
// Just short of a step: with steps of 0.02 this stores 0.0198, and a frame of 0.0002 or more then
// brings the next one. While time is halted nothing happens.
void Time::HastenPhysicsStep() { Loop::Get().Inside().physicsTime = PhysicsStep() * 0.99; }
bool Time::InPhysicsStep() { return Loop::Get().Inside().inPhysicsStep; }
int Time::PhysicsStepNumber() { return Loop::Get().Inside().physicsStepNumber; }
// How far time has come towards the next step: 0.01 stored with steps of 0.02 gives 0.5. Clamped
// because rounding can leave the store slightly below zero.
float Time::StepShare() { return Clamp01(float(Loop::Get().Inside().physicsTime / PhysicsStep())); }

Stream<float> EveryFrame() { return Loop::Get().Inside().frame; }
Stream<float> EveryLateFrame() { return Loop::Get().Inside().lateFrame; }
Stream<float> EveryFrameEnd() { return Loop::Get().Inside().frameEnd; }
Stream<float> EveryPhysicsStep() { return Loop::Get().Inside().physicsStep; }
Stream<float> NowAndEveryFrame() { return Value<float>(0).First().Merge(EveryFrame()); }

AnyStream TimerTicks(float firstAfter, float period, ClockKind clock) {
    return MakeStream([=](const std::shared_ptr<Connection>& connection) {
        auto& state = Loop::Get().Inside();
        // The first time counts from the moment this runs, not from the call of TimerTicks.
        double first = (clock == ClockKind::Real ? state.realNow : state.now) + firstAfter;
        state.timers.push_back(
            std::make_shared<Loop::State::Timer>(Loop::State::Timer{clock, first, period, connection}));
    });
}

Stream<int> Interval(float seconds, ClockKind clock) {
    // The period is kept above zero, since zero means a single tick. Interval(0) therefore ticks
    // once a frame.
    return Stream<int>(TimerTicks(seconds, std::max(seconds, 1e-4f), clock));
}

Stream<int> NowAndEvery(float seconds, ClockKind clock) {
    // The immediate value is 0, so the interval's own numbers 0, 1, 2 are moved up to 1, 2, 3.
    return Value<int>(0).First().Merge(Interval(seconds, clock).Select([](int tick) { return tick + 1; }));
}

// The period of 0 makes Tick complete the stream after its only value, 0.
Stream<int> After(float seconds, ClockKind clock) { return Stream<int>(TimerTicks(seconds, 0, clock)); }
