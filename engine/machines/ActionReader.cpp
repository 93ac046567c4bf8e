/*
 * Each action in the file becomes one step that refers to its values by slot. ReadAction picks a
 * reader by the verb; that reader resolves names through ReadName and ReadMember and values
 * through ReadOperand, which puts constants among the run's values. Variables and states must
 * already be in the chart, since they are only looked up here and never declared. What cannot be
 * understood raises an Error, which ReadList turns into a complaint. Members that only a machine
 * on the target could have are checked later, through ExpectOfMachines.
 */
#include "engine/machines/ActionReader.h"

#include <algorithm>

#include "engine/core/SceneObject.h"

// ReadAction uses these words to tell which members belong to a condition, ReadCondition to choose
// the test and read its operand.
static constexpr std::pair<std::string_view, MachineCondition::Test> COMPARISONS[] = {
    {"is", MachineCondition::Test::Is},         {"below", MachineCondition::Test::Below},
    {"above", MachineCondition::Test::Above},   {"atLeast", MachineCondition::Test::AtLeast},
    {"atMost", MachineCondition::Test::AtMost}, {"has", MachineCondition::Test::Has}};

static bool IsComparison(std::string_view key) {
    return std::ranges::any_of(COMPARISONS, [&](auto& one) { return one.first == key; });
}

static bool NamesVariable(const Json& json) { return json.AsText().starts_with('$'); }

static const Json& Needed(const Json& action, std::string_view key) {
    if (auto* found = action.Find(key)) return *found;
    throw Error("\"" + std::string(key) + "\" is missing");
}

// Anything but an array counts as a list of one action, and null as an empty list. With mayWait
// false, as for the answers to events, verbs that wait are refused.
void ActionReader::ReadList(const Json& json, MachineChart::Steps& steps, bool mayWait) {
    if (json.IsNull()) return;
    for (size_t i = 0; i < (json.IsArray() ? json.Size() : 1); i++) {
        Reading::Step place(reading, {}, int(i));
        try {
            steps.push_back(ReadAction(json.IsArray() ? json[i] : json, mayWait));
        } catch (const Error& error) {
            reading.Complain(error.what());
        }
    }
}

ActionReader::Step ActionReader::ReadAction(const Json& json, bool mayWait) {
    // A bare text is short for a call: "Door.Open" is read as {"call": "Door.Open"}.
    if (json.IsText()) return ReadCall(Json::Object({{"call", json}}));

    struct Verb {
        std::string_view word;
        Step (ActionReader::*read)(const Json&);
        std::array<std::string_view, 2> options;
        bool waits = false;
    };
    // The options are the members that a verb allows beside itself. The loop below refuses
    // whatever is neither an option nor part of a condition.
    static constexpr Verb VERBS[] = {
        {"call", &ActionReader::ReadCall, {"with", "into"}},
        {"await", &ActionReader::ReadCall, {"with"}, true},
        {"set", &ActionReader::ReadSet, {"to"}},
        {"get", &ActionReader::ReadGet, {"into"}},
        {"add", &ActionReader::ReadAdd, {"to"}},
        {"wait", &ActionReader::ReadWait, {}, true},
        {"until", &ActionReader::ReadUntil, {}, true},
        {"go", &ActionReader::ReadGo},
        {"send", &ActionReader::ReadSend, {"to"}},
        {"broadcast", &ActionReader::ReadSend},
    };
    const Verb* verb = std::ranges::find_if(VERBS, [&](auto& one) { return json.Find(one.word); });
    if (verb == std::end(VERBS)) verb = nullptr;
    if (verb && verb->waits && !mayWait) throw Error("an answer cannot wait: go to a state that does");

    const JsonMember *guard = nullptr, *gameAction = nullptr;
    bool isUntil = verb && verb->word == "until";
    // A comparison needs a subject, which comes from "until" or from a guard. In {"go": "Flee",
    // "if": "$health", "below": 10} the word "below" passes because "if" is there; without "if"
    // the action is refused.
    bool mayCompare = isUntil || json.Find("if") || json.Find("unless");
    for (auto& member : json.AsMembers()) {
        const std::string& key = member.key;
        if (verb && (key == verb->word || std::ranges::count(verb->options, key))) continue;
        if (IsComparison(key) && mayCompare) {
            mayCompare = false;  // one is enough
            continue;
        }
        // "until" takes no guard, because both would find the same comparison in the action.
        if ((key == "if" || key == "unless") && !guard && !isUntil)
            guard = &member;
        else if (!verb && !gameAction)
            gameAction = &member;
        else
            throw Error("\"" + key + "\" does not belong in this action");
    }
    if (!verb && !gameAction) throw Error("expected an action, found " + json.Write());

    Step step = verb ? (this->*verb->read)(json) : ReadClass(gameAction->key, gameAction->value);
    if (guard) {
        // The guard's value is only the subject; the comparison stands beside it in the action, so
        // the whole action is passed along.
        step->condition = ReadCondition(json, guard->value);
        step->condition->wanted = guard->key == "if";
    }
    return step;
}

