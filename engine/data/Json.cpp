#include "engine/data/Json.h"

#include <charconv>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/core/Text.h"

static const Json NOTHING;

// A text nested deeper than this is refused: nobody writes one, and taking it apart would overflow the stack.
static constexpr size_t DEEPEST = 512;

static double ShortestDecimal(float number) {
    if (!std::isfinite(number)) return number;
    char buffer[64];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, number).ptr;
    double shortest = 0;
    std::from_chars(buffer, end, shortest);
    return shortest;
}

Json Json::Array(std::initializer_list<Json> items) {
    Json json;
    json.value = Items(items);
    return json;
}

Json Json::Object(std::initializer_list<JsonMember> members) {
    Json json;
    json.value = Members(members);
    return json;
}

bool Json::AsBool(bool otherwise) const {
    auto* held = std::get_if<bool>(&value);
    return held ? *held : otherwise;
}

int64_t Json::AsInteger(int64_t otherwise) const {
    if (auto* held = std::get_if<int64_t>(&value)) return *held;
    return IsDecimal() && std::abs(AsNumber()) < 9.2e18 ? int64_t(AsNumber()) : otherwise;
}

double Json::AsNumber(double otherwise) const {
    if (auto* held = std::get_if<double>(&value)) return *held;
    if (auto* held = std::get_if<float>(&value)) return ShortestDecimal(*held);
    auto* number = std::get_if<int64_t>(&value);
    return number ? double(*number) : otherwise;
}

float Json::AsFloat(float otherwise) const {
    auto* held = std::get_if<float>(&value);
    return held ? *held : float(AsNumber(otherwise));
}

const std::string& Json::AsText() const {
    static const std::string EMPTY;
    auto* held = std::get_if<std::string>(&value);
    return held ? *held : EMPTY;
}

std::string Json::AsText(std::string_view otherwise) const {
    return IsText() ? AsText() : std::string(otherwise);
}

const Json::Items& Json::AsItems() const {
    static const Items EMPTY;
    auto* held = std::get_if<Items>(&value);
    return held ? *held : EMPTY;
}

Json& Json::Add(Json item) {
    if (!IsArray()) value = Items();
    return std::get<Items>(value).emplace_back(std::move(item));
}

const Json& Json::operator[](size_t index) const {
    auto& items = AsItems();
    return index < items.size() ? items[index] : NOTHING;
}

size_t Json::Size() const { return IsObject() ? AsMembers().size() : AsItems().size(); }

const Json::Members& Json::AsMembers() const {
    static const Members EMPTY;
    auto* held = std::get_if<Members>(&value);
    return held ? *held : EMPTY;
}

const Json* Json::Find(std::string_view key) const {
    for (auto& member : AsMembers())
        if (member.key == key) return &member.value;
    return nullptr;
}

Json* Json::Find(std::string_view key) { return const_cast<Json*>(std::as_const(*this).Find(key)); }

const Json& Json::operator[](std::string_view key) const {
    auto* found = Find(key);
    return found ? *found : NOTHING;
}

Json& Json::operator[](std::string_view key) {
    if (auto* found = Find(key)) return *found;
    Append(std::string(key), {});
    return std::get<Members>(value).back().value;
}

void Json::Append(std::string key, Json item) {
    if (!IsObject()) value = Members();
    auto& members = std::get<Members>(value);
    if (members.empty())
        members.reserve(4);  // most have a few: growing one by one would cost more than they do
    members.push_back({std::move(key), std::move(item)});
}

bool Json::Remove(std::string_view key) {
    auto* members = std::get_if<Members>(&value);
    return members && std::erase_if(*members, [&](auto& member) { return member.key == key; });
}

bool operator==(const Json& a, const Json& b) {
    return a.IsDecimal() && b.IsDecimal() ? a.AsNumber() == b.AsNumber() : a.value == b.value;
}

namespace {
// Builds our tree from the events of the library's parser.
struct Builder {
    using number_integer_t = nlohmann::json::number_integer_t;
    using number_unsigned_t = nlohmann::json::number_unsigned_t;
    using number_float_t = nlohmann::json::number_float_t;

    Json root;
    std::vector<Json*> open;  // an open container does not move while a child is being filled
    std::string nextKey, error;

    bool Put(Json value) {
        Place(std::move(value));
        return true;
    }
    Json* Place(Json value) {
        if (open.empty()) return &(root = std::move(value));
        Json& parent = *open.back();
        if (parent.IsArray()) return &parent.Add(std::move(value));
        // The last of two members with one name wins, as everywhere; looking is left out for very large
        // objects.
        if (parent.Size() < 64)
            if (Json* twice = parent.Find(nextKey)) return &(*twice = std::move(value));
        parent.Append(std::move(nextKey), std::move(value));
        return const_cast<Json*>(&parent.AsMembers().back().value);
    }
    bool Open(Json value) {
        if (open.size() >= DEEPEST) {
            error = "nested too deeply";
            return false;
        }
        open.push_back(Place(std::move(value)));
        return true;
    }

