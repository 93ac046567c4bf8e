/*
 * Keeps the descriptions that REFLECT registers and uses them to read, write, copy and call by
 * name. Registration only notes a function; the first lookup of a type runs it and fills in the
 * fields and operations. A lookup gives a Member, which remembers where the search began and where
 * it ended, so that the owner's pointer can be walked down to the right base before use. Calls
 * from JSON are split, read into typed values and then go through Member::Call, which also starts
 * routines on a component.
 */
#include "engine/core/Reflection.h"

#include <cxxabi.h>

#include <cstdlib>
#include <typeindex>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"

namespace {
struct Types {
    struct Entry {
        TypeInfo info;
        void (*describe)(TypeInfo&) = nullptr;  // none once it was called
    };
    // Both maps rely on entries staying where they are when the map grows: byName and every
    // TypeInfo pointer handed out point into this one.
    std::unordered_map<std::type_index, Entry> byType;
    std::unordered_map<std::string_view, Entry*> byName;
};

Types& TheTypes() {
    // Made on first use, because types register during static initialization in no fixed order
    // between files, and never deleted, so that lookups still work during exit.
    static Types& types = *new Types;
    return types;
}

const TypeInfo* Described(Types::Entry& entry) {
    // The function is cleared before it runs, so a description that looks up its own type gets the
    // entry as filled so far instead of recursing without end.
    if (auto describe = std::exchange(entry.describe, nullptr)) describe(entry.info);
    return &entry.info;
}
}  // namespace

void RegisterType(const char* name, const std::type_info& type, void (*describe)(TypeInfo&)) {
    auto& entry = TheTypes().byType[type];
    // A type that was registered before has this pointer set; a fresh entry has null.
    if (entry.info.type) throw Error(std::string(name) + " is described twice");
    entry.info.name = name;
    entry.info.type = &type;
    entry.describe = describe;
    TheTypes().byName[name] = &entry;
}

void TypeInfo::AddField(const char* name, const ValueType& type, ptrdiff_t offset) {
    fields.push_back({name, &type, offset});
}

Field& TypeInfo::AddProperty(const char* name, const ValueType& type) {
    // The reference holds only until the next field is added, since the vector may then move.
    return fields.emplace_back(Field{name, &type});
}

Operation& TypeInfo::AddOperation(const char* name, const ValueType* const* parameters, size_t count) {
    return operations.emplace_back(Operation{name, {parameters, count}});
}

const TypeInfo* TypeInfo::Find(std::string_view name) {
    auto found = TheTypes().byName.find(name);
    return found == TheTypes().byName.end() ? nullptr : Described(*found->second);
}

const TypeInfo* TypeInfo::Find(const std::type_info& type) {
    auto found = TheTypes().byType.find(type);
    return found == TheTypes().byType.end() ? nullptr : Described(found->second);
}

const TypeInfo* TypeInfo::Nearest(const std::type_info& objectClass) {
    // A description without fromObject belongs to a class that is no Object, so it cannot serve
    // here and the search goes on.
    if (auto* own = Find(objectClass); own && own->fromObject) return own;
    if (auto* oneBase = dynamic_cast<const abi::__si_class_type_info*>(&objectClass))
        return Nearest(*oneBase->__base_type);
    // A class with several or virtual bases. Its base list is declared with one element but runs
    // on for __base_count, hence the span. Bases are searched depth first in order of declaration,
    // and the first hit wins.
    if (auto* bases = dynamic_cast<const abi::__vmi_class_type_info*>(&objectClass))
        for (auto& base : std::span(&bases->__base_info[0], bases->__base_count))
            if (auto* found = Nearest(*base.__base_type)) return found;
    return nullptr;
}

const TypeInfo* ComponentClass::Description() const {
    // Looked up once and kept, as the class's description does not change place.
    if (!description) description = TypeInfo::Nearest(type);
    return description;
}