// Only a text given for a number rules an operation out. The name of a variable passes, whatever
// the variable holds.
static bool CanTake(const Operation& operation, const Json::Items& arguments) {
    auto isFitting = [](const ValueType* wanted, const Json& given) {
        bool isNumber = wanted == &TypeOf<int>::VALUE || wanted == &TypeOf<float>::VALUE;
        return !isNumber || !given.IsText() || NamesVariable(given);
    };
    // Ranges of different length are unequal, so the number of arguments must match exactly.
    return std::ranges::equal(operation.parameters, arguments, isFitting);
}

// Of several operations with one name, the first that can take what is listed.
static void ChooseOverload(Member& callee, const Json& arguments) {
    // Without an array there is nothing to choose by, and the operation that was found first
    // stays. It also stays when no overload fits. With Show(int) declared before Show(string),
    // ["hi"] picks the second and [5] the first.
    if (!callee.operation || !arguments.IsArray()) return;
    auto& operations = callee.declaredIn->operations;
    auto fitting = std::ranges::find_if(operations, [&](const Operation& other) {
        return other.name == callee.operation->name && CanTake(other, arguments.AsItems());
    });
    if (fitting != operations.end()) callee.operation = &*fitting;
}

// The callee comes first, because its kind decides how the arguments can be read: unread for an
// object in a variable, by the parameter types for a known operation, not at all for a name that
// only a machine may know.
ActionReader::Step ActionReader::ReadCall(const Json& json) {
    auto step = std::make_unique<CallStep>();
    step->waits = json.Find("await");
    step->callee = ReadName(json[step->waits ? "await" : "call"], Use::Call);
    if (auto* into = json.Find("into")) step->into = ReadName(*into, Use::Set);
    const std::string& name = step->callee.name;

    if (step->callee.kind == MachineName::Kind::OfVariable) {
        step->unreadArguments = json["with"];
        // The operation is unknown until play, so the arguments are kept as they are. This loop
        // only raises an Error for a variable that does not exist.
        for (auto& argument : json["with"].IsArray() ? json["with"].AsItems() : Json::Items(1, json["with"]))
            if (NamesVariable(argument)) SlotOfVariable(argument.AsText());
        return step;
    }
    ChooseOverload(step->callee.member, json["with"]);
    const Operation* operation = step->callee.member.operation;
    if (!operation) {
        // ReadMember lets a name pass that only a machine on the object may know. Such a call
        // takes no arguments, gives no result and cannot be awaited.
        if (json.Find("with") || step->into || step->waits) throw Error("there is no operation " + name);
        return step;
    }
    if (step->waits && !operation->isRoutine) throw Error(name + " is no routine");
    if (step->into && !operation->result) throw Error(name + " has no result");

    std::vector<Json> given = operation->Split(json["with"]);
    if (given.size() > operation->parameters.size()) throw Error("too many arguments for " + name);
    // Missing arguments become null here, and null gets a fresh value of the parameter's type
    // below. One argument for three parameters leaves two such values.
    given.resize(operation->parameters.size());
    step->isDirect = step->callee.kind == MachineName::Kind::OfObject && !operation->isRoutine && !step->into;
    for (size_t i = 0; i < given.size(); i++) {
        const ValueType* wanted = operation->parameters[i];
        int slot = given[i].IsNull() ? AddValue(Any(*wanted)) : ReadOperand(given[i], wanted);
        step->arguments.push_back(slot);
        // A direct call needs every argument to have exactly the parameter's type already. A
        // single float variable for an int parameter is enough to rule it out.
        step->isDirect &= run.values[slot].Type() == wanted;
    }
    if (step->isDirect) {
        Object* target = run.values[step->callee.slot].View().Target();
        // An offset is kept instead of a pointer, because copies of the machine share this step
        // while each has a target of its own in its values.
        step->ownerOffset =
            static_cast<char*>(step->callee.member.OwnerIn(target)) - reinterpret_cast<char*>(target);
    }
    return step;
}

