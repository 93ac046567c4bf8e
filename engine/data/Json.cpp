/*
 * Turns JSON text into a tree of Json values and such trees back into text. The reader descends
 * recursively through the caller's text and fills each value in place inside its parent; the first
 * failure unwinds every level, and its message and position become the error. The writer walks the
 * tree and appends to one string, sharing the table of special characters and the UTF-8 check with
 * the reader. Lookups that find nothing hand out shared empty values, whereas adding an item or a
 * member first replaces a value of the wrong kind by an empty array or object.
 */
#include "engine/data/Json.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <unordered_map>

#include "engine/core/Text.h"

// What both const index operators refer to when nothing is found. Being null itself, it lets
// lookups be chained: ["a"]["b"] on an object without "a" ends here too.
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

Json::Json() = default;
Json::Json(std::nullptr_t) {}
Json::Json(bool value) : value(value) {}
Json::Json(double value) : value(value) {}
Json::Json(float value) : value(value) {}
Json::Json(int64_t value) : value(value) {}
Json::Json(std::string value) : value(std::move(value)) {}
Json::Json(std::string_view value) : value(std::string(value)) {}
// Without this overload a literal would become a bool, since the language prefers that conversion
// of a pointer to building a string. The pointer must not be null.
Json::Json(const char* value) : value(std::string(value)) {}
Json::Json(const Json& other) = default;
Json::Json(Json&& other) noexcept = default;
Json& Json::operator=(const Json& other) = default;
Json& Json::operator=(Json&& other) noexcept = default;
Json::~Json() = default;

Json Json::Array(std::initializer_list<Json> items) {
    Json json;
    // The elements of an initializer list are const, so every item is copied here with all that
    // lies below it.
    json.value = Items(items);
    return json;
}

Json Json::Object() { return Object({}); }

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
    // Casting a double outside the range of int64_t is undefined, so the limit stays just under
    // 2^63, about 9.22e18. 2.9 gives 2 and -2.9 gives -2; 1e19, infinity and NaN fail the
    // comparison and give the default.
    return IsDecimal() && std::abs(AsNumber()) < 9.2e18 ? int64_t(AsNumber()) : otherwise;
}

double Json::AsNumber(double otherwise) const {
    if (auto* held = std::get_if<double>(&value)) return *held;
    if (auto* held = std::get_if<float>(&value)) return ShortestDecimal(*held);
    auto* number = std::get_if<int64_t>(&value);
    // Integers beyond 2^53 may be rounded to the nearest double here.
    return number ? double(*number) : otherwise;
}

float Json::AsFloat(float otherwise) const {
    // A held float is returned bit for bit, without the detour through its decimal form.
    auto* held = std::get_if<float>(&value);
    return held ? *held : float(AsNumber(otherwise));
}

const std::string& Json::AsText() const {
    static const std::string EMPTY;
    // The reference points into this value, so it holds only until the value is changed or
    // destroyed.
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
    // Any other kind is dropped here, a text or an object as well as null. The returned reference
    // lasts until the array grows again.
    if (!IsArray()) value = Items();
    return std::get<Items>(value).emplace_back(std::move(item));
}

const Json& Json::operator[](size_t index) const {
    auto& items = AsItems();
    // A negative int index arrives as a huge size_t and so finds nothing.
    return index < items.size() ? items[index] : NOTHING;
}

size_t Json::Size() const { return IsObject() ? AsMembers().size() : AsItems().size(); }

const Json::Members& Json::AsMembers() const {
    static const Members EMPTY;
    auto* held = std::get_if<Members>(&value);
    return held ? *held : EMPTY;
}

const Json* Json::Find(std::string_view key) const {
    // The first match wins, which matters when Append has added a name twice. The pointer leads
    // into the vector of members and is void once members are added or removed.
    for (auto& member : AsMembers())
        if (member.key == key) return &member.value;
    return nullptr;
}

// The cast only takes off the const that as_const put on for the sake of sharing the search.
Json* Json::Find(std::string_view key) { return const_cast<Json*>(std::as_const(*this).Find(key)); }

const Json& Json::operator[](std::string_view key) const {
    auto* found = Find(key);
    return found ? *found : NOTHING;
}

