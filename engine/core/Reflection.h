#pragma once

#include <array>
#include <bit>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Codec.h"
#include "engine/core/Component.h"

// Classes described once, a line a field, for everything that works with names: scene and template files,
// record JSON, buttons and machine actions bound in content. The description stands in the class's .cpp:
//
//   REFLECT(Checkpoint) {
//       BASE(Trigger);
//       FIELD(index);
//       FIELD(flag);
//       PROPERTY(color, GetColor, SetColor);
//       OPERATION(Activate);
//       OVERLOAD(Show, void(bool));
//   }
//
// An operation may be static, take objects (as Ref<T> or T&) and give a result; one that gives a Routine is
// started. A class without a description of its own goes by that of its nearest base.
// Private members need "template <class> friend class TypeBuilder;" in the class.

class TypeInfo;

// A pointer to any function or member function.
class AnyFunction {
public:
    AnyFunction() = default;
    template <class F>
    explicit AnyFunction(F function) {
        static_assert(sizeof function <= sizeof bytes);
        std::memcpy(bytes, &function, sizeof function);
    }
    template <class F>
    F As() const {
        F function;
        std::memcpy(&function, bytes, sizeof function);
        return function;
    }

private:
    char bytes[2 * sizeof(void*)] = {};
};

// One field of a described class: a data member, or a value behind a pair of functions.
struct Field {
    std::string name;
    const ValueType* type = nullptr;
    ptrdiff_t offset = 0;
    AnyFunction getter, setter;
    void (*get)(const Field&, const void* owner, void* value) = nullptr;
    void (*set)(const Field&, void* owner, void* value) = nullptr;

    void Read(void* owner, const Json& json, Reading& reading) const;
    Json Write(const void* owner) const;
    void Copy(const void* from, void* to, const Copies& copies) const;

    ValueView Get(const void* owner, Any& room) const;  // may lie in the room
    void Set(void* owner, ValueView value, Reading& reading) const;
};

// A function that can be called by name.
struct Operation {
    static constexpr size_t MOST_PARAMETERS = 8;

    std::string_view name;
    std::span<const ValueType* const> parameters;
    const ValueType* result = nullptr;  // none when it gives nothing that content could use
    bool isStatic = false, isRoutine = false, isConst = false;
    AnyFunction function;
    // Every argument has exactly its parameter's type. The result may be unwanted, unless it is a Routine.
    void (*invoke)(const AnyFunction&, void* owner, void* const* arguments, void* result) = nullptr;

    // What was given for each parameter: one argument may stand alone, several come as a list.
    std::vector<Json> Split(const Json& arguments) const;
    std::vector<Any> ReadArguments(const Json& arguments, Reading& reading) const;
};

// A field or an operation that was found by name, with the class in which the search began.
struct Member {
    const TypeInfo* type = nullptr;
    const TypeInfo* declaredIn = nullptr;
    const Field* field = nullptr;
    const Operation* operation = nullptr;

    explicit operator bool() const { return field || operation; }
    void* Owner(void* whole) const;  // what the field or the operation wants, from a pointer to the type
    void* OwnerIn(Object* object) const;

    // Arguments of other types are converted, missing ones have their default value. A routine is started,
    // and belongs to the runner.
    Any Call(void* owner, std::vector<Any> arguments, Component* runner,
             RoutineHandle* started = nullptr) const;
};

class TypeInfo {
public:
    std::string name;
    const std::type_info* type = nullptr;
    const TypeInfo* base = nullptr;
    void* (*toBase)(void*) = nullptr;
    const ComponentClass* component = nullptr;  // for components
    void* (*fromObject)(Object*) = nullptr;     // for components and scene objects
    std::vector<Field> fields;                  // its own, in order of declaration
    std::vector<Operation> operations;

    // For classes below one that says "using Family = Itself;", which content picks by name.
    const std::type_info* family = nullptr;
    void* (*createInFamily)() = nullptr;  // a pointer to the Family

    static const TypeInfo* Find(std::string_view name);
    static const TypeInfo* Find(const std::type_info& type);
    static const TypeInfo* Nearest(const std::type_info& objectClass);  // its own, or else a base's
    static const TypeInfo& Require(const std::type_info& type);  // raises an Error for an undescribed class
    template <class T>
    static const TypeInfo& Of() {
        static const TypeInfo& info = Require(typeid(T));
        return info;
    }