ActionReader::Step ActionReader::ReadSet(const Json& json) {
    auto step = std::make_unique<SetStep>();
    step->to = ReadName(json["set"], Use::Set);
    // The target was read first, since its type decides how the value is read. Where that type is
    // unknown until play, ReadOperand keeps the value as Json.
    step->from.slot = ReadOperand(Needed(json, "to"), TypeBehind(step->to));
    return step;
}

ActionReader::Step ActionReader::ReadGet(const Json& json) {
    auto step = std::make_unique<SetStep>();
    step->from = ReadName(json["get"], Use::Get);
    step->to = ReadName(Needed(json, "into"), Use::Set);
    return step;
}

ActionReader::Step ActionReader::ReadAdd(const Json& json) {
    auto step = std::make_unique<AddStep>();
    // The amount is read as a double, whatever the type of the target.
    step->amount = ReadOperand(json["add"], &TypeOf<double>::VALUE);
    step->to = ReadName(Needed(json, "to"), Use::Set);
    return step;
}

ActionReader::Step ActionReader::ReadWait(const Json& json) {
    auto step = std::make_unique<WaitStep>();
    step->seconds = ReadOperand(json["wait"], &TypeOf<float>::VALUE);
    return step;
}

ActionReader::Step ActionReader::ReadUntil(const Json& json) {
    auto step = std::make_unique<UntilStep>();
    // The value of "until" is the subject, and the comparison stands beside it, just as with a
    // guard.
    step->awaited = ReadCondition(json, json["until"]);
    return step;
}

ActionReader::Step ActionReader::ReadGo(const Json& json) {
    auto step = std::make_unique<GoStep>();
    step->state = StateCalled(json["go"]);
    return step;
}

ActionReader::Step ActionReader::ReadSend(const Json& json) {
    auto step = std::make_unique<SendStep>();
    step->toAll = json.Find("broadcast");
    const Json& event = json[step->toAll ? "broadcast" : "send"];
    step->event = ReadOperand(event, &TypeOf<std::string>::VALUE);
    auto* to = json.Find("to");
    if (to) step->target = ReadOperand(*to, &TypeOf<Ref<Object>>::VALUE);
    // A variable's value and the receivers of a broadcast are not settled yet, so only a constant
    // event to a constant target, or to this machine, can be checked.
    if (step->toAll || NamesVariable(event) || (to && NamesVariable(*to))) return step;
    if (Object* target = to ? run.values[step->target].View().Target() : &run.machine)
        ExpectOfMachines(*target, event.AsText());
    return step;
}

