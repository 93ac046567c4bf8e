/*
 * Puts a component's face on a MachineRun, which holds the chart, the variables and the current
 * state. Reflection fills the run from a scene or a template, events and frames are passed on to
 * it, and variables are converted on their way in and out. A run begins in OnStart, or in OnFrame
 * if its states came later. Contacts become events whose name can carry the tag of whoever
 * touched.
 */
#include "engine/machines/StateMachine.h"

#include <algorithm>

#include "engine/core/SceneFile.h"
#include "engine/core/SceneObject.h"
#include "engine/machines/MachineReader.h"
#include "engine/machines/MachineRun.h"
#include "engine/machines/MachineSteps.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

// Lets reflection treat the run as a field. Reading and copying work on the run that the target
// already owns, so the pointer must never be null; the constructor sees to that. Writing gives an
// empty value whatever the run holds.
template <>
struct Codec<std::unique_ptr<MachineRun>> {
    using Run = std::unique_ptr<MachineRun>;
    static void Read(const Json& json, Run& run, Reading& reading) { ReadMachine(json, *run, reading); }
    static Json Write(const Run&) { return {}; }
    static void Copy(const Run& from, Run& to, const Copies& copies) { to->CopyFrom(*from, copies); }
};

REFLECT(StateMachine) {
    FIELD(name);
    FIELD(restartOnEnable);
    // What belongs to no field above, such as "states" and "variables", goes to the run.
    FIELD_AS(SceneFile::OTHER_MEMBERS, run);
    OPERATION(SendEvent);
    OPERATION(Broadcast);
    OPERATION(State);
    OPERATION(Restart);
}

StateMachine::StateMachine() : run(std::make_unique<MachineRun>(*this)) {}
// Stands here because the header only declares MachineRun, and unique_ptr needs the whole type to
// delete it.
StateMachine::~StateMachine() = default;

Ref<StateMachine> StateMachine::Named(const SceneObject& object, std::string_view name) {
    for (auto& machine : object.GetComponents<StateMachine>())
        if (machine->name == name) return machine;
    return {};
}

void StateMachine::SetTemplate(const std::shared_ptr<const MachineTemplate>& source) {
    if (!source) return;
    SceneFile::Fill(*this, source->content, source->path);
    run->isFromTemplate = true;
}

bool StateMachine::IsFromTemplate() const { return run->isFromTemplate; }

void StateMachine::SendEvent(std::string_view event) { run->Hear(event); }

void StateMachine::Broadcast(std::string_view event) {
    // An answer to the event may destroy a machine further down the list, so each is checked when
    // its turn comes.
    for (auto& machine : Find::All<StateMachine>())
        if (machine) machine->SendEvent(event);
}

const std::vector<std::string>& StateMachine::Events() const { return run->chart->events; }

bool StateMachine::HasEvent(std::string_view event) const { return std::ranges::count(Events(), event); }

bool StateMachine::HasGlobalTransition(std::string_view event) const {
    return MachineChart::Find(run->chart->anywhere, event);
}

bool StateMachine::WaitsFor(std::string_view event) const {
    auto* answer = run->AnswerTo(event);
    if (!answer) return false;
    // States are compared by address within the chart. Before the machine has begun its state is
    // null, so every state counts as elsewhere.
    auto isElsewhere = [this](int state) { return &run->chart->states[state] != run->state; };
    if (answer->state != MachineChart::NONE) return isElsewhere(answer->state);
    // In a list of actions, a "go" counts only if it leads to another state and its condition
    // holds right now.
    return std::ranges::any_of(answer->steps, [&](auto& step) {
        auto* go = dynamic_cast<const GoStep*>(step.get());
        return go && isElsewhere(go->state) && (!go->condition || go->condition->Holds(*run));
    });
}

