/*
 * Carries out the actions of a machine's chart. A step's Begin returns true when it is finished at
 * once; otherwise it holds the state and IsDone is asked until it agrees. The steps are const and
 * keep no progress of their own: what one waits for lies in the run, as an end time, a routine or
 * an action object. Names go through MachineName, which finds an object and member anew where they
 * can change, and conditions read their subject the same way before comparing it with a slot of
 * the run.
 */
#include "engine/machines/MachineSteps.h"

#include <algorithm>
#include <map>

#include "engine/core/Lifecycle.h"
#include "engine/core/Time.h"

namespace {
// In play, a value that does not fit is a failure of the action.
struct FailingReading : Reading {
    // A reported problem leaves as an exception, so the step that asked for the conversion goes no
    // further.
    void Complain(const std::string& problem) override { throw Error(problem); }
};
}  // namespace

static void Assign(ValueView value, const ValueType& type, void* to) {
    FailingReading reading;
    value.ConvertTo(type, to, reading);
}

template <class T>
static T Converted(ValueView value) {
    T converted{};
    Assign(value, TypeOf<T>::VALUE, &converted);
    return converted;
}

// A component stands for the object it sits on. Anything else is taken to be a SceneObject without
// a check, and null stays null.
static SceneObject* WholeOf(Object* object) {
    auto* component = dynamic_cast<Component*>(object);
    return component ? &component->object : static_cast<SceneObject*>(object);
}

// A machine stands for itself alone, while any other component stands for all machines on its
// object. Null gives an empty list.
std::vector<Ref<StateMachine>> MachinesOf(Object* target) {
    if (auto* machine = dynamic_cast<StateMachine*>(target)) return {machine};
    if (!target) return {};
    return WholeOf(target)->GetComponents<StateMachine>();
}

// The first machine that has the variable wins. The target must not be null, as the error message
// reads its name.
static Ref<StateMachine> MachineWithVariable(Object* target, const std::string& name) {
    for (auto& machine : MachinesOf(target))
        if (machine->HasVariable(name)) return machine;
    throw Error("'" + WholeOf(target)->name + "' has no field or variable " + name);
}

static bool IsA(const Component& component, const TypeInfo& wanted) {
    // Climbs from the component's own class through its bases; running out of bases gives null,
    // and so false.
    auto* type = component.Class().Description();
    while (type && type != &wanted) type = type->base;
    return type;
}

// An inactive one is better than none: the hero, say, is hidden while the camera flies.
static Component& FirstOfClass(const TypeInfo& wanted) {
    // Mostly there is only one, and going through the whole scene takes a good part of a frame.
    static std::map<const TypeInfo*, Ref<Component>> latest;
    // The remembered component is used only while it still exists and its object is active.
    // Otherwise the scene is searched again, since an active one may have turned up.
    Ref<Component>& known = latest[&wanted];
    if (known && known->object.IsActive()) return *known;

    Component* found = nullptr;
    // An inactive match is kept as a stopgap and further inactive objects are skipped. An active
    // match replaces it and returns false, as nothing better can follow.
    auto search = [&](const SceneObject& object) {
        if (found && !object.IsActive()) return true;
        for (auto& component : object.Components())
            if (IsA(*component, wanted)) {
                found = component.get();
                return !object.IsActive();
            }
        return true;
    };
    Lifecycle::ForEachObject(true, search);
    if (!found) throw Error("there is no " + wanted.name + " in the scene");
    known = found;
    return *found;
}

// An object without a member means that the name belongs to its machines, as an event or a
// variable. No object and no member means that the target is gone.
MachineName::Found MachineName::Find(MachineRun& run) const {
    if (kind == Kind::Static) return {nullptr, member};
    if (kind == Kind::OfFirstOfClass) return {&FirstOfClass(*member.type), member};
    Object* object = run.values[slot].View().Target();
    if (!object) return {};
    if (kind == Kind::OfObject) return {object, member};
    // The variable may hold an object of another class each time, so the member is looked up by
    // name on every call. A component that lacks it gives way to its whole object.
    Member found = FindMember(object, name);
    if (!found && dynamic_cast<Component*>(object)) {
        object = WholeOf(object);
        found = FindMember(object, name);
    }
    return {object, found};
}

