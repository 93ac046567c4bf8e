#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <typeinfo>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/DateTime.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/core/Stream.h"
#include "engine/core/Text.h"
#include "engine/data/Json.h"
#include "engine/data/Resource.h"

// Classes described once, a line a field, for everything that works with names: scene and template files,
// record JSON, buttons and machine actions bound in content. The description stands in the class's .cpp:
//
//   REFLECT(Checkpoint) {
//       BASE(Trigger);
//       FIELD(index);
//       FIELD(flag);
//       PROPERTY(color, GetColor, SetColor);
//       OPERATION(Activate);
//   }
//
// Private members need "template <class> friend class TypeBuilder;" in the class.

class TypeInfo;

// Goes along while a value is read: finds what references mean and hears of what cannot be understood.
class Reading {
public:
    virtual ~Reading() = default;
    virtual void Complain(const std::string& problem);  // logs it, with the place
    // The object or component that a reference names, or none.
    virtual Object* Resolve(const Json& reference) { return nullptr; }

    // Where in the text we are: "Canvas/Button.Button.onClick[0]".
    std::string Place() const;
    struct Step {
        Step(Reading& reading, std::string_view name, int index = -1) : reading(reading) {
            reading.steps.push_back({name, index});
        }
        Step(const Step&) = delete;
        ~Step() { reading.steps.pop_back(); }
        Reading& reading;
    };

private:
    std::vector<std::pair<std::string_view, int>> steps;  // a name, or a place in a list
};

// Goes along while objects are copied: says which copy stands for which original.
class Copies {
public:
    void Add(const Object& original, Object& copy) {
        sorted &= list.empty() || list.back().first < original.Id();
        list.push_back({original.Id(), &copy});
    }
    Object* Find(uint64_t original) const;

private:
    mutable std::vector<std::pair<uint64_t, Object*>> list;
    mutable bool sorted = true;
};

// How a type of value is read, written and copied. Read leaves the value alone when it complains.
template <class T>
struct Codec;

// One field of a described class.
class Field {
public:
    explicit Field(std::string name) : name(std::move(name)) {}
    virtual ~Field() = default;
    const std::string name;

    virtual void Read(void* owner, const Json& json, Reading& reading) const = 0;
    virtual Json Write(const void* owner) const = 0;
    virtual void Copy(const void* from, void* to, const Copies& copies) const = 0;
};

// A member function that can be called by name.
struct Operation {
    std::string name;
    int parameters;
    // One argument may stand alone, several come as an array; missing ones have their default value.
    std::function<Json(void* owner, const Json& arguments, Reading& reading)> call;
};

class TypeInfo {
public:
    std::string name;
    const std::type_info* type = nullptr;
    const TypeInfo* base = nullptr;
    void* (*toBase)(void*) = nullptr;
    const ComponentClass* component = nullptr;   // for components
    void* (*fromObject)(Object*) = nullptr;      // for components and scene objects
    std::vector<std::unique_ptr<Field>> fields;  // its own, in order of declaration
    std::vector<Operation> operations;

    static const TypeInfo* Find(std::string_view name);
    static const TypeInfo* Find(const std::type_info& type);
    template <class T>
    static const TypeInfo& Of() {
        static const TypeInfo& info = Require(typeid(T));
        return info;
    }

    // Base class first; owner is a pointer to this very type.
    void ForEachField(void* owner, const std::function<void(const Field&, void* owner)>& visit) const;
    void Read(void* owner, const Json& json, Reading& reading) const;  // complains of unknown members
    bool ReadField(void* owner, std::string_view field, const Json& json, Reading& reading) const;  // false: no such field
    Json Write(const void* owner) const;
    void Copy(const void* from, void* to, const Copies& copies) const;
    bool HasOperation(std::string_view name) const;
    // Gives false when there is no such operation here or in a base class.
    bool Call(void* owner, std::string_view operation, const Json& arguments, Json* result = nullptr) const;

