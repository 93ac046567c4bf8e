/*
 * Reads values of C++ types from Json, writes them back, copies them and converts one type to
 * another. Code that does not know a type goes through its ValueType, whose function pointers lead
 * to the typed Codec or, for lists and references, to shared functions here that work on untyped
 * memory. A Reading goes along through nested reads and keeps the steps that locate a complaint;
 * Copies goes along through nested copies so that references can be redirected. ValueView and Any
 * rest on the same table: one borrows its value, the other owns it.
 */
#include "engine/core/Codec.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"

// These pair with the extern declarations in the header, which keep other files from instantiating
// the same members. A type declared there but dropped here would no longer link where it is used.
template struct TypeOf<bool>;
template struct TypeOf<int>;
template struct TypeOf<int64_t>;
template struct TypeOf<float>;
template struct TypeOf<double>;
template struct TypeOf<std::string>;
template struct TypeOf<Json>;
template struct TypeOf<DateTime>;
template struct TypeOf<Vector2>;
template struct TypeOf<Vector3>;
template struct TypeOf<Vector4>;
template struct TypeOf<Rect>;
template struct TypeOf<Quaternion>;
template struct TypeOf<Color>;
template struct TypeOf<Ref<Object>>;
template struct TypeOf<Ref<SceneObject>>;
template struct TypeOf<std::vector<int>>;
template struct TypeOf<std::vector<float>>;
template struct TypeOf<std::vector<std::string>>;
template struct TypeOf<std::vector<Vector2>>;
template struct TypeOf<std::vector<Vector3>>;
template struct TypeOf<std::vector<Color>>;
template struct TypeOf<std::vector<Ref<Object>>>;
template struct TypeOf<std::vector<Ref<SceneObject>>>;
template struct TypeOf<std::map<std::string, std::string>>;
template struct TypeOf<Property<bool>>;
template struct TypeOf<Property<int>>;
template struct TypeOf<Property<float>>;

// Sorting waits for the first lookup after an id arrives out of order: adding 5 and 9 keeps the
// list sorted, adding 7 clears the flag, and the next lookup sorts before its binary search.
// lower_bound gives the first entry not below the id, so equality must still be checked.
Object* Copies::Find(uint64_t original) const {
    if (!sorted) std::ranges::sort(list);
    sorted = true;
    auto found = std::ranges::lower_bound(list, original, {}, &std::pair<uint64_t, Object*>::first);
    return found != list.end() && found->first == original ? found->second : nullptr;
}

void Reading::Complain(const std::string& problem) {
    std::string place = Place();
    LOG_ERROR("{0}{1}", place.empty() ? "" : place + ": ", problem);
}

std::string Reading::Place() const {
    std::string place;
    // An index of 0 or more marks a list item, whose name is ignored; -1 marks a named member. The
    // steps onClick, 0, target give "onClick[0].target".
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
    if (date)
        value = *date;
    else
        reading.Complain("expected a date, found " + json.Write());
}

Json Codec<DateTime>::Write(DateTime value) { return value.Write(DATE_PATTERN); }

// Tries an integer, then a member's name, then a number written as text, as an object's key would
// hold it. Callers pass the present value as "otherwise", so a failed read changes nothing.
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

// ReadNumbers does not report failure, so the angles start from the present rotation: a refused
// list then rebuilds that rotation instead of a made-up one.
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

bool ExpectNumber(const Json& json, Reading& reading) {
    if (!json.IsNumber()) reading.Complain("expected a number, found " + json.Write());
    return json.IsNumber();
}

bool ExpectInteger(const Json& json, int64_t least, uint64_t most, Reading& reading) {
    if (!ExpectNumber(json, reading)) return false;
    // The upper limit is unsigned so that it can hold the maximum of uint64_t. A plain <= would
    // turn -1 into a huge unsigned number and refuse it for an int; cmp_less_equal compares the
    // true values.
    bool fits = json.AsInteger() >= least && std::cmp_less_equal(json.AsInteger(), most);
    if (!fits) reading.Complain("the number is out of range: " + json.Write());
    return fits;
}

void ComplainOfResource(const Json& path, Reading& reading) {
    if (!path.AsText().empty()) reading.Complain("there is no resource " + path.Write());
}

// Steps by the item's size in bytes, since the type is unknown here: with items of 4 bytes, index
// 3 lies 12 bytes after the first.
static void* ItemAt(const ValueType& list, void* first, size_t index) {
    return static_cast<char*>(first) + index * list.item->size;
}

void ReadList(const ValueType& type, const Json& json, void* list, Reading& reading) {
    if (!json.IsArray() && !json.IsNull()) return reading.Complain("expected a list, found " + json.Write());
    auto& items = json.AsItems();
    // The old items are gone from here on, so an item that cannot be read keeps the default of a
    // fresh one. A list refused above stays as it was.
    void* first = type.refill(list, items.size());
    for (size_t i = 0; i < items.size(); i++) {
        Reading::Step step(reading, {}, int(i));
        type.item->Read(items[i], ItemAt(type, first, i), reading);
    }
}

Json WriteList(const ValueType& type, const void* list) {
    ValueView items{&type, list};
    Json json = Json::Array();
    for (size_t i = 0, count = items.Size(); i < count; i++) json.Add(items[i].Write());
    return json;
}

// The two lists must be different objects, because refill discards the items of "to" before
// anything is copied. Copies is handed on so that references inside the list are redirected too.
void CopyList(const ValueType& type, const void* from, void* to, const Copies& copies) {
    ValueView items{&type, from};
    size_t count = items.Size();
    void* first = type.refill(to, count);
    for (size_t i = 0; i < count; i++) type.item->Copy(items[i].data, ItemAt(type, first, i), copies);
}

