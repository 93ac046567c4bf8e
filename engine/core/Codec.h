#pragma once

#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <utility>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Enumeration.h"
#include "engine/core/Maths.h"
#include "engine/core/Object.h"
#include "engine/core/Stream.h"
#include "engine/core/Text.h"
#include "engine/data/Json.h"
#include "engine/data/Resource.h"

// The values that fields, arguments and machine variables can hold. Reflection.h adds the described records.

class SceneObject;

// Goes along while a value is read: finds what references mean and hears of what cannot be understood.
class Reading {
public:
    virtual ~Reading() = default;
    virtual void Complain(const std::string& problem);  // logs it, with the place
    // The object or component that a reference names, or none.
    virtual Object* Resolve(const Json& reference) { return nullptr; }

    // Calls the check once the whole file has been read.
    virtual void Afterwards(std::function<void()> check) { check(); }

    bool ignoresUnknownMembers = false;  // for records, which another version of the game may have written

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

// A Codec for code that does not know the type. There is one for each type, however many classes use it.
struct ValueType {
    enum class Shape { Plain, Numbers, Reference, List };
    struct Items {
        const void* first;
        size_t count;
    };

    Shape shape = Shape::Plain;
    size_t size = 0;
    void* (*create)() = nullptr;  // none for a type that cannot stand alone
    void (*destroy)(void* value) = nullptr;
    void (*read)(const ValueType&, const Json&, void* value, Reading&) = nullptr;
    Json (*write)(const ValueType&, const void* value) = nullptr;
    void (*copy)(const ValueType&, const void* from, void* to, const Copies&) = nullptr;

    const EnumInfo& (*enumeration)() = nullptr;

    // Of a reference. "point" gives false for an object of another class, and takes none.
    const std::type_info* targetClass = nullptr;
    Object* (*target)(const void* reference) = nullptr;
    bool (*point)(void* reference, Object* target) = nullptr;

    // Of a list. "refill" makes it hold so many fresh items, and gives the first.
    const ValueType* item = nullptr;
    Items (*items)(const void* list) = nullptr;
    void* (*refill)(void* list, size_t count) = nullptr;

    void Read(const Json& json, void* value, Reading& reading) const { read(*this, json, value, reading); }
    Json Write(const void* value) const { return write(*this, value); }
    void Copy(const void* from, void* to, const Copies& copies) const { copy(*this, from, to, copies); }
};

template <class T>
struct TypeOf {
    static const ValueType VALUE;
};

template <class T>
concept HasCodec = requires(const T& value) {
    Codec<T>::Write(value);
};

// Somebody else's value of any type; without a type it is nothing.
struct ValueView {
    const ValueType* type = nullptr;
    const void* data = nullptr;

    template <class T>
    static ValueView Of(const T& value) {
        return {&TypeOf<T>::VALUE, &value};
    }

    bool IsReference() const { return type && type->shape == ValueType::Shape::Reference; }
    Object* Target() const;  // of a reference
    size_t Size() const;     // of a list
    ValueView operator[](size_t index) const;
    Json Write() const;

    // Gives the value to one of another type, as far as that makes sense, and complains otherwise: an object
    // stands for its components and they for it, a member of an enumeration for its name, a path for a
    // resource.
    void ConvertTo(const ValueType& wanted, void* to, Reading& reading) const;
};

// A value of any type.
class Any {
public:
    Any() = default;
    explicit Any(const ValueType& type);  // with its default
    explicit Any(ValueView value, const Copies& copies = {});
    Any(const Any& other) : Any(other.View()) {}
    Any(Any&& other) noexcept;
    Any& operator=(Any other) noexcept;
    ~Any();

    template <class T>
    static Any Of(const T& value) {
        return Any(ValueView::Of(value));
    }