    // Base class first; owner is a pointer to this very type.
    void ForEachField(void* owner, const std::function<void(const Field&, void* owner)>& visit) const;
    void Read(void* owner, const Json& json, Reading& reading) const;
    // False when there is no such field.
    bool ReadField(void* owner, std::string_view field, const Json& json, Reading& reading) const;
    Json Write(const void* owner) const;
    void Copy(const void* from, void* to, const Copies& copies) const;

    Member FindMember(std::string_view name) const;  // here or in a base class
    // False when there is no such operation.
    bool Call(void* owner, std::string_view operation, const Json& arguments, Json* result = nullptr) const;

    // For REFLECT.
    void AddField(const char* name, const ValueType& type, ptrdiff_t offset);
    Field& AddProperty(const char* name, const ValueType& type);
    Operation& AddOperation(const char* name, const ValueType* const* parameters, size_t count);
};

// The member of that name: of a component, or of a scene object or else the first of its components that has
// one. The target becomes the one who has it. A scene object also has the members of its transform, and a
// component that is asked directly has "enabled" and SetEnabled.
Member FindMember(Object*& target, std::string_view name);

// Calls an operation that is found so; logs and gives false when there is none.
bool CallOperation(Object& target, std::string_view operation, const Json& arguments = {},
                   Json* result = nullptr);

// "Checkpoint" for the compiler's own name of a type.
std::string ReadableTypeName(const char* compilerName);

// A record as JSON: members in order of declaration, base class first, enumerations as numbers.
// An unreadable text is reported and changes nothing; a missing member keeps its value, an unknown one is
// ignored.
template <class T>
std::string WriteRecord(const T& record, bool indented = false) {
    return Codec<T>::Write(record).Write(indented);
}
bool ReadRecord(std::string_view text, const ValueType& type, void* record);
template <class T>
bool ReadRecord(std::string_view text, T& record) {
    return ReadRecord(text, TypeOf<T>::VALUE, &record);
}
bool ReadRecordText(std::string_view text, const std::function<void(const Json&, Reading&)>& read);

// The rest is what REFLECT is made of.

// A described record.
template <class T>
requires(std::is_class_v<T> && !std::is_base_of_v<Object, T>) struct Codec<T> {
    static void Read(const Json& json, T& value, Reading& reading) {
        TypeInfo::Of<T>().Read(&value, json, reading);
    }
    static Json Write(const T& value) { return TypeInfo::Of<T>().Write(&value); }
    static void Copy(const T& from, T& to, const Copies& copies) {
        TypeInfo::Of<T>().Copy(&from, &to, copies);
    }
};

// How the argument for a parameter is kept until the call.
template <class T>
struct Argument {
    using Stored = T;
    static T& From(void* stored) { return *static_cast<T*>(stored); }
};
template <>
struct Argument<std::string_view> : Argument<std::string> {};
template <std::derived_from<Object> T>
struct Argument<T> {
    using Stored = Ref<T>;
    static T& From(void* stored) { return **static_cast<Ref<T>*>(stored); }
};

// What all operations with the same parameters and result share.
template <class Result, class... Parameters>
struct Signature {
    using Given = std::remove_cvref_t<Result>;
    static constexpr bool IS_ROUTINE = std::is_same_v<Given, Routine>;
    static constexpr bool HAS_VALUE = requires(Given * given) {
        requires HasCodec<Given>;
        *given = Given();
    }
    &&!IS_ROUTINE;
    static constexpr const ValueType* PARAMETERS[] = {
        &TypeOf<typename Argument<std::remove_cvref_t<Parameters>>::Stored>::VALUE..., nullptr};
    static_assert(sizeof...(Parameters) <= Operation::MOST_PARAMETERS);

    template <class T, class F, size_t... I>
    static void Invoke(const AnyFunction& function, void* owner, void* const* arguments, void* result) {
        auto call = [&]() -> Result {
            if constexpr (std::is_member_pointer_v<F>)
                return (static_cast<T*>(owner)->*function.As<F>())(
                    Argument<std::remove_cvref_t<Parameters>>::From(arguments[I])...);
            else
                return function.As<F>()(Argument<std::remove_cvref_t<Parameters>>::From(arguments[I])...);
        };
        if constexpr (HAS_VALUE || IS_ROUTINE) {
            if (result) return void(*static_cast<Given*>(result) = call());
        }
        static_cast<void>(call());
    }