bool StateMachine::Answers(std::string_view event) const {
    if (WaitsFor(event)) return true;
    auto* answer = run->AnswerTo(event);
    // Beyond a change of state, an action other than "go" counts if its condition allows it now. A
    // lone "go" to the current state is no answer, nor is an empty list.
    return answer && std::ranges::any_of(answer->steps, [&](auto& step) {
               bool goes = dynamic_cast<const GoStep*>(step.get());
               return !goes && (!step->condition || step->condition->Holds(*run));
           });
}

const std::string& StateMachine::State() const {
    // A reference is returned, so the empty name has to outlive the call.
    static const std::string NONE;
    if (run->state) return run->state->name;
    // Before it has begun, the machine gives the name of the state it will start in.
    return run->chart->states.empty() ? NONE : run->chart->states[run->chart->start].name;
}

void StateMachine::Restart() {
    // A machine that has not begun needs no restart, as Begin is still to come.
    if (run->HasBegun()) run->Enter(run->chart->start);
}

ValueView StateMachine::Variable(std::string_view variable) const {
    int slot = run->chart->SlotOf(variable);
    // The view points at the run's own value. One without a type means that there is no such
    // variable, which HasVariable relies on.
    return slot == MachineChart::NONE ? ValueView() : run->values[slot].View();
}

void StateMachine::GetVariable(std::string_view variable, const ValueType& type, void* value) const {
    Reading reading;
    // These name the object and the variable in whatever the conversion reports.
    Reading::Step inObject(reading, object.name), inVariable(reading, variable);
    Variable(variable).ConvertTo(type, value, reading);
}

void StateMachine::SetVariable(std::string_view variable, ValueView value) {
    int slot = run->chart->SlotOf(variable);
    if (slot == MachineChart::NONE) return;
    Reading reading;
    Reading::Step inObject(reading, object.name), inVariable(reading, variable);
    // The variable keeps its type and the value is converted to it.
    value.ConvertTo(*run->values[slot].Type(), run->values[slot].Data(), reading);
}

void StateMachine::OnEnable() {
    // An event may have begun it before it was first enabled.
    if (run->wasEnabled && restartOnEnable) Restart();
    // Set after the check, so the first enabling never restarts the machine and only later ones
    // can.
    run->wasEnabled = true;
}

void StateMachine::OnStart() { run->Begin(); }

void StateMachine::OnFrame() {
    run->Begin();  // its template may have come late
    run->Poll();
}

void StateMachine::OnTriggerEnter(Collider& other) { Touched("TriggerEnter", other); }
void StateMachine::OnTriggerStay(Collider& other) { Touched("TriggerStay", other); }
void StateMachine::OnTriggerExit(Collider& other) { Touched("TriggerExit", other); }
void StateMachine::OnCollisionEnter(const Collision& collision) {
    Touched("CollisionEnter", collision.other);
}
void StateMachine::OnCollisionExit(const Collision& collision) { Touched("CollisionExit", collision.other); }

// The tag may be that of the collider's object or of its body's.
void StateMachine::Touched(std::string_view event, Collider& other) {
    // Spares machines without contact events the building of names at every touch.
    if (!run->chart->hearsContacts) return;
    auto answerFor = [&](const SceneObject& tagged) {
        // For the event "TriggerEnter" and the tag "Player" this asks for "TriggerEnter:Player".
        return run->AnswerTo(std::string(event) + ":" + tagged.tag);
    };
    SceneObject* who = &other.object;
    auto* answer = answerFor(*who);
    // The collider's own tag goes first, then its body's, and last the event without a tag. In
    // that last case "who" is the body's object if there is a body.
    if (auto body = other.GetBody(); body && !answer) {
        who = &body->object;
        answer = answerFor(*who);
    }
    if (!answer) answer = run->AnswerTo(event);
    if (!answer) return;
    // Has to come before Follow, whose actions may read "other". Without such a variable it does
    // nothing.
    Set("other", Ref<SceneObject>(who));
    run->Follow(*answer);
}