void Codec<std::vector<bool>>::Read(const Json& json, std::vector<bool>& list, Reading& reading) {
    if (!json.IsArray() && !json.IsNull()) return reading.Complain("expected a list, found " + json.Write());
    list.clear();
    for (auto& item : json.AsItems()) {
        Reading::Step step(reading, {}, int(list.size()));
        // The items are packed bits that no pointer can reach, so each is read into a local. One
        // that cannot be read becomes false and still takes its place, which keeps later indices
        // right.
        bool value = false;
        Codec<bool>::Read(item, value, reading);
        list.push_back(value);
    }
}

Json Codec<std::vector<bool>>::Write(const std::vector<bool>& list) {
    Json json = Json::Array();
    for (bool value : list) json.Add(value);
    return json;
}

// At the object itself, or else at the first of its components that fits.
static bool PointAtFitting(const ValueType& type, void* reference, Object& object) {
    // A refused point leaves the reference untouched, so the components can be tried in order
    // until one is accepted.
    if (type.point(reference, &object)) return true;
    auto* whole = dynamic_cast<SceneObject*>(&object);
    return whole && std::ranges::any_of(whole->Components(), [&](auto& component) {
               return type.point(reference, component.get());
           });
}

void ReadReference(const ValueType& type, const Json& json, void* reference, Reading& reading) {
    if (json.IsNull()) return void(type.point(reference, nullptr));
    Object* found = reading.Resolve(json);
    if (found && PointAtFitting(type, reference, *found)) return;
    reading.Complain("no " + ReadableTypeName(type.targetClass->name()) + " is called " + json.Write());
}

Json WriteReference(const ValueType&, const void*) { return {}; }

// A reference to something copied along moves to its copy; one to anything else keeps the
// original. If A and B are copied and A refers to B and C, the new A refers to the new B and the
// old C.
void CopyReference(const ValueType& type, const void* from, void* to, const Copies& copies) {
    Object* original = type.target(from);
    Object* copy = original ? copies.Find(original->Id()) : nullptr;
    type.point(to, copy ? copy : original);
}

Object* ValueView::Target() const { return IsReference() ? type->target(data) : nullptr; }
size_t ValueView::Size() const { return type && type->items ? type->items(data).count : 0; }
Json ValueView::Write() const { return type ? type->Write(data) : Json(); }

// Needs a list and an index below Size(); unlike the functions above, it does not check for a
// missing type.
ValueView ValueView::operator[](size_t index) const {
    return {type->item, static_cast<const char*>(type->items(data).first) + index * type->item->size};
}

static void ConvertReference(Object* target, const ValueType& wanted, void* to, Reading& reading) {
    if (wanted.shape != ValueType::Shape::Reference)
        return reading.Complain("expected a value, found an object");
    if (!target) return void(wanted.point(to, nullptr));
    if (wanted.point(to, target)) return;
    auto* component = dynamic_cast<Component*>(target);
    // From a component the search widens to its whole object, so a reference to one component can
    // become a reference to a sibling. A target that is no Component must be a SceneObject for
    // this cast to hold.
    auto& whole = component ? component->object : static_cast<SceneObject&>(*target);
    if (PointAtFitting(wanted, to, whole)) return;
    // Unlike ReadReference, a failed conversion clears the reference rather than keeping the old
    // target.
    wanted.point(to, nullptr);
    reading.Complain("'" + whole.name + "' has no " + ReadableTypeName(wanted.targetClass->name()));
}

void ValueView::ConvertTo(const ValueType& wanted, void* to, Reading& reading) const {
    if (!type || data == to) return;
    // Each type has a single ValueType, so comparing addresses is enough. The empty Copies makes
    // references keep their targets.
    if (type == &wanted) return wanted.Copy(data, to, {});
    if (IsReference()) return ConvertReference(Target(), wanted, to, reading);
    // Lists convert item by item, because references written to Json would come out as null.
    if (type->item && wanted.item) {
        void* first = wanted.refill(to, Size());
        for (size_t i = 0; i < Size(); i++)
            (*this)[i].ConvertTo(*wanted.item, ItemAt(wanted, first, i), reading);
        return;
    }
    Json json = Write();
    // Enumerations are written as numbers, which a text would refuse, so the member's name is put
    // in place of the number first.
    if (type->enumeration && &wanted == &TypeOf<std::string>::VALUE)
        json = type->enumeration().NameOf(int(json.AsInteger()));
    wanted.Read(json, to, reading);
}

Any::Any(const ValueType& type) : type(&type) {
    if (!type.create) throw Error("a value of this type cannot stand alone");
    data = type.create();
}

// Copy needs an existing value to write into, so a default one is created first. A view without a
// type gives an empty Any.
Any::Any(ValueView value, const Copies& copies) {
    if (!value.type) return;
    *this = Any(*value.type);
    type->Copy(value.data, data, copies);
}

Any::Any(Any&& other) noexcept
    : type(std::exchange(other.type, nullptr)), data(std::exchange(other.data, nullptr)) {}

// The parameter is already a copy or a moved value, so swapping suffices: the old value is
// destroyed with "other", and assigning an Any to itself works too.
Any& Any::operator=(Any other) noexcept {
    std::swap(type, other.type);
    std::swap(data, other.data);
    return *this;
}

Any::~Any() {
    // Data is only ever made by create, which is described together with destroy, so a value that
    // exists can be destroyed. Moved-from and empty ones hold null.
    if (data) type->destroy(data);
}