const TypeInfo& TypeInfo::Require(const std::type_info& type) {
    if (auto* found = Find(type)) return *found;
    throw Error(ReadableTypeName(type.name()) + " has no description");
}

std::string ReadableTypeName(const char* compilerName) {
    int status = 0;
    char* readable = abi::__cxa_demangle(compilerName, nullptr, nullptr, &status);
    std::string name = status == 0 ? readable : compilerName;
    // The demangler allocates the text with malloc, so it is released with free; on failure the
    // pointer is null, which free accepts.
    std::free(readable);
    return name;
}

ValueView Field::Get(const void* owner, Any& room) const {
    // A data member is viewed where it lies, so the view lasts no longer than the owner. A
    // property's value is put in the room, which must outlive the view.
    if (!get) return {type, static_cast<const char*>(owner) + offset};
    room = Any(*type);
    get(*this, owner, room.Data());
    return room.View();
}

// Lets the function change the value where it lies, or on its way from the getter to the setter.
template <class Change>
static void ChangeField(const Field& field, void* owner, const Change& change) {
    if (!field.get) return change(static_cast<char*>(owner) + field.offset);
    Any value;
    // The present value is fetched first, so whatever the change leaves alone goes back to the
    // setter as it was.
    field.Get(owner, value);
    change(value.Data());
    field.set(field, owner, value.Data());
}

void Field::Set(void* owner, ValueView value, Reading& reading) const {
    ChangeField(*this, owner, [&](void* to) { value.ConvertTo(*type, to, reading); });
}

void Field::Read(void* owner, const Json& json, Reading& reading) const {
    ChangeField(*this, owner, [&](void* to) { type->Read(json, to, reading); });
}

Json Field::Write(const void* owner) const {
    Any room;
    return Get(owner, room).Write();
}

void Field::Copy(const void* from, void* to, const Copies& copies) const {
    if (!get)
        return type->Copy(static_cast<const char*>(from) + offset, static_cast<char*>(to) + offset, copies);
    Any room;
    // The getter's value is copied through the copies before the setter gets it, because the
    // setter moves from what it is handed.
    Any copy(Get(from, room), copies);
    set(*this, to, copy.Data());
}

void TypeInfo::ForEachField(void* owner, const std::function<void(const Field&, void*)>& visit) const {
    // The base part may lie at another address, so each level gets its own pointer through toBase.
    if (base) base->ForEachField(toBase(owner), visit);
    for (auto& field : fields) visit(field, owner);
}

void TypeInfo::Read(void* owner, const Json& json, Reading& reading) const {
    if (!json.IsObject()) return reading.Complain("expected a " + name + ", found " + json.Write());
    // Goes by the members of the JSON, not by the fields: setters run in the order of the text,
    // and a field that is not mentioned is not touched.
    for (auto& member : json.AsMembers()) {
        Reading::Step step(reading, member.key);
        if (!ReadField(owner, member.key, member.value, reading) && !reading.ignoresUnknownMembers)
            reading.Complain("unknown member of " + name);
    }
}

bool TypeInfo::ReadField(void* owner, std::string_view key, const Json& json, Reading& reading) const {
    for (auto& field : fields) {
        if (field.name != key) continue;
        field.Read(owner, json, reading);
        return true;
    }
    // Own fields were tried first, so a field hides one of the same name in a base.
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
    for (auto& field : fields) field.Copy(from, to, copies);
}

Member TypeInfo::FindMember(std::string_view member) const {
    // The nearest class wins, and within one class an operation wins over a field of the same
    // name. The result keeps the starting class too, which Owner needs for its walk.
    for (auto* in = this; in; in = in->base) {
        for (auto& operation : in->operations)
            if (operation.name == member) return {this, in, nullptr, &operation};
        for (auto& field : in->fields)
            if (field.name == member) return {this, in, &field, nullptr};
    }
    return {};
}

