/*
 * Connects events in content to reflected operations. Codec<Binding>::Read finds the target and
 * the operation while content is read and turns a constant argument into values; Copy redirects
 * those values and the target to the copied objects. CallBindings goes through the bindings of an
 * event, and Call looks the operation up by name again before it calls.
 */
#include "engine/core/Event.h"

#include "engine/core/Log.h"

template struct TypeOf<std::vector<Binding>>;
template struct TypeOf<Event<>>;

void Binding::Call(ValueView value) const {
    Object* owner = target.Get();
    // A binding whose target is gone stays silent; a static operation needs no target.
    if (!owner && !staticIn) return;
    Member member = staticIn ? staticIn->FindMember(operation) : FindMember(owner, operation);
    if (!member.operation) {
        LOG_ERROR("There is no operation {0} to call", operation);
        return;
    }
    std::vector<Any> arguments = readArguments;
    // A reference is handed on as it is. Any other value goes through Json into the parameters'
    // types, and is dropped when the operation has no parameters.
    if (!hasArgument && value.IsReference()) {
        arguments.emplace_back(value);
    } else if (arguments.empty() && !member.operation->parameters.empty()) {
        Reading reading;
        Reading::Step inType(reading, member.type->name), inOperation(reading, operation);
        arguments = member.operation->ReadArguments(hasArgument ? argument : value.Write(), reading);
    }
    member.Call(member.OwnerIn(owner), std::move(arguments), dynamic_cast<Component*>(owner));
}

void CallBindings(const std::vector<Binding>& bindings, ValueView value) {
    // An operation may change the list.
    for (size_t i = 0; i < bindings.size(); i++) Binding(bindings[i]).Call(value);
}

void Codec<Binding>::Read(const Json& json, Binding& binding, Reading& reading) {
    binding.operation = json["operation"].AsText();
    binding.argument = json["argument"];
    binding.hasArgument = json.Find("argument");

    const Json& name = json["target"];
    // A type's name counts only for a static operation; otherwise the same text is resolved as an
    // object.
    auto* type = TypeInfo::Find(name.AsText());
    Member member = type ? type->FindMember(binding.operation) : Member();
    if (member.operation && member.operation->isStatic) {
        binding.staticIn = type;
    } else {
        Object* target = reading.Resolve(name);
        if (!target) return reading.Complain("there is no target " + name.Write());
        member = FindMember(target, binding.operation);
        if (!member.operation)
            return reading.Complain(name.AsText() + " has no operation '" + binding.operation + "'");
        binding.target = target;
    }
    if (binding.hasArgument)
        binding.readArguments = member.operation->ReadArguments(binding.argument, reading);
}

Json Codec<Binding>::Write(const Binding& binding) {
    Json json = Json::Object({{"operation", binding.operation}});
    if (binding.hasArgument) json.Append("argument", binding.argument);
    return json;
}

void Codec<Binding>::Copy(const Binding& from, Binding& to, const Copies& copies) {
    to = from;
    // After the plain assignment the target and the arguments still mean the original's objects,
    // so both are replaced here.
    Codec<Ref<Object>>::Copy(from.target, to.target, copies);
    for (Any& argument : to.readArguments) argument = Any(argument.View(), copies);
}