ActionReader::Step ActionReader::ReadClass(const std::string& name, const Json& fields) {
    auto* type = TypeInfo::Find(name);
    // The family check must stay before the cast below, which turns whatever the type creates into
    // a MachineAction.
    if (!type || !type->family || *type->family != typeid(MachineAction))
        throw Error("there is no action " + name);
    auto step = std::make_unique<ClassStep>();
    // The step knows its action by index, because each copy of the machine has its own actions in
    // the same order.
    step->action = run.actions.size();
    auto& action = run.actions.emplace_back(static_cast<MachineAction*>(type->createInFamily()));
    // Fields are found from the start of the whole object, which need not be where its
    // MachineAction part begins.
    void* whole = dynamic_cast<void*>(action.get());

    Json given = fields;
    if (!fields.IsObject() && !fields.IsNull()) {
        given = {};
        // A bare value goes to the first field: {"WaitForDawn": "$next"} becomes {"finishEvent":
        // "$next"}. Once that member is set, the object is no longer null and the other fields are
        // passed over.
        type->ForEachField(whole, [&](const Field& field, void*) {
            if (given.IsNull()) given[field.name] = fields;
        });
        if (given.IsNull()) throw Error(name + " has no fields");
    }
    for (auto& [key, value] : given.AsMembers()) {
        Member member = type->FindMember(key);
        if (!member.field) throw Error(name + " has no field " + key);
        // A field tied to a variable is remembered with its slot; a constant is written into the
        // action right here, and copies of the machine take it over from there.
        if (NamesVariable(value))
            step->tiedFields.push_back({member, ReadOperand(value, member.field->type)});
        else
            member.field->Read(member.Owner(whole), value, reading);
    }
    return step;
}

MachineCondition ActionReader::ReadCondition(const Json& json, const Json& subject) {
    using enum MachineCondition::Test;
    MachineCondition condition{ReadName(subject, Use::Get)};
    for (auto [word, test] : COMPARISONS) {
        auto* operand = json.Find(word);
        if (!operand) continue;
        const ValueType* type = TypeBehind(condition.subject);
        // "has" compares with an item, so the operand of a list of ints is read as an int. Where
        // the type is unknown until play, the check is left out and the operand stays Json.
        if (test == Has && type && !type->item) throw Error(subject.AsText() + " is no list");
        if (test == Has && type) type = type->item;
        condition.test = test;
        // "is" reads its operand in the subject's own type, while the four comparisons of size
        // read a float.
        condition.operand = ReadOperand(*operand, test == Is || test == Has ? type : &TypeOf<float>::VALUE);
    }
    return condition;
}

MachineName ActionReader::ReadName(const Json& json, Use use) {
    const std::string& text = json.AsText();
    if (text.empty()) throw Error("expected a name, found " + json.Write());
    // The last dot separates the member, so "Gate.Lock.Open" means Open of "Gate.Lock".
    if (size_t dot = text.rfind('.'); dot != text.npos)
        return ReadMember(text.substr(0, dot), text.substr(dot + 1), use);
    // A variable wins over a member of the same name, even without the '$', except in a call.
    if (use != Use::Call && (NamesVariable(json) || chart.SlotOf(text) != MachineChart::NONE))
        return {MachineName::Kind::Variable, SlotOfVariable(text), text};
    return ReadMember(".", text, use);
}

MachineName ActionReader::ReadMember(const std::string& target, const std::string& member, Use use) {
    using enum MachineName::Kind;
    if (target.starts_with('$')) {
        int slot = SlotOfVariable(target);
        if (!run.values[slot].View().IsReference()) throw Error(target + " is no object");
        // The object can change with the variable's value, so the member is noted for
        // CheckExpectations and not looked up here.
        chart.expectations.push_back({slot, member});
        return {OfVariable, slot, member};
    }

    MachineName name{.name = member};
    auto* type = TypeInfo::Find(target);
    Member ofClass = type ? type->FindMember(member) : Member();
    bool isStatic = ofClass.operation && ofClass.operation->isStatic;
    // A static operation needs no object, so the target is not resolved and cannot be missed.
    Object* object = isStatic ? nullptr : reading.Resolve(target);
    name.member = FindMember(object, member);
    // A member of the resolved object goes before one of a class with the same name. The class of
    // a component serves only when the object lacks the member.
    if (isStatic || (!name.member && ofClass && type->component)) {
        name.kind = isStatic ? Static : OfFirstOfClass;
        name.member = ofClass;
    } else if (name.member || !MachinesOf(object).empty()) {
        name.kind = OfObject;
        name.slot = AddValue(Any::Of(Ref<Object>(object)));
        // The object has machines but no such member of its own, so one of them must have it as an
        // event or a variable.
        if (!name.member) ExpectOfMachines(*object, member);
    } else {
        throw Error(object || type ? target + " has no " + member : "there is no target \"" + target + "\"");
    }

    if (use == Use::Call && name.member.field) throw Error(member + " is a field, not an operation");
    if (use == Use::Set && name.member.operation) throw Error(member + " is an operation, not a field");
    if (use == Use::Get && name.member.operation && !name.member.operation->result)
        throw Error(member + " has no result");
    return name;
}