    bool null() { return Put({}); }
    bool boolean(bool value) { return Put(value); }
    bool number_integer(number_integer_t value) { return Put(value); }
    bool number_unsigned(number_unsigned_t value) {
        return value > uint64_t(INT64_MAX) ? Put(double(value)) : Put(int64_t(value));
    }
    bool number_float(number_float_t value, const std::string&) { return Put(value); }
    bool string(std::string& value) { return Put(std::move(value)); }
    bool binary(nlohmann::json::binary_t&) { return false; }
    bool start_object(size_t) { return Open(Json::Object()); }
    bool start_array(size_t) { return Open(Json::Array()); }
    bool end_object() { return open.pop_back(), true; }
    bool end_array() { return open.pop_back(), true; }
    bool key(std::string& value) { return nextKey = std::move(value), true; }
    bool parse_error(size_t position, const std::string&, const nlohmann::detail::exception& problem) {
        error = problem.what();
        if (size_t start = error.find("] "); start != error.npos) error.erase(0, start + 2);
        return false;
    }
};

void WriteText(std::string& out, const std::string& text) {
    static constexpr char HEX[] = "0123456789abcdef";
    out += '"';
    size_t plain = 0;
    auto flush = [&](size_t end) { out.append(text, plain, end - plain); };
    for (size_t i = 0; i < text.size(); i++) {
        unsigned char c = text[i];
        if (c >= 0x20 && c != '"' && c != '\\') continue;
        flush(i);
        plain = i + 1;
        switch (c) {
            case '"': out += "\\\""; break;
            case '\\': out += "\\\\"; break;
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            case '\t': out += "\\t"; break;
            case '\b': out += "\\b"; break;
            case '\f': out += "\\f"; break;
            default: out += "\\u00", out += HEX[c >> 4], out += HEX[c & 15];
        }
    }
    flush(text.size());
    out += '"';
}

bool IsValidUtf8(std::string_view text) {
    for (size_t i = 0; i < text.size();) {
        unsigned char c = text[i];
        if (c < 0x80) {
            i++;
            continue;
        }
        size_t length = c >= 0xF0 ? 4 : c >= 0xE0 ? 3 : 2;
        if (c < 0xC2 || c > 0xF4 || i + length > text.size()) return false;
        for (size_t k = 1; k < length; k++)
            if ((text[i + k] & 0xC0) != 0x80) return false;
        i += length;
    }
    return true;
}

template <class T>
void WriteDecimal(std::string& out, T number) {
    if (!std::isfinite(number)) {
        out += "null";
        return;
    }
    char buffer[64];
    std::string_view text(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr - buffer);
    size_t exponent = text.find('e');
    out += text.substr(0, exponent);
    if (text.find('.') == text.npos) out += ".0";
    if (exponent != text.npos) out += text.substr(exponent);
}
}  // namespace

struct JsonWriter {
    static void Write(std::string& out, const Json& json, int indent) {
        auto newLine = [&](int depth) {
            if (indent >= 0) out += '\n', out.append(depth * 2, ' ');
        };
        int inner = indent < 0 ? indent : indent + 1;
        if (json.IsNull()) {
            out += "null";
        } else if (json.IsBool()) {
            out += json.AsBool() ? "true" : "false";
        } else if (json.IsInteger()) {
            out += ToText((long long)json.AsInteger());
        } else if (auto* number = std::get_if<double>(&json.value)) {
            WriteDecimal(out, *number);
        } else if (auto* single = std::get_if<float>(&json.value)) {
            WriteDecimal(out, *single);
        } else if (json.IsText()) {
            auto& text = json.AsText();
            WriteText(out, IsValidUtf8(text) ? text : FromCharacters(ToCharacters(text)));
        } else if (json.Size() == 0) {
            out += json.IsArray() ? "[]" : "{}";
        } else {
            bool first = true;
            auto next = [&] {
                if (!first) out += ',';
                first = false;
                newLine(inner);
            };
            out += json.IsArray() ? '[' : '{';
            for (auto& item : json.AsItems()) next(), Write(out, item, inner);
            for (auto& member : json.AsMembers()) {
                next(), WriteText(out, member.key);
                out += indent < 0 ? ":" : ": ";
                Write(out, member.value, inner);
            }
            newLine(indent);
            out += json.IsArray() ? ']' : '}';
        }
    }
};

std::optional<Json> Json::Parse(std::string_view text, std::string* error) {
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    Builder events;
    if (nlohmann::json::sax_parse(text.begin(), text.end(), &events)) return std::move(events.root);
    if (error) *error = events.error;
    return {};
}

std::string Json::Write(bool indented) const {
    std::string out;
    JsonWriter::Write(out, *this, indented ? 0 : -1);
    return out;
}