// The view may point into "room", so the caller keeps that alive as long as it uses the view. A
// target that is gone gives a view without a type.
ValueView MachineName::Get(MachineRun& run, Any& room) const {
    if (kind == Kind::Variable) return run.values[slot].View();
    auto [object, found] = Find(run);
    if (found.field) return found.field->Get(found.OwnerIn(object), room);
    if (found.operation) {
        room = found.Call(found.OwnerIn(object), {}, nullptr);
        return room.View();
    }
    return object ? MachineWithVariable(object, name)->Variable(name) : ValueView();
}

void MachineName::Set(MachineRun& run, ValueView value) const {
    // Reading from a target that is gone gives no type, and then the old value stays.
    if (!value.type) return;
    // A slot keeps its type: the value is converted to it, or the action fails.
    if (kind == Kind::Variable) return Assign(value, *run.values[slot].Type(), run.values[slot].Data());
    auto [object, found] = Find(run);
    FailingReading reading;
    if (found.field)
        found.field->Set(found.OwnerIn(object), value, reading);
    else if (object)
        MachineWithVariable(object, name)->SetVariable(name, value);
}

// Text is only checked for being empty, so the text "0" counts as set while the number 0 does not.
static bool IsSet(ValueView value) {
    if (value.IsReference()) return value.Target();
    Json json = value.Write();
    if (json.IsText()) return !json.AsText().empty();
    return json.AsBool() || json.AsNumber() != 0 || json.Size() > 0;
}

static bool AreSame(ValueView value, ValueView other) {
    if (!value.type) return false;
    // A component equals the object it sits on, and two empty references equal each other.
    if (value.IsReference()) return WholeOf(value.Target()) == WholeOf(other.Target());
    Json json = value.Write(), otherJson = other.Write();
    // Numbers are compared as floats, so an integer 3 equals 3.0. Other values are first converted
    // to one type and then compared in written form.
    if (json.IsNumber() && otherJson.IsNumber()) return json.AsFloat() == otherJson.AsFloat();
    Any alike(value.type->create ? *value.type : *other.type);
    Assign(other, *alike.Type(), alike.Data());
    return json == alike.View().Write();
}

static bool Passes(MachineCondition::Test test, ValueView value, ValueView operand) {
    using enum MachineCondition::Test;
    // A subject that can't be read passes no test, so a condition with "wanted" false holds for
    // it.
    if (!value.type) return false;
    switch (test) {
        case IsSet: return ::IsSet(value);
        case Is: return AreSame(value, operand);
        case Below: return Converted<float>(value) < Converted<float>(operand);
        case Above: return Converted<float>(value) > Converted<float>(operand);
        case AtLeast: return Converted<float>(value) >= Converted<float>(operand);
        case AtMost: return Converted<float>(value) <= Converted<float>(operand);
        case Has: break;
    }
    for (size_t i = 0; i < value.Size(); i++)
        if (AreSame(value[i], operand)) return true;
    return false;
}

bool MachineCondition::Holds(MachineRun& run) const {
    Any room;
    ValueView value = subject.Get(run, room);
    return Passes(test, value, test == Test::IsSet ? ValueView() : run.values[operand].View()) == wanted;
}

bool CallStep::Begin(MachineRun& run) const {
    if (!isDirect) return LookUpAndCall(run);
    // A direct call does no conversion: the slot must hold a Ref<Object>, and the operation gets
    // pointers straight to the run's values. There must be no more arguments than MOST_PARAMETERS,
    // and the result is dropped.
    Object* target = static_cast<Ref<Object>*>(run.values[callee.slot].Data())->Get();
    if (!target) return true;
    void* places[Operation::MOST_PARAMETERS];
    for (size_t i = 0; i < arguments.size(); i++) places[i] = run.values[arguments[i]].Data();
    const Operation& operation = *callee.member.operation;
    operation.invoke(operation.function, reinterpret_cast<char*>(target) + ownerOffset, places, nullptr);
    return true;
}