    static const TypeInfo& Require(const std::type_info& type);  // raises an Error for an undescribed class
};

// Calls an operation of a component or a scene object by name; logs and gives false when it has none.
bool CallOperation(Object& target, std::string_view operation, const Json& arguments = {}, Json* result = nullptr);

// The object itself or else the first of its components that fits.
Object* FindFitting(Object* object, bool (*fits)(Object&));
Object* FindWithOperation(Object* object, std::string_view operation);

// "Checkpoint" for the compiler's own name of a type.
std::string ReadableTypeName(const char* compilerName);

// A record as JSON: members in order of declaration, base class first, enumerations as numbers.
// An unreadable text is reported and changes nothing; a missing member keeps its value.
template <class T>
std::string WriteRecord(const T& record, bool indented = false) {
    return Codec<T>::Write(record).Write(indented);
}
template <class T>
bool ReadRecord(std::string_view text, T& record);

// The rest is what these operations and REFLECT are made of.

template <class T>
class TypeBuilder {
public:
    explicit TypeBuilder(TypeInfo& info) : info(info) {}
    void Describe();  // written by REFLECT

private:
    using Self = T;

    template <class Base>
    void AddBase() {
        info.base = &TypeInfo::Of<Base>();
        info.toBase = [](void* owner) -> void* { return static_cast<Base*>(static_cast<T*>(owner)); };
    }
    template <class Owner, class V>
    void AddField(const char* name, V Owner::* member);
    template <class Owner, class Got, class Taken>
    void AddProperty(const char* name, Got (Owner::*get)() const, void (Owner::*set)(Taken));
    template <class Owner, class Result, class... Arguments>
    void AddOperation(const char* name, Result (Owner::*function)(Arguments...)) {
        AddCall<Result, Arguments...>(name, function);
    }
    template <class Owner, class Result, class... Arguments>
    void AddOperation(const char* name, Result (Owner::*function)(Arguments...) const) {
        AddCall<Result, Arguments...>(name, function);
    }
    template <class Result, class... Arguments, class Function>
    void AddCall(const char* name, Function function);
    TypeInfo& info;
};