    const ValueType* Type() const { return type; }
    void* Data() { return data; }
    ValueView View() const { return {type, data}; }

private:
    const ValueType* type = nullptr;
    void* data = nullptr;
};

// The rest is the codecs themselves.

template <class T>
struct PlainCopy {
    static void Copy(const T& from, T& to, const Copies&) { to = from; }
};

template <>
struct Codec<bool> : PlainCopy<bool> {
    static void Read(const Json& json, bool& value, Reading& reading);
    static Json Write(bool value) { return value; }
};
bool ExpectNumber(const Json& json, Reading& reading);
bool ExpectInteger(const Json& json, int64_t least, uint64_t most, Reading& reading);

template <class T>
requires std::is_arithmetic_v<T>
struct Codec<T> : PlainCopy<T> {
    static void Read(const Json& json, T& value, Reading& reading) {
        using Limits = std::numeric_limits<T>;
        if constexpr (std::is_integral_v<T>) {
            if (ExpectInteger(json, Limits::min(), Limits::max(), reading)) value = T(json.AsInteger());
        } else {
            if (ExpectNumber(json, reading)) value = T(json.AsNumber());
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
    static constexpr auto SHAPE = ValueType::Shape::Numbers;
    static void Read(const Json& json, T& value, Reading& reading) {
        ReadNumbers(json, reinterpret_cast<float*>(&value), COUNT, reading);
    }
    static Json Write(const T& value) { return WriteNumbers(reinterpret_cast<const float*>(&value), COUNT); }
};
template <>
struct Codec<Vector2> : NumbersCodec<Vector2, 2> {};
template <>
struct Codec<Vector3> : NumbersCodec<Vector3, 3> {};
template <>
struct Codec<Vector4> : NumbersCodec<Vector4, 4> {};
template <>
struct Codec<Rect> : NumbersCodec<Rect, 4> {};
template <>
struct Codec<Quaternion> : PlainCopy<Quaternion> {  // Euler angles
    static constexpr auto SHAPE = ValueType::Shape::Numbers;
    static void Read(const Json& json, Quaternion& value, Reading& reading);
    static Json Write(const Quaternion& value);
};
template <>
struct Codec<Color> : PlainCopy<Color> {  // "#rrggbb", "#rrggbbaa" or [r, g, b, a]
    static constexpr auto SHAPE = ValueType::Shape::Numbers;
    static void Read(const Json& json, Color& value, Reading& reading);
    static Json Write(const Color& value);
};

// For a type that all its like share the code of: its Codec says how to get at it, in "Describe".
template <class T>
struct SharedCodec {
    static void Read(const Json& json, T& value, Reading& reading) {
        TypeOf<T>::VALUE.Read(json, &value, reading);
    }
    static Json Write(const T& value) { return TypeOf<T>::VALUE.Write(&value); }
    static void Copy(const T& from, T& to, const Copies& copies) {
        TypeOf<T>::VALUE.Copy(&from, &to, copies);
    }
};

void ReadList(const ValueType& type, const Json& json, void* list, Reading& reading);
Json WriteList(const ValueType& type, const void* list);
void CopyList(const ValueType& type, const void* from, void* to, const Copies& copies);

template <class T>
struct Codec<std::vector<T>> : SharedCodec<std::vector<T>> {
    static constexpr void Describe(ValueType& type) {
        type.shape = ValueType::Shape::List;
        type.read = ReadList;
        type.write = WriteList;
        type.copy = CopyList;
        type.item = &TypeOf<T>::VALUE;
        type.items = ItemsOf;
        type.refill = Refill;
    }
    static ValueType::Items ItemsOf(const void* list) {
        auto& items = *static_cast<const std::vector<T>*>(list);
        return {items.data(), items.size()};
    }
    static void* Refill(void* list, size_t count) {
        auto& items = *static_cast<std::vector<T>*>(list);
        std::vector<T>(count).swap(items);
        return items.data();
    }
};

template <>
struct Codec<std::vector<bool>> : PlainCopy<std::vector<bool>> {  // whose items have no address
    static void Read(const Json& json, std::vector<bool>& list, Reading& reading);
    static Json Write(const std::vector<bool>& list);
};

void ReadReference(const ValueType& type, const Json& json, void* reference, Reading& reading);
Json WriteReference(const ValueType& type, const void* reference);  // null: no record keeps one
void CopyReference(const ValueType& type, const void* from, void* to, const Copies& copies);

template <class T>
struct Codec<Ref<T>> : SharedCodec<Ref<T>> {
    static constexpr void Describe(ValueType& type) {
        type.shape = ValueType::Shape::Reference;
        type.read = ReadReference;
        type.write = WriteReference;
        type.copy = CopyReference;
        type.targetClass = &typeid(T);
        type.target = Target;
        type.point = Point;
    }
    static Object* Target(const void* reference) {
        return dynamic_cast<Object*>(static_cast<const Ref<T>*>(reference)->Get());
    }
    static bool Point(void* reference, Object* target) {
        T* fitting = dynamic_cast<T*>(target);
        if (target && !fitting) return false;
        *static_cast<Ref<T>*>(reference) = target ? Ref<T>(fitting, target) : Ref<T>();
        return true;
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

void ComplainOfResource(const Json& path, Reading& reading);  // unless the path is empty

// A shared record, or a resource named by its path.
template <class T>
struct Codec<std::shared_ptr<T>> : PlainCopy<std::shared_ptr<T>> {
    using Plain = std::remove_const_t<T>;
    static void Read(const Json& json, std::shared_ptr<T>& value, Reading& reading) {
        if (json.IsNull()) return value.reset();
        if constexpr (std::is_base_of_v<Resource, T>) {
            value = Resources::Load<Plain>(json.AsText());
            if (!value) ComplainOfResource(json, reading);
        } else {
            auto made = std::make_shared<Plain>();
            Codec<Plain>::Read(json, *made, reading);
            value = made;
        }
    }
    static Json Write(const std::shared_ptr<T>& value) {
        if (!value) return {};
        if constexpr (std::is_base_of_v<Resource, T>)
            return value->path;
        else
            return Codec<Plain>::Write(*value);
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
template <class T>
struct Codec<Property<T>> : LiveValueCodec<Property<T>, T> {};
template <class T>
struct Codec<Value<T>> : LiveValueCodec<Value<T>, T> {};

template <class T>
struct ErasedCodec {
    static void* Create() { return new T(); }
    static void Destroy(void* value) { delete static_cast<T*>(value); }
    static void Read(const ValueType&, const Json& json, void* value, Reading& reading) {
        Codec<T>::Read(json, *static_cast<T*>(value), reading);
    }
    static Json Write(const ValueType&, const void* value) {
        return Codec<T>::Write(*static_cast<const T*>(value));
    }
    static void Copy(const ValueType&, const void* from, void* to, const Copies& copies) {
        Codec<T>::Copy(*static_cast<const T*>(from), *static_cast<T*>(to), copies);
    }

    static constexpr ValueType Described() {
        ValueType type{.size = sizeof(T)};
        if constexpr (requires { T(); }) {
            type.create = Create;
            type.destroy = Destroy;
        }
        if constexpr (requires { Codec<T>::Describe(type); }) {
            Codec<T>::Describe(type);
        } else {
            type.read = Read;
            type.write = Write;
            type.copy = Copy;
        }
        if constexpr (requires { Codec<T>::SHAPE; }) type.shape = Codec<T>::SHAPE;
        if constexpr (DescribedEnum<T>) type.enumeration = EnumOf<T>;
        return type;
    }
};

template <class T>
constinit const ValueType TypeOf<T>::VALUE = ErasedCodec<T>::Described();

// Compiled once, in Codec.cpp.
extern template struct TypeOf<bool>;
extern template struct TypeOf<int>;
extern template struct TypeOf<int64_t>;
extern template struct TypeOf<float>;
extern template struct TypeOf<double>;
extern template struct TypeOf<std::string>;
extern template struct TypeOf<Json>;
extern template struct TypeOf<DateTime>;
extern template struct TypeOf<Vector2>;
extern template struct TypeOf<Vector3>;
extern template struct TypeOf<Vector4>;
extern template struct TypeOf<Rect>;
extern template struct TypeOf<Quaternion>;
extern template struct TypeOf<Color>;
extern template struct TypeOf<Ref<Object>>;
extern template struct TypeOf<Ref<SceneObject>>;
extern template struct TypeOf<std::vector<int>>;
extern template struct TypeOf<std::vector<float>>;
extern template struct TypeOf<std::vector<std::string>>;
extern template struct TypeOf<std::vector<Vector2>>;
extern template struct TypeOf<std::vector<Vector3>>;
extern template struct TypeOf<std::vector<Color>>;
extern template struct TypeOf<std::vector<Ref<Object>>>;
extern template struct TypeOf<std::vector<Ref<SceneObject>>>;
extern template struct TypeOf<std::map<std::string, std::string>>;
extern template struct TypeOf<Property<bool>>;
extern template struct TypeOf<Property<int>>;
extern template struct TypeOf<Property<float>>;
