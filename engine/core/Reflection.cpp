#include "engine/core/Reflection.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <typeindex>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"

namespace {
struct Types {
    struct Entry {
        TypeInfo info;
        std::function<void(TypeInfo&)> describe;  // empty once it was called
    };
    std::unordered_map<std::type_index, std::unique_ptr<Entry>> byType;
    std::unordered_map<std::string, Entry*> byName;
};
Types& TheTypes() {
    static Types& types = *new Types;
    return types;
}

const TypeInfo* Described(Types::Entry* entry) {
    if (auto describe = std::exchange(entry->describe, nullptr)) describe(entry->info);
    return &entry->info;
}
}  // namespace

void RegisterType(std::string name, const std::type_info& type, std::function<void(TypeInfo&)> describe) {
    auto& entry = TheTypes().byType[type];
    if (entry) throw Error(name + " is described twice");
    entry = std::make_unique<Types::Entry>();
    entry->info.name = name;
    entry->info.type = &type;
    entry->describe = std::move(describe);
    TheTypes().byName[name] = entry.get();
}

const TypeInfo* TypeInfo::Find(std::string_view name) {
    auto found = TheTypes().byName.find(std::string(name));
    return found == TheTypes().byName.end() ? nullptr : Described(found->second);
}

const TypeInfo* TypeInfo::Find(const std::type_info& type) {
    auto found = TheTypes().byType.find(type);
    return found == TheTypes().byType.end() ? nullptr : Described(found->second.get());
}

const TypeInfo* ComponentClass::Description() const {
    if (!description) description = TypeInfo::Find(type);
    return description;
}

Object* Copies::Find(uint64_t original) const {
    if (!std::exchange(sorted, true)) std::ranges::sort(list);
    auto found = std::ranges::lower_bound(list, original, {}, &std::pair<uint64_t, Object*>::first);
    return found != list.end() && found->first == original ? found->second : nullptr;
}

const TypeInfo& TypeInfo::Require(const std::type_info& type) {
    if (auto* found = Find(type)) return *found;
    throw Error(ReadableTypeName(type.name()) + " has no description");
}