    template <class T, class F, size_t... I>
    static void Add(TypeInfo& info, const char* name, F function, std::index_sequence<I...>) {
        Operation& operation = info.AddOperation(name, PARAMETERS, sizeof...(Parameters));
        if constexpr (HAS_VALUE) operation.result = &TypeOf<Given>::VALUE;
        operation.isStatic = !std::is_member_pointer_v<F>;
        operation.isRoutine = IS_ROUTINE;
        operation.function = AnyFunction(function);
        operation.invoke = Invoke<T, F, I...>;
    }
};

void RegisterType(const char* name, const std::type_info& type, void (*describe)(TypeInfo&));

template <class T>
class TypeBuilder {
public:
    static bool Register(const char* name) {
        RegisterType(name, typeid(T), Build);
        return true;
    }

private:
    using Self = T;

    explicit TypeBuilder(TypeInfo& info) : info(info) {}
    void Describe();  // written by REFLECT

    static void Build(TypeInfo& info) {
        if constexpr (std::is_base_of_v<Component, T>) info.component = &ComponentClass::Of<T>();
        if constexpr (std::is_base_of_v<Object, T>)
            info.fromObject = [](Object* object) -> void* { return static_cast<T*>(object); };
        if constexpr (requires { static_cast<typename T::Family*>(new T()); }) {
            info.family = &typeid(typename T::Family);
            info.createInFamily = []() -> void* { return static_cast<typename T::Family*>(new T()); };
        }
        TypeBuilder(info).Describe();
    }

    template <class Base>
    void AddBase() {
        info.base = &TypeInfo::Require(typeid(Base));
        info.toBase = [](void* owner) -> void* { return static_cast<Base*>(static_cast<T*>(owner)); };
    }

    // A pointer to a data member is its offset.
    template <class Owner, class V>
    void AddField(const char* name, V Owner::*member) {
        info.AddField(name, TypeOf<V>::VALUE, std::bit_cast<ptrdiff_t>(static_cast<V T::*>(member)));
    }

    template <class Getting, class Setting, class Got, class Taken>
    void AddProperty(const char* name, Got (Getting::*get)() const, void (Setting::*set)(Taken)) {
        using V = std::remove_cvref_t<Got>;
        Field& field = info.AddProperty(name, TypeOf<V>::VALUE);
        field.getter = AnyFunction(get);
        field.setter = AnyFunction(set);
        field.get = [](const Field& field, const void* owner, void* value) {
            *static_cast<V*>(value) = (static_cast<const T*>(owner)->*field.getter.As<decltype(get)>())();
        };
        field.set = [](const Field& field, void* owner, void* value) {
            (static_cast<T*>(owner)->*field.setter.As<decltype(set)>())(std::move(*static_cast<V*>(value)));
        };
    }

    template <class Owner, class Result, class... Parameters>
    void AddOperation(const char* name, Result (Owner::*function)(Parameters...)) {
        Signature<Result, Parameters...>::template Add<T>(info, name, function,
                                                          std::index_sequence_for<Parameters...>());
    }
    template <class Owner, class Result, class... Parameters>
    void AddOperation(const char* name, Result (Owner::*function)(Parameters...) const) {
        Signature<Result, Parameters...>::template Add<T>(info, name, function,
                                                          std::index_sequence_for<Parameters...>());
        info.operations.back().isConst = true;
    }
    template <class Result, class... Parameters>
    void AddOperation(const char* name, Result (*function)(Parameters...)) {
        Signature<Result, Parameters...>::template Add<void>(info, name, function,
                                                             std::index_sequence_for<Parameters...>());
    }

    TypeInfo& info;
};

#define REFLECT_JOIN2(a, b) a##b
#define REFLECT_JOIN(a, b) REFLECT_JOIN2(a, b)
#define REFLECT(Type)                                                          \
    template <>                                                                \
    void TypeBuilder<Type>::Describe();                                        \
    [[maybe_unused]] static const bool REFLECT_JOIN(registered, __COUNTER__) = \
        TypeBuilder<Type>::Register(#Type);                                    \
    template <>                                                                \
    void TypeBuilder<Type>::Describe()
#define BASE(Type) this->template AddBase<Type>()
#define FIELD(member) this->AddField(#member, &Self::member)
#define FIELD_AS(name, member) this->AddField(name, &Self::member)
#define PROPERTY(name, get, set) this->AddProperty(#name, &Self::get, &Self::set)
#define OPERATION(function) this->AddOperation(#function, &Self::function)
#define OVERLOAD(function, ...) \
    this->AddOperation(#function, static_cast<std::type_identity_t<__VA_ARGS__> Self::*>(&Self::function))