Json& Json::operator[](std::string_view key) {
    // On a value that is not const, even a mere look at a missing name adds a null member, and
    // turns another kind into an object. Use Find or a const reference to look without changing.
    // The reference returned lasts until the next member is added.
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
    // Takes out every member of that name, not just the first; the count of those erased becomes
    // the answer. The others keep their order.
    return members && std::erase_if(*members, [&](auto& member) { return member.key == key; });
}

bool operator==(const Json& a, const Json& b) {
    // Float and double meet as shortest decimals, so 0.1f equals 0.1, while the integer 12 differs
    // from 12.0 because the variant holds another type. Arrays and objects compare element by
    // element, so two objects with the same members in another order are unequal.
    return a.IsDecimal() && b.IsDecimal() ? a.AsNumber() == b.AsNumber() : a.value == b.value;
}

// Whether the bytes are UTF-8 and nothing else: no long forms, no halves of surrogate pairs.
static bool IsUtf8(std::string_view text) {
    for (size_t i = 0; i < text.size();) {
        // Past the end this gives 0, which fails the tests for following bytes, so a sequence cut
        // off by the end of the text is refused without a check of its own.
        auto byte = [&](size_t k) { return i + k < text.size() ? uint8_t(text[i + k]) : 0; };
        uint8_t first = byte(0), second = byte(1);
        if (first < 0x80) {
            i++;
            continue;
        }
        size_t length = first >= 0xF0 ? 4 : first >= 0xE0 ? 3 : 2;
        // Only the second byte has special bounds. After E0 or F0 a lower one would be a long
        // form, after ED a higher one half of a surrogate pair, after F4 one beyond U+10FFFF. So
        // ED A0 80, which would be U+D800, fails as A0 is above 9F.
        uint8_t low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
        uint8_t high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
        // 80 to BF cannot begin a character, C0 and C1 could only begin long forms of ASCII, and
        // F5 upwards lies beyond Unicode.
        if (first < 0xC2 || first > 0xF4 || second < low || second > high) return false;
        for (size_t k = 2; k < length; k++)
            if ((byte(k) & 0xC0) != 0x80) return false;
        i += length;
    }
    return true;
}

// Characters of a text that need a second look: what ends or escapes it, controls, and all beyond ASCII.
static constexpr auto SPECIAL = [] {
    // Filled at compile time. Whoever indexes it must go through uint8_t, since a char beyond
    // ASCII may be negative.
    std::array<bool, 256> special{};
    for (int c = 0; c < 256; c++) special[c] = c < 0x20 || c >= 0x80 || c == '"' || c == '\\';
    return special;
}();

// Reads a text from its first character to its last, straight into the tree.
class JsonReader {
public:
    // Only points into the text, which must outlive the reader. One reader serves one reading, as
    // position and depth are not reset.
    explicit JsonReader(std::string_view text) : start(text.data()), at(start), end(start + text.size()) {}

    bool ReadAll(Json& json) {
        if (!ReadValue(json)) return false;
        SkipSpace();
        return at == end || Fail("something follows the end");
    }
    std::string Problem() const {
        std::string_view before(start, at - start);
        size_t line = std::count(before.begin(), before.end(), '\n') + 1;
        size_t column = before.size() - (before.rfind('\n') + 1) + 1;
        return "line " + ToText(line) + ", column " + ToText(column) + ": " + problem;
    }

private:
    bool Fail(const char* what) {
        // Keeps just the pointer, so the message must be a literal. Callers return at once, which
        // keeps a later message from covering the first.
        problem = what;
        return false;
    }
    void SkipSpace() {
        while (at < end && (*at == ' ' || *at == '\n' || *at == '\t' || *at == '\r')) at++;
    }
    bool Take(char wanted) {
        if (at == end || *at != wanted) return false;
        at++;
        return true;
    }
    bool TakeWord(std::string_view word) {
        // Looks at the beginning only: in "[nullx]" the null is taken, and the array then stumbles
        // over the x.
        if (!std::string_view(at, end - at).starts_with(word)) return Fail("a value is missing");
        at += word.size();
        return true;
    }