Member FindMember(Object*& target, std::string_view name) {
    if (auto* component = dynamic_cast<Component*>(target)) {
        Member own = component->Class().Description()->FindMember(name);
        // A class description need not name Component as its base, so Component's own members are
        // asked for separately.
        return own ? own : TypeInfo::Of<Component>().FindMember(name);
    }
    auto* object = dynamic_cast<SceneObject*>(target);
    if (!object) return {};
    if (Member own = TypeInfo::Of<SceneObject>().FindMember(name)) return own;
    for (auto& component : object->Components()) {
        Member member = component->Class().Description()->FindMember(name);
        // Skips a component that goes by the plain Component description. Otherwise "enabled"
        // asked of a scene object would land on the first such component.
        if (!member || member.type == &TypeInfo::Of<Component>()) continue;
        // The caller must go on with this component, since the member's owner is found from it.
        target = component.get();
        return member;
    }
    return {};
}

void* Member::Owner(void* whole) const {
    // For "position" of a scene object the search began in SceneObject and ended in Transform, so
    // one step turns the object's pointer into that of its transform.
    for (auto* in = type; in != declaredIn; in = in->base) whole = in->toBase(whole);
    return whole;
}

void* Member::OwnerIn(Object* object) const { return object ? Owner(type->fromObject(object)) : nullptr; }

std::vector<Json> Operation::Split(const Json& arguments) const {
    if (arguments.IsNull()) return {};
    if (!arguments.IsArray()) return {arguments};
    if (parameters.empty()) return arguments.AsItems();
    const ValueType& first = *parameters[0];
    // A list of plain numbers is one vector: [1, 2, 3] stays whole, while [[1, 2, 3], 5] is split
    // into a vector and a second argument.
    bool isVector = first.shape == ValueType::Shape::Numbers && arguments[0].IsNumber();
    bool takesLists = first.shape == ValueType::Shape::List || &first == &TypeOf<Json>::VALUE;
    // With a single parameter, ["a"] is unwrapped to "a", but a list is passed whole if the
    // parameter takes lists or if there are several items.
    bool standsAlone = isVector || (parameters.size() == 1 && (takesLists || arguments.Size() > 1));
    return standsAlone ? std::vector<Json>(1, arguments) : arguments.AsItems();
}

std::vector<Any> Operation::ReadArguments(const Json& arguments, Reading& reading) const {
    std::vector<Json> given = Split(arguments);
    // Fills up missing arguments and drops surplus ones. Those that are null are not read below
    // and keep the default value of their type.
    given.resize(parameters.size());
    std::vector<Any> read;
    for (size_t i = 0; i < given.size(); i++) {
        read.emplace_back(*parameters[i]);
        if (!given[i].IsNull()) parameters[i]->Read(given[i], read[i].Data(), reading);
    }
    return read;
}

// The arguments live as long as the routine, which may have taken them by reference.
static Routine WithArguments(Routine routine, std::vector<Any> arguments) { co_await routine; }
static Routine EmptyRoutine() { co_return; }

Any Member::Call(void* owner, std::vector<Any> arguments, Component* runner, RoutineHandle* started) const {
    void* places[Operation::MOST_PARAMETERS];
    arguments.resize(operation->parameters.size());
    for (size_t i = 0; i < arguments.size(); i++) {
        const ValueType& wanted = *operation->parameters[i];
        // Types are compared by address. The match must be exact, because the invocation casts
        // each place to its parameter's type without a check.
        if (arguments[i].Type() != &wanted) {
            Reading reading;
            Reading::Step inType(reading, type->name), inOperation(reading, operation->name);
            // The given value is moved aside and a fresh one of the wanted type takes its place,
            // to be converted into.
            Any given = std::exchange(arguments[i], Any(wanted));
            given.View().ConvertTo(wanted, arguments[i].Data(), reading);
        }
        places[i] = arguments[i].Data();
    }
    if (!operation->isRoutine) {
        // Without a result type the invocation does not write to the result.
        Any result = operation->result ? Any(*operation->result) : Any();
        operation->invoke(operation->function, owner, places, result.Data());
        return result;
    }
    if (!runner) throw Error(Format("only a component can start {0}.{1}", type->name, operation->name));
    // The invocation assigns its routine over this one, so there must be a routine to begin with.
    Routine routine = EmptyRoutine();
    operation->invoke(operation->function, owner, places, &routine);
    // Moving the vector hands over its buffer and leaves the values in place, so references that
    // the routine took to them stay valid.
    RoutineHandle handle = runner->StartRoutine(WithArguments(std::move(routine), std::move(arguments)));
    if (started) *started = handle;
    return {};
}

