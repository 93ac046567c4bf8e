#include "engine/core/Event.h"

void Binding::Call(const Json& value) const {
    if (Ref<Object> living = target) CallOperation(*living, operation, hasArgument ? argument : value);
}

void Codec<Binding>::Read(const Json& json, Binding& binding, Reading& reading) {
    binding.operation = json["operation"].AsText();
    if (auto* argument = json.Find("argument")) binding.argument = *argument, binding.hasArgument = true;
    Object* target = reading.Resolve(json["target"]);
    if (!target) return reading.Complain("there is no target " + json["target"].Write());
    binding.target = FindWithOperation(target, binding.operation);
    if (!binding.target)
        reading.Complain(json["target"].AsText() + " has no operation '" + binding.operation + "'");
}

Json Codec<Binding>::Write(const Binding& binding) {
    Json json = Json::Object({{"operation", binding.operation}});
    if (binding.hasArgument) json.Append("argument", binding.argument);
    return json;
}

void Codec<Binding>::Copy(const Binding& from, Binding& to, const Copies& copies) {
    to = from;
    Codec<Ref<Object>>::Copy(from.target, to.target, copies);
}