    bool ReadValue(Json& json) {
        SkipSpace();
        if (at == end) return Fail("the text ends too early");
        switch (*at) {
            // The container is created inside the value and filled there, so no finished branch
            // has to be moved into its parent.
            case '{': return ReadObject(json.value.emplace<Json::Members>());
            case '[': return ReadArray(json.value.emplace<Json::Items>());
            case '"': return ReadText(json.value.emplace<std::string>());
            case 't': json.value = true; return TakeWord("true");
            case 'f': json.value = false; return TakeWord("false");
            // Nothing is assigned, so the value handed in must still be null, as each freshly
            // added one is.
            case 'n': return TakeWord("null");
            // Any stray character lands here too and fails for want of a digit.
            default: return ReadNumber(json);
        }
    }

    bool ReadArray(Json::Items& items) {
        // Failing paths leave the depth raised, which does no harm because a failure ends the
        // whole reading.
        if (++depth > DEEPEST) return Fail("nested too deeply");
        at++;
        SkipSpace();
        // The empty array is settled first, so that in the loop a value must follow each comma:
        // "[1,]" fails at the bracket.
        if (!Take(']')) {
            do {
                // The new element's reference stays good during the recursion, because deeper
                // levels grow only their own vectors.
                if (!ReadValue(items.emplace_back())) return false;
                SkipSpace();
            } while (Take(','));
            if (!Take(']')) return Fail("a comma or ] is missing");
        }
        depth--;
        return true;
    }

    bool ReadObject(Json::Members& members) {
        if (++depth > DEEPEST) return Fail("nested too deeply");
        at++;
        SkipSpace();
        if (!Take('}')) {
            do {
                SkipSpace();
                if (at == end || *at != '"') return Fail("the name of a member is missing");
                JsonMember& member = members.emplace_back();
                if (!ReadText(member.key)) return false;
                SkipSpace();
                if (!Take(':')) return Fail("a colon is missing");
                if (!ReadValue(member.value)) return false;
                SkipSpace();
            } while (Take(','));
            if (!Take('}')) return Fail("a comma or } is missing");
            // Done once the object is complete. Find stops at the first match and would otherwise
            // give the older value.
            MergeTwins(members);
        }
        depth--;
        return true;
    }

    // The last of several members with one name wins, at the place of the first.
    static void MergeTwins(Json::Members& members) {
        // Up to this size comparing all pairs, at most 276 of them, spares building a hash table.
        constexpr size_t FEW = 24;
        if (members.size() <= FEW) {
            for (size_t i = 1; i < members.size(); i++)
                for (size_t k = 0; k < i; k++)
                    if (members[k].key == members[i].key) {
                        members[k].value = std::move(members[i].value);
                        // The next member slides into the freed place, so the index steps back to
                        // meet it. From a:1, b:2, a:3 the third hands its 3 to the first and goes,
                        // leaving a:3, b:2.
                        members.erase(members.begin() + i--);
                        break;
                    }
            return;
        }
        std::unordered_map<std::string_view, size_t> places;
        places.reserve(members.size());
        size_t kept = 0;
        for (JsonMember& member : members) {
            if (auto first = places.find(member.key); first != places.end()) {
                members[first->second].value = std::move(member.value);
                continue;
            }
            // Until the first twin is dropped both are the same element, and moving one onto
            // itself could empty it.
            if (&member != &members[kept]) members[kept] = std::move(member);
            // The map's keys are views, so they must point at the name in its final place; the
            // member it was moved from no longer holds it.
            places.emplace(members[kept].key, kept);
            kept++;
        }
        members.resize(kept);
    }

    bool ReadText(std::string& text) {
        // Steps over the opening quote. Characters are copied in runs: for a\nb the run "a" is
        // appended at the backslash, the escape adds the line break, and a new run begins at b.
        const char* plain = ++at;
        bool beyondAscii = false;
        while (true) {
            while (at < end && !SPECIAL[uint8_t(*at)]) at++;
            if (at == end) return Fail("a text has no end");
            uint8_t c = *at;
            if (c >= 0x80) {
                // Only noted here; the bytes stay in the run and are checked once, when the text
                // is complete.
                beyondAscii = true;
                at++;
                continue;
            }
            if (c < 0x20) return Fail("a text has a control character");
            // Appends up to the quote or backslash without it, then steps past it.
            text.append(plain, at++);
            if (c == '"') break;
            if (!ReadEscape(text)) return false;
            plain = at;
        }
        if (beyondAscii && !IsUtf8(text)) text = FromCharacters(ToCharacters(text));
        return true;
    }