bool CallStep::LookUpAndCall(MachineRun& run) const {
    auto [object, member] = callee.Find(run);
    // Without an operation the name is an event. An object none of whose machines knows it is an
    // error, also when it has no machines at all; a target that is gone is passed over.
    if (!member.operation) {
        auto machines = MachinesOf(object);
        if (object && std::ranges::none_of(machines, [&](auto& one) { return one->HasEvent(callee.name); }))
            throw Error("'" + WholeOf(object)->name + "' has no operation or event " + callee.name);
        for (auto& machine : machines)
            if (machine) machine->SendEvent(callee.name);
        return true;
    }
    auto* runner = dynamic_cast<Component*>(object);
    // The call may itself send an event that moves the machine on. The routine then belongs to a
    // state already left, and storing it would overwrite what the new state waits for.
    auto* stateBefore = run.state;
    RoutineHandle started;
    Any result = member.Call(member.OwnerIn(object), Arguments(run, *member.operation),
                             runner ? runner : &run.machine, &started);
    if (into) into->Set(run, result.View());
    if (!waits || !started.Running() || run.state != stateBefore) return true;
    run.routine = started;
    return false;
}

std::vector<Any> CallStep::Arguments(MachineRun& run, const Operation& operation) const {
    std::vector<Any> given;
    for (int slot : arguments) given.push_back(run.values[slot]);
    for (auto& json : operation.Split(unreadArguments)) {
        std::string_view text = json.AsText();
        // The text "$delay" becomes the value of the variable "delay". If there is no such
        // variable, the text is passed on as it stands.
        int slot = text.starts_with('$') ? run.chart->SlotOf(text.substr(1)) : MachineChart::NONE;
        given.push_back(slot == MachineChart::NONE ? Any::Of(json) : run.values[slot]);
    }
    return given;
}

bool SetStep::Begin(MachineRun& run) const {
    Any room;
    to.Set(run, from.Get(run, room));
    return true;
}

bool AddStep::Begin(MachineRun& run) const {
    Any room;
    ValueView before = to.Get(run, room);
    if (!before.type) return true;
    // The sum is made in double and converted back by Set to the target's type: 2 in an integer
    // variable plus 1 is stored as the integer 3.
    double sum = Converted<double>(before) + Converted<double>(run.values[amount].View());
    to.Set(run, ValueView::Of(sum));
    return true;
}

bool WaitStep::Begin(MachineRun& run) const {
    // Keeps the moment of the end, not the time left: at 10 seconds, a wait of 1.5 ends at 11.5.
    // Even a wait of 0 holds the state until IsDone is asked.
    run.waitEnd = Time::Now() + Converted<float>(run.values[seconds].View());
    return false;
}

bool WaitStep::IsDone(MachineRun& run) const { return Reached(Time::Now(), run.waitEnd); }

bool GoStep::Begin(MachineRun& run) const {
    run.Enter(state);
    return true;
}

bool SendStep::Begin(MachineRun& run) const {
    // This is a copy, so the name stays whole even if an answer to the event changes the variable.
    auto name = Converted<std::string>(run.values[event].View());
    if (toAll) {
        StateMachine::Broadcast(name);
    } else if (target == MachineChart::NONE) {
        run.machine.SendEvent(name);
    } else {
        for (auto& machine : MachinesOf(run.values[target].View().Target()))
            if (machine) machine->SendEvent(name);
    }
    return true;
}

bool ClassStep::Begin(MachineRun& run) const {
    MachineAction& own = *Action(run);
    FailingReading reading;
    // The fields get the variables' present values at each beginning. The cast to void* gives the
    // start of the complete action object, from which the member finds its owner.
    for (auto& [member, slot] : tiedFields)
        member.field->Set(member.Owner(dynamic_cast<void*>(&own)), run.values[slot].View(), reading);
    own.run = &run;
    // Must come before OnEnter, which may already finish the action; a leftover true from an
    // earlier visit would end it at once.
    own.finished = false;
    own.OnEnter();
    return own.finished;
}

bool ClassStep::IsDone(MachineRun& run) const {
    MachineAction& own = *Action(run);
    // An action that was finished since the last look gets no further frame.
    if (!own.finished) own.OnFrame();
    return own.finished;
}