static void CallWithJson(const Member& member, void* owner, const Json& arguments, Component* runner,
                         Json* result) {
    Reading reading;
    Reading::Step inType(reading, member.type->name), inOperation(reading, member.operation->name);
    Any given = member.Call(owner, member.operation->ReadArguments(arguments, reading), runner);
    if (result) *result = given.View().Write();
}

bool TypeInfo::Call(void* owner, std::string_view operation, const Json& arguments, Json* result) const {
    // A name that belongs to a field gives false as well. As no runner is passed on, an operation
    // that is a routine raises an Error.
    Member member = FindMember(operation);
    if (member.operation) CallWithJson(member, member.Owner(owner), arguments, nullptr, result);
    return member.operation;
}

bool CallOperation(Object& target, std::string_view operation, const Json& arguments, Json* result) {
    Object* owner = &target;
    // May move the owner from a scene object to one of its components, which then also runs a
    // routine.
    Member member = FindMember(owner, operation);
    if (!member.operation) {
        LOG_ERROR("{0} has no operation {1}", ReadableTypeName(typeid(target).name()), operation);
        return false;
    }
    CallWithJson(member, member.OwnerIn(owner), arguments, dynamic_cast<Component*>(owner), result);
    return true;
}

bool ReadRecordText(std::string_view text, const std::function<void(const Json&, Reading&)>& read) {
    std::string error;
    auto json = Json::Parse(text, &error);
    if (!json) {
        LOG_ERROR("A record cannot be read: {0}", error);
        return false;
    }
    Reading reading;
    read(*json, reading);
    // Says that the text was parsed and handed on; complaints noted in the reading do not turn it
    // to false.
    return true;
}

bool ReadRecord(std::string_view text, const ValueType& type, void* record) {
    return ReadRecordText(text, [&](const Json& json, Reading& reading) {
        // Set before reading, since TypeInfo::Read looks at it for each member it cannot place.
        reading.ignoresUnknownMembers = true;
        type.Read(json, record, reading);
    });
}

// Copying sets the properties in this order, so the local values are set after the world ones.
REFLECT(Transform) {
    PROPERTY(position, Position, SetPosition);
    PROPERTY(rotation, Rotation, SetRotation);
    PROPERTY(localPosition, LocalPosition, SetLocalPosition);
    PROPERTY(localRotation, LocalRotation, SetLocalRotation);
    PROPERTY(localScale, LocalScale, SetLocalScale);
    OPERATION(Translate);
    OPERATION(Rotate);
}

REFLECT(SceneObject) {
    // By name, an object has the members of its transform as if it had inherited them.
    info.base = &TypeInfo::Of<Transform>();
    // The base here is a data member and not a superclass, so BASE, which casts between classes,
    // cannot be used.
    info.toBase = [](void* object) -> void* { return &static_cast<SceneObject*>(object)->transform; };
    FIELD(name);
    FIELD(tag);
    FIELD(layer);
    PROPERTY(active, IsActiveSelf, SetActive);
    OPERATION(SetActive);
    OPERATION(Parent);
    OPERATION(Destroy);
    OPERATION(DestroyAfter);
}

// The last resort of Nearest: a component class without a nearer description ends up here, which
// is why FindMember uses Description without a null check.
REFLECT(Component) {
    PROPERTY(enabled, IsEnabled, SetEnabled);
    OPERATION(SetEnabled);
}