#define REFLECT_JOIN2(a, b) a##b
#define REFLECT_JOIN(a, b) REFLECT_JOIN2(a, b)
#define REFLECT(Type) \
    template <> \
    void TypeBuilder<Type>::Describe(); \
    static const TypeRegistration<Type> REFLECT_JOIN(registration, __COUNTER__){#Type}; \
    template <> \
    void TypeBuilder<Type>::Describe()
#define BASE(Type) this->template AddBase<Type>()
#define FIELD(member) this->AddField(#member, &Self::member)
#define FIELD_AS(name, member) this->AddField(name, &Self::member)
#define PROPERTY(name, get, set) this->AddProperty(#name, &Self::get, &Self::set)
#define OPERATION(function) this->AddOperation(#function, &Self::function)

void RegisterType(std::string name, const std::type_info& type, std::function<void(TypeInfo&)> describe);

template <class T>
struct TypeRegistration {
    explicit TypeRegistration(const char* name) {
        RegisterType(name, typeid(T), [](TypeInfo& info) {
            if constexpr (std::is_base_of_v<Component, T>) info.component = &ComponentClass::Of<T>();
            if constexpr (std::is_base_of_v<Object, T>)
                info.fromObject = [](Object* object) -> void* { return static_cast<T*>(object); };
            TypeBuilder<T>(info).Describe();
        });
    }
};

template <class Owner, class V>
struct MemberField : Field {
    V Owner::* member;
    MemberField(const char* name, V Owner::* member) : Field(name), member(member) {}

    void Read(void* owner, const Json& json, Reading& reading) const override {
        Codec<V>::Read(json, static_cast<Owner*>(owner)->*member, reading);
    }
    Json Write(const void* owner) const override { return Codec<V>::Write(static_cast<const Owner*>(owner)->*member); }
    void Copy(const void* from, void* to, const Copies& copies) const override {
        Codec<V>::Copy(static_cast<const Owner*>(from)->*member, static_cast<Owner*>(to)->*member, copies);
    }
};

template <class T>
template <class Owner, class V>
void TypeBuilder<T>::AddField(const char* name, V Owner::* member) {
    info.fields.push_back(std::make_unique<MemberField<T, V>>(name, static_cast<V T::*>(member)));
}

// A value behind a pair of functions.
template <class T, class V, class Get, class Set>
struct PropertyField : Field {
    Get get;
    Set set;
    PropertyField(const char* name, Get get, Set set) : Field(name), get(get), set(set) {}

    void Read(void* owner, const Json& json, Reading& reading) const override {
        V value = (static_cast<T*>(owner)->*get)();
        Codec<V>::Read(json, value, reading);
        (static_cast<T*>(owner)->*set)(std::move(value));
    }
    Json Write(const void* owner) const override { return Codec<V>::Write((static_cast<const T*>(owner)->*get)()); }
    void Copy(const void* from, void* to, const Copies& copies) const override {
        V value{};
        Codec<V>::Copy((static_cast<const T*>(from)->*get)(), value, copies);
        (static_cast<T*>(to)->*set)(std::move(value));
    }
};

template <class T>
template <class Owner, class Got, class Taken>
void TypeBuilder<T>::AddProperty(const char* name, Got (Owner::*get)() const, void (Owner::*set)(Taken)) {
    using Get = Got (T::*)() const;
    using Set = void (T::*)(Taken);
    info.fields.push_back(std::make_unique<PropertyField<T, std::decay_t<Got>, Get, Set>>(name, Get(get), Set(set)));
}

template <class T>
constexpr bool IsList = false;
template <class T>
constexpr bool IsList<std::vector<T>> = true;
const Json& ArgumentAt(const Json& given, size_t index);  // null for a missing one

template <class T>
template <class Result, class... Arguments, class Function>
void TypeBuilder<T>::AddCall(const char* name, Function function) {
    info.operations.push_back({name, sizeof...(Arguments), [function](void* owner, const Json& given, Reading& reading) {
        [[maybe_unused]] std::tuple<std::decay_t<Arguments>...> arguments;
        [&]<size_t... I>(std::index_sequence<I...>) {
            [[maybe_unused]] auto read = [&]<class A>(A& argument, size_t index) {
                bool whole = sizeof...(Arguments) == 1 && (IsList<A> || std::is_same_v<A, Json>);
                const Json& json = whole ? given : ArgumentAt(given, index);
                if (!json.IsNull()) Codec<A>::Read(json, argument, reading);
            };
            (read(std::get<I>(arguments), I), ...);
        }(std::index_sequence_for<Arguments...>());
        auto call = [&](auto&... values) -> Result { return (static_cast<T*>(owner)->*function)(values...); };
        if constexpr (requires { Codec<std::decay_t<Result>>::Write(std::apply(call, arguments)); }) {
            return Codec<std::decay_t<Result>>::Write(std::apply(call, arguments));
        } else {
            std::apply(call, arguments);
            return Json();
        }
    }});
}

template <class T>
struct PlainCopy {
    static void Copy(const T& from, T& to, const Copies&) { to = from; }
};

template <>
struct Codec<bool> : PlainCopy<bool> {
    static void Read(const Json& json, bool& value, Reading& reading);
    static Json Write(bool value) { return value; }
};
template <class T>
    requires std::is_arithmetic_v<T>
struct Codec<T> : PlainCopy<T> {
    static void Read(const Json& json, T& value, Reading& reading) {
        if (!json.IsNumber()) return reading.Complain("expected a number, found " + json.Write());
        if constexpr (std::is_integral_v<T>) {
            int64_t number = json.AsInteger();
            if (!std::in_range<T>(number)) return reading.Complain("the number is out of range: " + json.Write());
            value = T(number);
        } else {
            value = T(json.AsNumber());
        }
    }
    static Json Write(T value) { return value; }
};
template <>
struct Codec<std::string> : PlainCopy<std::string> {
    static void Read(const Json& json, std::string& value, Reading& reading);
    static Json Write(const std::string& value) { return value; }
};
template <>
struct Codec<DateTime> : PlainCopy<DateTime> {  // "2031-12-24T18:05:09.250Z"
    static void Read(const Json& json, DateTime& value, Reading& reading);
    static Json Write(DateTime value);
};
template <>
struct Codec<Json> : PlainCopy<Json> {
    static void Read(const Json& json, Json& value, Reading&) { value = json; }
    static Json Write(const Json& value) { return value; }
};

int ReadEnum(const EnumInfo& info, const Json& json, int otherwise, Reading& reading);  // a name or a number
template <DescribedEnum T>
struct Codec<T> : PlainCopy<T> {
    static void Read(const Json& json, T& value, Reading& reading) {
        value = T(ReadEnum(EnumOf<T>(), json, int(value), reading));
    }
    static Json Write(T value) { return int(value); }
};

void ReadNumbers(const Json& json, float* values, int count, Reading& reading);
Json WriteNumbers(const float* values, int count);
template <class T, int COUNT>
struct NumbersCodec : PlainCopy<T> {  // [1, 2, 3]
    static void Read(const Json& json, T& value, Reading& reading) {
        ReadNumbers(json, reinterpret_cast<float*>(&value), COUNT, reading);
    }
    static Json Write(const T& value) { return WriteNumbers(reinterpret_cast<const float*>(&value), COUNT); }
};
template <> struct Codec<Vector2> : NumbersCodec<Vector2, 2> {};
template <> struct Codec<Vector3> : NumbersCodec<Vector3, 3> {};
template <> struct Codec<Vector4> : NumbersCodec<Vector4, 4> {};
template <> struct Codec<Rect> : NumbersCodec<Rect, 4> {};
template <>
struct Codec<Quaternion> : PlainCopy<Quaternion> {  // Euler angles
    static void Read(const Json& json, Quaternion& value, Reading& reading);
    static Json Write(const Quaternion& value);
};
template <>
struct Codec<Color> : PlainCopy<Color> {  // "#rrggbb", "#rrggbbaa" or [r, g, b, a]
    static void Read(const Json& json, Color& value, Reading& reading);
    static Json Write(const Color& value);
};

template <class T>
struct Codec<std::vector<T>> {
    static void Read(const Json& json, std::vector<T>& list, Reading& reading) {
        if (json.IsNull()) return list.clear();
        if (!json.IsArray()) return reading.Complain("expected a list, found " + json.Write());
        list.clear();
        list.reserve(json.Size());
        for (auto& item : json.AsItems()) {
            Reading::Step step(reading, {}, int(list.size()));
            T value{};
            Codec<T>::Read(item, value, reading);
            list.push_back(std::move(value));
        }
    }
    static Json Write(const std::vector<T>& list) {
        Json json = Json::Array();
        for (const T& value : list) json.Add(Codec<T>::Write(value));
        return json;
    }
    static void Copy(const std::vector<T>& from, std::vector<T>& to, const Copies& copies) {
        to.clear();
        for (const T& item : from) {
            T value{};
            Codec<T>::Copy(item, value, copies);
            to.push_back(std::move(value));
        }
    }
};

// Objects with texts or enumeration members as keys.
template <class K, class T>
struct Codec<std::map<K, T>> {
    static void Read(const Json& json, std::map<K, T>& map, Reading& reading) {
        if (!json.IsObject()) return reading.Complain("expected an object, found " + json.Write());
        map.clear();
        for (auto& member : json.AsMembers()) {
            K key{};
            Codec<K>::Read(member.key, key, reading);
            Codec<T>::Read(member.value, map[key], reading);
        }
    }
    static Json Write(const std::map<K, T>& map) {
        Json json = Json::Object();
        for (auto& [key, value] : map) json.Append(ToText(key), Codec<T>::Write(value));
        return json;
    }
    static void Copy(const std::map<K, T>& from, std::map<K, T>& to, const Copies& copies) {
        to.clear();
        for (auto& [key, value] : from) Codec<T>::Copy(value, to[key], copies);
    }
};

template <class T>
struct Codec<std::optional<T>> : PlainCopy<std::optional<T>> {
    static void Read(const Json& json, std::optional<T>& value, Reading& reading) {
        if (json.IsNull()) return value.reset();
        if (!value) value.emplace();
        Codec<T>::Read(json, *value, reading);
    }
    static Json Write(const std::optional<T>& value) { return value ? Codec<T>::Write(*value) : Json(); }
};

// A described record.
template <class T>
    requires(std::is_class_v<T> && !std::is_base_of_v<Object, T>)
struct Codec<T> {
    static void Read(const Json& json, T& value, Reading& reading) { TypeInfo::Of<T>().Read(&value, json, reading); }
    static Json Write(const T& value) { return TypeInfo::Of<T>().Write(&value); }
    static void Copy(const T& from, T& to, const Copies& copies) { TypeInfo::Of<T>().Copy(&from, &to, copies); }
};

// A shared record, or a resource named by its path.
template <class T>
struct Codec<std::shared_ptr<T>> : PlainCopy<std::shared_ptr<T>> {
    using Plain = std::remove_const_t<T>;
    static void Read(const Json& json, std::shared_ptr<T>& value, Reading& reading) {
        if (json.IsNull()) return value.reset();
        if constexpr (std::is_base_of_v<Resource, T>) {
            value = Resources::Load<Plain>(json.AsText());
            if (!value && !json.AsText().empty()) reading.Complain("there is no resource " + json.Write());
        } else {
            auto made = std::make_shared<Plain>();
            Codec<Plain>::Read(json, *made, reading);
            value = made;
        }
    }
    static Json Write(const std::shared_ptr<T>& value) {
        if (!value) return {};
        if constexpr (std::is_base_of_v<Resource, T>) return value->path;
        else return Codec<Plain>::Write(*value);
    }
};

template <class T>
struct Codec<Ref<T>> {
    static void Read(const Json& json, Ref<T>& value, Reading& reading) {
        if (json.IsNull()) {
            value = nullptr;
            return;
        }
        Object* found = FindFitting(reading.Resolve(json), [](Object& one) { return dynamic_cast<T*>(&one) != nullptr; });
        if (!found) return reading.Complain("no " + ReadableTypeName(typeid(T).name()) + " is called " + json.Write());
        value = Ref<T>(dynamic_cast<T*>(found), found);
    }
    static Json Write(const Ref<T>&) { return {}; }
    static void Copy(const Ref<T>& from, Ref<T>& to, const Copies& copies) {
        Object* copy = copies.Find(from.Id());
        to = copy ? Ref<T>(dynamic_cast<T*>(copy), copy) : from;
    }
};

// Only the value: the listeners stay.
template <class V, class T>
struct LiveValueCodec {
    static void Read(const Json& json, V& live, Reading& reading) {
        T value = live.Get();
        Codec<T>::Read(json, value, reading);
        live.Set(value);
    }
    static Json Write(const V& live) { return Codec<T>::Write(live.Get()); }
    static void Copy(const V& from, V& to, const Copies&) { to.Set(from.Get()); }
};
template <class T> struct Codec<Property<T>> : LiveValueCodec<Property<T>, T> {};
template <class T> struct Codec<Value<T>> : LiveValueCodec<Value<T>, T> {};

bool ReadRecordText(std::string_view text, const std::function<void(const Json&, Reading&)>& read);

template <class T>
bool ReadRecord(std::string_view text, T& record) {
    return ReadRecordText(text, [&](const Json& json, Reading& reading) { Codec<T>::Read(json, record, reading); });
}
