#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/machines/MachineAction.h"
#include "engine/machines/MachineChart.h"

// One machine's way through its chart. Any action may send an event that leaves the state, so whoever comes
// back from one looks whether it is still the same visit.
struct MachineRun {
    explicit MachineRun(StateMachine& machine);
    void CopyFrom(const MachineRun& original, const Copies& copies);  // without where that one is

    bool HasBegun() const { return state; }
    [[gnu::noinline]] void Begin();  // unless it has
    void Hear(std::string_view event);
    const MachineChart::Answer* AnswerTo(std::string_view event);
    void Follow(const MachineChart::Answer& answer);
    void Enter(int index);
    void Poll();     // asks the step that holds the state
    void Release();  // that step is done

    StateMachine& machine;
    std::shared_ptr<const MachineChart> chart;
    std::vector<Any> values;
    std::vector<std::unique_ptr<MachineAction>> actions;
    bool isFromTemplate = false;

    const MachineChart::State* state = nullptr;
    bool wasEnabled = false;

    // What the holding step waits for.
    float waitEnd = 0;
    RoutineHandle routine;
    MachineAction* holdingAction = nullptr;

private:
    static constexpr int DEEPEST = 200;

    [[gnu::noinline]] void Perform(const MachineChart::Steps& steps);  // of an answer
    [[gnu::noinline]] void Interrupt();
    void Proceed();
    bool Do(const MachineStep& step);  // false: it holds the state
    [[gnu::cold]] void BreakCircle();
    [[gnu::cold]] void Report();

    unsigned visit = 0;
    size_t nextStep = 0;
    const MachineStep* holding = nullptr;
    int depth = 0;  // of states and answers within each other
};
