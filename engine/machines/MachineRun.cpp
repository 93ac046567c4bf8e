/*
 * Plays a chart: Enter starts a state, Proceed does its steps until one holds, and Poll or a
 * finished action calls Release to go on behind it. Events come in through Hear and are answered
 * by the state first, then by "anywhere". Any step can lead into another state while its caller
 * still runs, so callers compare visit with the number they began with and give up when it has
 * changed.
 */
#include "engine/machines/MachineRun.h"

#include "engine/core/Lifecycle.h"
#include "engine/core/Log.h"
#include "engine/machines/MachineSteps.h"

MachineRun::MachineRun(StateMachine& machine) : machine(machine) {
    // All new machines share one empty chart, so chart is never null.
    static const auto EMPTY = std::make_shared<const MachineChart>();
    chart = EMPTY;
}

void MachineRun::CopyFrom(const MachineRun& original, const Copies& copies) {
    chart = original.chart;
    isFromTemplate = original.isFromTemplate;
    values.reserve(original.values.size());
    // Values and actions keep their order, because the shared steps find them by slot and index.
    for (auto& value : original.values) values.emplace_back(value.View(), copies);
    for (auto& owned : original.actions) {
        const MachineAction& action = *owned;
        auto& type = TypeInfo::Require(typeid(action));
        auto& copy = actions.emplace_back(static_cast<MachineAction*>(type.createInFamily()));
        type.Copy(dynamic_cast<const void*>(&action), dynamic_cast<void*>(copy.get()), copies);
    }
}

void MachineRun::Begin() {
    if (state || chart->states.empty()) return;
    // The state is set before any OnCreate runs, so an event sent from there does not begin the
    // machine again.
    state = &chart->states[chart->start];
    // All actions know their run before the first OnCreate, which may already need the machine.
    for (auto& action : actions) action->run = this;
    for (auto& action : actions)
        Lifecycle::Guard(machine, "an action's OnCreate", [&] { action->OnCreate(); });
    Enter(chart->start);
}

// The way of every event, in one piece; what is seldom needed is kept out of it.
[[gnu::flatten]] void MachineRun::Hear(std::string_view event) {
    if (auto* answer = AnswerTo(event)) Follow(*answer);
}

const MachineChart::Answer* MachineRun::AnswerTo(std::string_view event) {
    if (!machine.IsEnabled() || !machine.object.IsActive()) return nullptr;
    if (!state) Begin();
    // A chart without states can still answer from "anywhere".
    if (!state) return MachineChart::Find(chart->anywhere, event);
    if (auto* own = MachineChart::Find(state->answers, event)) return own;
    return state->isFinal ? nullptr : MachineChart::Find(chart->anywhere, event);
}

void MachineRun::Follow(const MachineChart::Answer& answer) {
    if (answer.state != MachineChart::NONE) return Enter(answer.state);
    Perform(answer.steps);
}

void MachineRun::Perform(const MachineChart::Steps& steps) {
    if (depth == DEEPEST) return BreakCircle();
    depth++;
    unsigned thisVisit = visit;
    for (size_t i = 0; i < steps.size() && visit == thisVisit; i++) Do(*steps[i]);
    depth--;
}

void MachineRun::Enter(int index) {
    if (depth == DEEPEST) return BreakCircle();
    depth++;
    if (holdingAction) Interrupt();
    holding = nullptr;
    state = &chart->states[index];
    visit++;
    nextStep = 0;
    Proceed();
    depth--;
}

void MachineRun::Interrupt() {
    // Cleared first, so that an OnInterrupt which enters another state does not interrupt the same
    // action twice.
    MachineAction* interrupted = std::exchange(holdingAction, nullptr);
    Lifecycle::Guard(machine, "an action's OnInterrupt", [&] { interrupted->OnInterrupt(); });
    holdingAction = nullptr;  // it may have led into a state that holds
}

inline void MachineRun::Proceed() {
    unsigned thisVisit = visit;
    while (nextStep < state->steps.size()) {
        // nextStep moves on before the step runs, so Release continues behind a step that holds.
        const MachineStep& step = *state->steps[nextStep++];
        bool done = Do(step);
        // Another state was entered meanwhile, and that Enter has already done its own steps.
        if (visit != thisVisit) return;
        if (done) continue;
        holding = &step;
        holdingAction = step.Action(*this);
        return;
    }
    if (state->then != MachineChart::NONE) Enter(state->then);
}

inline bool MachineRun::Do(const MachineStep& step) {
    try {
        return (step.condition && !step.condition->Holds(*this)) || step.Begin(*this);
    } catch (...) {
        Report();
        // A step that fails counts as done, so the machine does not get stuck on it.
        return true;
    }
}

void MachineRun::Poll() {
    if (!holding) return;
    const MachineStep* asked = holding;
    unsigned thisVisit = visit;
    bool done = true;
    try {
        done = asked->IsDone(*this);
    } catch (...) {
        Report();
    }
    // The question itself may have changed the state or released the step; then there is nothing
    // left to release. A failed question leaves done true and lets the machine go on.
    if (done && visit == thisVisit && holding == asked) Release();
}

void MachineRun::Release() {
    holding = nullptr;
    holdingAction = nullptr;
    Proceed();
}

void MachineRun::BreakCircle() {
    LOG_ERROR("StateMachine of '{0}' goes round in a circle without waiting, through {1}",
              Lifecycle::PathOf(machine.object), machine.State());
    visit++;  // everybody on the way here gives up
}

void MachineRun::Report() { Lifecycle::Report(machine, machine.State().c_str()); }