    bool ReadEscape(std::string& text) {
        // The two run in parallel: n is at index 5 of the first, and the line break at index 5 of
        // the second.
        static constexpr std::string_view NAMES = "\"\\/bfnrt", MEANINGS = "\"\\/\b\f\n\r\t";
        char name = at < end ? *at++ : 0;
        if (name != 'u') {
            size_t which = NAMES.find(name);
            if (!name || which == NAMES.npos) return Fail("an unknown escape");
            text += MEANINGS[which];
            return true;
        }
        char32_t character = 0, second = 0;
        if (!ReadHexadecimal(character)) return false;
        if (character >= 0xD800 && character < 0xDC00 && std::string_view(at, end - at).starts_with("\\u")) {
            const char* before = at;
            at += 2;
            if (!ReadHexadecimal(second)) return false;
            if (second >= 0xDC00 && second < 0xE000)
                character = 0x10000 + ((character - 0xD800) << 10) + (second - 0xDC00);
            else
                at = before;
        }
        if (character >= 0xD800 && character < 0xE000) character = 0xFFFD;  // half a pair
        text += FromCharacters({&character, 1});
        return true;
    }

    bool ReadHexadecimal(char32_t& character) {
        unsigned value = 0;
        auto [stop, error] = std::from_chars(at, std::min(at + 4, end), value, 16);
        if (error != std::errc() || stop != at + 4) return Fail("four hexadecimal digits are missing");
        character = value;
        at = stop;
        return true;
    }

    // Judged by the place of its first digit that is not 0, and by its exponent.
    static bool IsBelowOne(std::string_view number) {
        // Asked only about numbers a double cannot hold, to tell tiny from huge. In 0.001e-400 the
        // point is at 1 and the first digit at 4, so -3 - 400 is below 0: tiny. In 1e400 it is 1 +
        // 400: huge. A minus sign shifts both places alike and cancels out.
        std::string_view digits = number.substr(0, number.find_first_of("eE"));
        double point = double(std::min(digits.find('.'), digits.size()));
        double magnitude = point - double(digits.find_first_of("123456789"));
        // Must come before the exponent is cut out, as substr would throw when there is none.
        if (digits.size() == number.size()) return magnitude <= 0;
        std::string_view exponent = number.substr(digits.size() + 1);
        auto power = ParseNumber(exponent);
        // If the exponent itself cannot be parsed, its sign alone decides.
        return power ? magnitude + *power <= 0 : exponent.starts_with('-');
    }

    bool ReadNumber(Json& json) {
        // The grammar is checked by hand first, and from_chars then gets exactly the characters
        // that passed.
        const char* first = at;
        auto digits = [&] {
            const char* before = at;
            while (at < end && *at >= '0' && *at <= '9') at++;
            return at > before;
        };
        Take('-');
        bool whole = true, zero = at < end && *at == '0';
        if (!digits()) return Fail("a value is missing");
        // A leading 0 must be the only digit before the point: "-0" has length 2 and passes, "-01"
        // has 3 and fails.
        if (zero && at - first > 1 + (*first == '-')) return Fail("a number starts with 0");
        if (Take('.')) {
            whole = false;
            if (!digits()) return Fail("a number ends with its point");
        }
        if (at < end && (*at == 'e' || *at == 'E')) {
            whole = false;
            at++;
            if (!Take('+')) Take('-');
            if (!digits()) return Fail("a number has no exponent");
        }
        int64_t integer = 0;
        // Whole numbers too large for int64_t go on to become doubles: 9223372036854775808 is one
        // too many.
        if (whole && std::from_chars(first, at, integer).ec == std::errc()) {
            json.value = integer;
            return true;
        }
        // from_chars leaves this untouched when out of range, so 1e-400 ends as the 0 set here.
        double number = 0;
        // Out of range: nearly nothing is 0, nearly endless is no number.
        if (std::from_chars(first, at, number).ec != std::errc() && !IsBelowOne({first, at}))
            return Fail("a number is too large");
        json.value = number;
        return true;
    }

    const char *start, *at, *end;
    const char* problem = "";
    size_t depth = 0;
};