// Returns a slot in either case: a new one for a constant, the variable's own for a name with '$'.
// A type that cannot be created is replaced by Json.
int ActionReader::ReadOperand(const Json& json, const ValueType* wanted) {
    if (!wanted || !wanted->create) wanted = &TypeOf<Json>::VALUE;
    Any value(*wanted);
    if (!NamesVariable(json)) {
        wanted->Read(json, value.Data(), reading);
        return AddValue(std::move(value));
    }
    int slot = SlotOfVariable(json.AsText());
    ValueView variable = run.values[slot].View();
    // A trial shows a variable of the wrong kind; of an empty text it would show nothing true.
    bool isEmptyText = variable.Write() == Json("");
    // The converted value is thrown away; only the complaints of the conversion matter here.
    if (!isEmptyText && wanted != &TypeOf<Json>::VALUE) variable.ConvertTo(*wanted, value.Data(), reading);
    return slot;
}

int ActionReader::SlotOfVariable(std::string_view name) {
    // "$health" and "health" name the same variable.
    if (name.starts_with('$')) name.remove_prefix(1);
    int slot = chart.SlotOf(name);
    if (slot == MachineChart::NONE) throw Error("there is no variable " + std::string(name));
    return slot;
}

int ActionReader::StateCalled(const Json& name) {
    auto found = std::ranges::find(chart.states, name.AsText(), &MachineChart::State::name);
    if (found == chart.states.end()) throw Error("there is no state " + name.Write());
    return int(found - chart.states.begin());
}

int ActionReader::AddValue(Any value) {
    // Adding may move the values, so keep slots rather than references to them across this call.
    run.values.push_back(std::move(value));
    return int(run.values.size()) - 1;
}

const ValueType* ActionReader::TypeBehind(const MachineName& name) const {
    if (name.kind == MachineName::Kind::Variable) return run.values[name.slot].Type();
    if (name.member.field) return name.member.field->type;
    return name.member.operation ? name.member.operation->result : nullptr;
}

void ActionReader::CheckExpectations() {
    // A variable without an object passes, as does a member that the object itself has; for others
    // its machines are asked later.
    for (auto& [slot, member] : chart.expectations) {
        Object* target = run.values[slot].View().Target();
        if (target && !FindMember(target, member)) ExpectOfMachines(*target, member);
    }
}

// The target's machines may stand further down in the file.
void ActionReader::ExpectOfMachines(Object& target, const std::string& member) {
    // The check may run when this reader is gone, so it captures the Reading and copies of the
    // rest, but not the reader. The place is kept so that a complaint points to the action and not
    // to where reading has got by then.
    reading.Afterwards([&reading = reading, place = reading.Place(), target = Ref<Object>(&target), member] {
        // One machine that knows the name is enough.
        for (auto& machine : MachinesOf(target.Get()))
            if (machine->HasEvent(member) || machine->HasVariable(member)) return;
        Ref<SceneObject> whole;
        ValueView::Of(target).ConvertTo(TypeOf<Ref<SceneObject>>::VALUE, &whole, reading);
        Reading::Step step(reading, place);
        reading.Complain("'" + whole->name + "' has no " + member);
    });
}
