/*
 * Times an event sent to a state machine whose state calls an operation of a component, against a
 * std::function that makes the same addition directly. The machine may take ten times as long.
 */
#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/SceneFile.h"
#include "engine/core/SceneObject.h"
#include "engine/machines/StateMachine.h"

static const Ratio MACHINE_EVENT("A machine's event with one call", "MachineEvent", "MachineEventBare", 10);

struct RainGauge : Component {
    int drops = 0;
    void Add(int more) { drops += more; }
};
// The "call" in the JSON below names this operation, so the two names have to agree.
REFLECT(RainGauge) { OPERATION(Add); }

static void MachineEvent(benchmark::State& state) {
    Loop loop;
    auto file = Json::Parse(R"({ "RainGauge": {}, "StateMachine": {
        "anywhere": { "FireInteractionEvent": "Dry", "RainInteractionEvent": "Wet" },
        "states": { "Dry": {}, "Wet": { "do": { "call": "Add", "with": 1 } } } } })");
    auto object = SceneObject::Instantiate(*SceneFile::Read(*file, "RainGauge"));
    StateMachine& machine = *object->GetComponent<StateMachine>();
    for (auto _ : state) machine.SendEvent("RainInteractionEvent");
    // A machine that never reached the call would look very fast. The untouched counter gives that
    // away and marks the benchmark as failed.
    if (object->GetComponent<RainGauge>()->drops == 0) state.SkipWithError("the call was not made");
}
BENCHMARK(MachineEvent);

static void MachineEventBare(benchmark::State& state) {
    Loop loop;
    RainGauge& gauge = *SceneObject::Create()->AddComponent<RainGauge>();
    std::function<void()> call = [&] { gauge.Add(1); };
    // Makes the compiler treat the function's content as unknown, so that it cannot replace the
    // call by the addition.
    benchmark::DoNotOptimize(call);
    for (auto _ : state) call();
}
BENCHMARK(MachineEventBare);
