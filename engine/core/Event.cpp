#include "engine/core/Event.h"

void Binding::Call(const Json& value) const {
    if (Ref<Object> living = target) CallOperation(*living, operation, hasArgument ? argument : value);
}

void Codec<Binding>::Read(const Json& json, Binding& binding, Reading& reading) {
    Codec<Ref<Object>>::Read(json["target"], binding.target, reading);
    binding.operation = json["operation"].AsText();
    if (auto* argument = json.Find("argument")) binding.argument = *argument, binding.hasArgument = true;
    if (binding.operation.empty()) reading.Complain("a binding needs an operation");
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