namespace {
void WriteText(std::string& out, std::string_view text) {
    static constexpr char HEX[] = "0123456789abcdef";
    out += '"';
    size_t plain = 0;
    for (size_t i = 0; i < text.size(); i++) {
        uint8_t c = text[i];
        // Bytes beyond ASCII are special to the reader alone; here they stay in the run and go out
        // unescaped.
        if (!SPECIAL[c] || c >= 0x80) continue;
        out.append(text, plain, i - plain);
        plain = i + 1;
        switch (c) {
            case '"': out += "\\\""; break;
            case '\\': out += "\\\\"; break;
            case '\n': out += "\\n"; break;
            case '\r': out += "\\r"; break;
            case '\t': out += "\\t"; break;
            case '\b': out += "\\b"; break;
            case '\f': out += "\\f"; break;
            default: out.append("\\u00").append(1, HEX[c >> 4]).append(1, HEX[c & 15]);
        }
    }
    out.append(text, plain);
    out += '"';
}

void WriteWhole(std::string& out, std::string_view text) {
    if (IsUtf8(text))
        WriteText(out, text);
    else
        WriteText(out, FromCharacters(ToCharacters(text)));
}

template <class Number>
void WriteNumber(std::string& out, Number number) {
    char buffer[64];
    std::string_view text(buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr - buffer);
    if constexpr (std::is_integral_v<Number>) {
        out += text;
    } else if (!std::isfinite(number)) {
        out += "null";
    } else {
        // A decimal must not come back as an integer, so 12.0, printed as "12", becomes "12.0".
        // The addition goes before any exponent: "1e+30" becomes "1.0e+30".
        size_t exponent = std::min(text.find('e'), text.size());
        out += text.substr(0, exponent);
        if (text.find('.') == text.npos) out += ".0";
        out += text.substr(exponent);
    }
}
}  // namespace

struct JsonWriter {
    static void Write(std::string& out, const Json& json, int indent) {
        auto newLine = [&](int depth) {
            if (indent >= 0) out.append(1, '\n').append(depth * 2, ' ');
        };
        // A negative indent stands for a single line and is passed down unchanged; otherwise it is
        // the level of the enclosing brackets, and the contents go one deeper.
        int inner = indent < 0 ? indent : indent + 1;
        if (json.IsNull()) {
            out += "null";
        } else if (json.IsBool()) {
            out += json.AsBool() ? "true" : "false";
        } else if (json.IsInteger()) {
            WriteNumber(out, json.AsInteger());
        } else if (auto* number = std::get_if<double>(&json.value)) {
            WriteNumber(out, *number);
        } else if (auto* single = std::get_if<float>(&json.value)) {
            // Printed as the float it is; widened to double, 0.1f would come out with all its
            // stray digits.
            WriteNumber(out, *single);
        } else if (json.IsText()) {
            WriteWhole(out, json.AsText());
        } else if (json.Size() == 0) {
            // Only arrays and objects are left by now. Empty ones are closed at once, without a
            // line break between the brackets.
            out += json.IsArray() ? "[]" : "{}";
        } else {
            bool first = true;
            auto next = [&] {
                if (!first) out += ',';
                first = false;
                newLine(inner);
            };
            out += json.IsArray() ? '[' : '{';
            // Only one of these two loops has anything to do, since the accessor for the other
            // kind gives an empty list.
            for (auto& item : json.AsItems()) {
                next();
                Write(out, item, inner);
            }
            for (auto& member : json.AsMembers()) {
                next();
                WriteWhole(out, member.key);
                out += indent < 0 ? ":" : ": ";
                Write(out, member.value, inner);
            }
            newLine(indent);
            out += json.IsArray() ? ']' : '}';
        }
    }
};

std::optional<Json> Json::Parse(std::string_view text, std::string* error) {
    // A byte order mark is skipped before the reader begins, so columns in errors do not count it.
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    JsonReader reader(text);
    Json json;
    // A failed reading leaves a half-filled tree, which is dropped here. The error text is touched
    // only on failure.
    if (reader.ReadAll(json)) return json;
    if (error) *error = reader.Problem();
    return {};
}

std::string Json::Write(bool indented) const {
    std::string out;
    JsonWriter::Write(out, *this, indented ? 0 : -1);
    return out;
}
