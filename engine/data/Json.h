#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

struct JsonMember;

// One value of a JSON text. Objects keep the order of their members; 12 and 12.0 stay different things.
// Reading never fails: a missing member is null, and a value of another kind gives the default asked for.
class Json {
public:
    using Items = std::vector<Json>;
    using Members = std::vector<JsonMember>;

    // Out of line: JsonMember is not complete yet, and every file would compile the variant's copies anew.
    Json();
    Json(std::nullptr_t);
    Json(bool value);
    Json(double value);
    Json(float value);  // stands for the shortest decimal that reads back as the same float
    Json(int64_t value);
    template <class T>
    requires(std::is_integral_v<T> && !std::is_same_v<T, bool>) Json(T value) : Json(int64_t(value)) {}
    Json(std::string value);
    Json(std::string_view value);
    Json(const char* value);
    Json(const Json& other);
    Json(Json&& other) noexcept;
    Json& operator=(const Json& other);
    Json& operator=(Json&& other) noexcept;
    ~Json();

    static Json Array(std::initializer_list<Json> items = {});
    static Json Object();
    static Json Object(std::initializer_list<JsonMember> members);

    // Nothing for an unreadable text; the reason, with its place, goes to error.
    static std::optional<Json> Parse(std::string_view text, std::string* error = nullptr);
    std::string Write(bool indented = false) const;  // broken UTF-8 is replaced, what is not finite is null

    bool IsNull() const { return std::holds_alternative<std::monostate>(value); }
    bool IsBool() const { return std::holds_alternative<bool>(value); }
    bool IsInteger() const { return std::holds_alternative<int64_t>(value); }
    bool IsNumber() const { return IsInteger() || IsDecimal(); }
    bool IsText() const { return std::holds_alternative<std::string>(value); }
    bool IsArray() const { return std::holds_alternative<Items>(value); }
    bool IsObject() const { return std::holds_alternative<Members>(value); }

    bool AsBool(bool otherwise = false) const;
    int64_t AsInteger(int64_t otherwise = 0) const;  // a decimal number is cut off
    double AsNumber(double otherwise = 0) const;
    float AsFloat(float otherwise = 0) const;
    const std::string& AsText() const;  // empty when it is no text
    std::string AsText(std::string_view otherwise) const;

    // Arrays: empty for any other kind.
    const Items& AsItems() const;
    Json& Add(Json item);  // null becomes an array
    const Json& operator[](size_t index) const;
    const Json& operator[](int index) const { return (*this)[size_t(index)]; }
    // Else [0] might be a key.
    const Json& operator[](int index) { return std::as_const(*this)[size_t(index)]; }
    size_t Size() const;  // of an array or an object, else 0

    // Objects. The search is linear: index very large ones yourself.
    const Members& AsMembers() const;
    const Json* Find(std::string_view key) const;
    Json* Find(std::string_view key);
    const Json& operator[](std::string_view key) const;
    const Json& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    Json& operator[](std::string_view key);  // adds the member; null becomes an object
    Json& operator[](const char* key) { return (*this)[std::string_view(key)]; }
    void Append(std::string key, Json item);  // without looking whether it is there
    bool Remove(std::string_view key);

    friend bool operator==(const Json& a, const Json& b);

private:
    friend class JsonReader;
    friend struct JsonWriter;
    bool IsDecimal() const {
        return std::holds_alternative<double>(value) || std::holds_alternative<float>(value);
    }

    std::variant<std::monostate, bool, int64_t, double, float, std::string, Items, Members> value;
};

struct JsonMember {
    std::string key;
    Json value;

    friend bool operator==(const JsonMember&, const JsonMember&) = default;
};