std::string ReadableTypeName(const char* compilerName) {
    int status = 0;
    char* readable = abi::__cxa_demangle(compilerName, nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : compilerName;
    std::free(readable);
    return name;
}

void TypeInfo::ForEachField(void* owner, const std::function<void(const Field&, void*)>& visit) const {
    if (base) base->ForEachField(toBase(owner), visit);
    for (auto& field : fields) visit(*field, owner);
}

void TypeInfo::Read(void* owner, const Json& json, Reading& reading) const {
    if (!json.IsObject()) return reading.Complain("expected a " + name + ", found " + json.Write());
    for (auto& member : json.AsMembers()) {
        Reading::Step step(reading, member.key);
        if (!ReadField(owner, member.key, member.value, reading))
            reading.Complain("unknown member of " + name);
    }
}

bool TypeInfo::ReadField(void* owner, std::string_view key, const Json& json, Reading& reading) const {
    for (auto& field : fields) {
        if (field->name != key) continue;
        field->Read(owner, json, reading);
        return true;
    }
    return base && base->ReadField(toBase(owner), key, json, reading);
}

Json TypeInfo::Write(const void* owner) const {
    Json json = Json::Object();
    ForEachField(const_cast<void*>(owner),
                 [&](const Field& field, void* part) { json.Append(field.name, field.Write(part)); });
    return json;
}

void TypeInfo::Copy(const void* from, void* to, const Copies& copies) const {
    if (base) base->Copy(toBase(const_cast<void*>(from)), toBase(to), copies);
    for (auto& field : fields) field->Copy(from, to, copies);
}

const Json& ArgumentAt(const Json& given, size_t index) {
    static const Json NONE;
    if (given.IsArray()) return given[index];
    return index == 0 ? given : NONE;
}

bool TypeInfo::HasOperation(std::string_view operation) const {
    for (auto& one : operations)
        if (one.name == operation) return true;
    return base && base->HasOperation(operation);
}

bool TypeInfo::Call(void* owner, std::string_view operation, const Json& arguments, Json* result) const {
    for (auto& one : operations) {
        if (one.name != operation) continue;
        Reading reading;
        Reading::Step type(reading, name), step(reading, operation);
        Json given = one.call(owner, arguments, reading);
        if (result) *result = std::move(given);
        return true;
    }
    return base && base->Call(toBase(owner), operation, arguments, result);
}

bool CallOperation(Object& target, std::string_view operation, const Json& arguments, Json* result) {
    auto* type = TypeInfo::Find(typeid(target));
    if (type && type->fromObject && type->Call(type->fromObject(&target), operation, arguments, result))
        return true;
    LOG_ERROR("{0} has no operation {1}", ReadableTypeName(typeid(target).name()), operation);
    return false;
}

template <class Test>
static Object* FirstOf(Object* object, const Test& fits) {
    if (!object || fits(*object)) return object;
    if (auto* whole = dynamic_cast<SceneObject*>(object))
        for (auto& component : whole->Components())
            if (fits(*component)) return component.get();
    return nullptr;
}

Object* FindFitting(Object* object, bool (*fits)(Object&)) { return FirstOf(object, fits); }

Object* FindWithOperation(Object* object, std::string_view operation) {
    return FirstOf(object, [&](Object& one) {
        auto* type = TypeInfo::Find(typeid(one));
        return type && type->HasOperation(operation);
    });
}

void Reading::Complain(const std::string& problem) {
    std::string place = Place();
    LOG_ERROR("{0}{1}", place.empty() ? "" : place + ": ", problem);
}

std::string Reading::Place() const {
    std::string place;
    for (auto [name, index] : steps) {
        if (index >= 0)
            place += "[" + ToText(index) + "]";
        else
            place += (place.empty() ? "" : ".") + std::string(name);
    }
    return place;
}

void Codec<bool>::Read(const Json& json, bool& value, Reading& reading) {
    if (json.IsBool())
        value = json.AsBool();
    else
        reading.Complain("expected true or false, found " + json.Write());
}

void Codec<std::string>::Read(const Json& json, std::string& value, Reading& reading) {
    if (json.IsText())
        value = json.AsText();
    else if (json.IsNull())
        value.clear();
    else
        reading.Complain("expected a text, found " + json.Write());
}

static constexpr std::string_view DATE_PATTERN = "yyyy-MM-dd'T'HH:mm:ss.fff'Z'";

void Codec<DateTime>::Read(const Json& json, DateTime& value, Reading& reading) {
    auto date = DateTime::Read(json.AsText(), DATE_PATTERN);
    if (date) value = *date;
    else reading.Complain("expected a date, found " + json.Write());
}

Json Codec<DateTime>::Write(DateTime value) { return value.Write(DATE_PATTERN); }

int ReadEnum(const EnumInfo& info, const Json& json, int otherwise, Reading& reading) {
    if (json.IsInteger()) return int(json.AsInteger());
    if (auto value = info.ValueOf(json.AsText())) return *value;
    if (auto number = ParseInteger(json.AsText())) return int(*number);
    reading.Complain(info.Name() + " has no member " + json.Write());
    return otherwise;
}

void ReadNumbers(const Json& json, float* values, int count, Reading& reading) {
    if (!json.IsArray() || int(json.Size()) != count)
        return reading.Complain("expected a list of " + ToText(count) + " numbers, found " + json.Write());
    for (int i = 0; i < count; i++) values[i] = json[i].AsFloat();
}

Json WriteNumbers(const float* values, int count) {
    Json json = Json::Array();
    for (int i = 0; i < count; i++) json.Add(values[i]);
    return json;
}

void Codec<Quaternion>::Read(const Json& json, Quaternion& value, Reading& reading) {
    Vector3 angles = value.EulerAngles();
    ReadNumbers(json, &angles.x, 3, reading);
    value = Quaternion::Euler(angles);
}

Json Codec<Quaternion>::Write(const Quaternion& value) {
    Vector3 angles = value.EulerAngles();
    return WriteNumbers(&angles.x, 3);
}

void Codec<Color>::Read(const Json& json, Color& value, Reading& reading) {
    if (json.IsArray()) return ReadNumbers(json, &value.r, 4, reading);
    if (auto color = ParseColor(json.AsText()))
        value = *color;
    else
        reading.Complain("expected a colour such as \"#ff8000\", found " + json.Write());
}

Json Codec<Color>::Write(const Color& value) { return WriteNumbers(&value.r, 4); }

bool ReadRecordText(std::string_view text, const std::function<void(const Json&, Reading&)>& read) {
    std::string error;
    auto json = Json::Parse(text, &error);
    if (!json) {
        LOG_ERROR("A record cannot be read: {0}", error);
        return false;
    }
    Reading reading;
    read(*json, reading);
    return true;
}

REFLECT(SceneObject) {
    FIELD(name);
    FIELD(tag);
    FIELD(layer);
    OPERATION(SetActive);
    OPERATION(Destroy);
}
