/*
 * Takes single values out of parsed JSON with a default for what is missing or unfit, and writes
 * JSON in ASCII. ParseObject stands at the start of most readers and the SafeGet functions take
 * the members from there. Some kinds of unfit value raise one shared counter, which is never reset
 * here. Dates are the longest path: offset and fraction are cut off the text first, then the rest
 * is tried against fixed patterns.
 */
#include "game/foundation/GameJsonValues.h"

#include <algorithm>
#include <utility>

#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Extensions.h"
#include "game/services/VersionManager.h"

namespace GameJson {

static const DateTime EPOCH({1970, 1, 1});

// A plain int without a lock, so readers must not run on several threads at once.
static int brokenValues = 0;

int BrokenValues() { return brokenValues; }
void NoteBrokenValue() { brokenValues++; }

// Null is an accepted way to say "no text" and isn't counted. The result refers into the Json,
// which must outlive it.
static const std::string& TextOf(const Json& value) {
    if (!value.IsText() && !value.IsNull()) NoteBrokenValue();
    return value.AsText();
}

const std::string& SafeGetString(const Json& object, std::string_view key) { return TextOf(object[key]); }

bool SafeGetBool(const Json& object, std::string_view key) { return object[key].AsBool(); }

// Keeps three cases apart: missing gives 0, a whole number itself, null or another kind nothing.
// Only another kind, such as the text "5", is counted as broken.
std::optional<int> SafeGetInt(const Json& object, std::string_view key) {
    const Json* value = object.Find(key);
    if (!value) return 0;
    if (!value->IsInteger() && !value->IsNull()) NoteBrokenValue();
    return value->IsInteger() ? std::optional(int(value->AsInteger())) : std::nullopt;
}

uint32_t SafeGetUInt(const Json& object, std::string_view key) {
    const Json& value = object[key];
    if (!value.IsInteger() && !value.IsNull()) NoteBrokenValue();
    return value.IsInteger() ? uint32_t(value.AsInteger()) : 0;
}

float SafeGetFloat(const Json& object, std::string_view key) {
    // Going through text lets 0.5, "0.5" and "0,5" give the same number.
    std::string text = TextFormOf(object[key]);
    // Exists() comes first, as values may be read before there is a VersionManager. The manual
    // parser gets the text with its comma still in it.
    if (VersionManager::Exists() && VersionManager::Instance().RemoteSettingsDevConfig.ManualFloatParser)
        return Extensions::ParseToFloat(text, 4, 4);
    return float(ParseNumber(Replace(text, ",", ".")).value_or(0));
}

double SafeGetDouble(const Json& object, std::string_view key) {
    const Json& value = object[key];
    return value.IsInteger() ? 0 : value.AsNumber();
}

// At most 2,147,483.647 seconds, so not later than 25 January 1970. Each call gives another
// moment: the same missing date read twice will hardly be equal.
static DateTime RandomDate() { return EPOCH.PlusSeconds(Random::Range(0, INT32_MAX) / 1000.0); }

// "/Date(1700000000000+0100)/": milliseconds; the offset says nothing about the moment.
static std::optional<DateTime> ReadMilliseconds(std::string_view text) {
    size_t start = text.find('('), end = text.find_first_of("+-)", start);
    if (start == text.npos || end == text.npos) return {};
    auto milliseconds = ParseInteger(text.substr(start + 1, end - start - 1));
    // 0 counts as no date, so SafeGetDate puts a random one in its place.
    if (!milliseconds || *milliseconds == 0) return {};
    return EPOCH.PlusSeconds(double(*milliseconds) / 1000);
}

// Takes "Z", "+01:00", "-0130" or "+01" from the end of a time: the seconds by which it is ahead of UTC.
static double TakeOffset(std::string_view& text) {
    if (text.ends_with('Z')) text.remove_suffix(1);
    // The search starts at the first colon, so the hyphens of "2024-03-01" are not taken for a
    // sign; without a colon there is no offset.
    size_t sign = text.find_first_of("+-", text.find(':'));
    if (sign == text.npos) return 0;
    for (const char* pattern : {"HH:mm", "HHmm", "HH"}) {
        auto offset = DateTime::Read(text.substr(sign + 1), pattern);
        if (!offset) continue;
        // The offset is read as a time of day: "-0130" is 01:30, 5400 seconds, and gives -5400.
        // The text is shortened only once a pattern fits.
        double seconds = offset->SecondsSince(DateTime::Min) * (text[sign] == '-' ? -1 : 1);
        text = Trim(text.substr(0, sign));
        return seconds;
    }
    return 0;
}

// Takes ".1234567" from the end of a time.
static double TakeFraction(std::string_view& text) {
    constexpr double HALF_A_TICK = 5e-8;  // or .123 would be cut to .1229999
    size_t point = text.find('.');
    // Only digits may follow the point, so the offset must have been taken off before.
    if (point == text.npos || text.find_first_not_of("0123456789", point + 1) != text.npos) return 0;
    double fraction = ParseNumber("0" + std::string(text.substr(point))).value_or(0);
    text = text.substr(0, point);
    return fraction + HALF_A_TICK;
}

static std::optional<DateTime> ReadDate(std::string_view text) {
    if (text.find("Date") != text.npos) return ReadMilliseconds(text);
    text = Trim(text);
    double offset = TakeOffset(text);
    double fraction = TakeFraction(text);
    // Each form of time is tried with each form of day, down to a day alone. With a slash and the
    // year last, the month comes first: 3/1/2024 is 1 March.
    for (const char* time : {"'T'H:mm:ss", " H:mm:ss", "'T'H:mm", " H:mm", ""})
        for (std::string day : {"yyyy-M-d", "yyyy/M/d", "M/d/yyyy"}) {
            auto date = DateTime::Read(text, day + time);
            // The offset is subtracted to reach UTC: 10:20:30+01:00 becomes 09:20:30. A date in
            // the year 1 is refused.
            if (date && date->Split().year > 1) return date->PlusSeconds(fraction).PlusSeconds(-offset);
        }
    return {};
}

DateTime SafeGetDate(const Json& object, std::string_view key) {
    const std::string& text = SafeGetString(object, key);
    // A text that can't be read as a date ends like a missing one, but is not counted as broken.
    auto date = text.empty() ? std::nullopt : ReadDate(text);
    return date ? *date : RandomDate();
}

std::vector<std::string> SafeGetListOfString(const Json& object, std::string_view key) {
    std::vector<std::string> list;
    // An item that is no text still adds an entry, so the others keep their index.
    for (auto& item : object[key].AsItems()) list.push_back(item.AsText());
    return list;
}

// Nothing means null or no object, an empty map means {}. A number among the members is counted as
// broken, where SafeGetDictionaryOfStringAndString would turn it into text.
std::optional<std::map<std::string, std::string>> SafeGetCustomData(const Json& object,
                                                                    std::string_view key) {
    const Json& value = object[key];
    if (!value.IsObject() && !value.IsNull()) NoteBrokenValue();
    if (!value.IsObject()) return {};
    std::map<std::string, std::string> texts;
    for (auto& member : value.AsMembers()) texts[member.key] = TextOf(member.value);
    return texts;
}

std::map<std::string, std::string> SafeGetDictionaryOfStringAndString(const Json& object,
                                                                      std::string_view key) {
    std::map<std::string, std::string> texts;
    for (auto& member : object[key].AsMembers()) texts[member.key] = TextFormOf(member.value);
    return texts;
}

std::map<std::string, uint32_t> SafeGetDictionaryOfStringAndUint(const Json& object, std::string_view key) {
    std::map<std::string, uint32_t> numbers;
    for (auto& member : object[key].AsMembers())
        if (member.value.IsInteger() && std::in_range<uint32_t>(member.value.AsInteger()))
            numbers[member.key] = uint32_t(member.value.AsInteger());
    return numbers;
}

Json TextOrNull(const std::string& text) { return text.empty() ? Json() : Json(text); }

std::string WriteDate(DateTime date) { return date.Write(Constants::CustomData_Key_DrawingData_DateFormat); }

std::string TextFormOf(const Json& value) {
    if (value.IsText()) return value.AsText();
    if (value.IsNull()) return "";
    if (value.IsBool()) return ToText(value.AsBool());
    // Whole numbers come before the general case, so they don't pass through a double.
    if (value.IsInteger()) return ToText(value.AsInteger());
    return value.IsNumber() ? ToText(value.AsNumber()) : WriteText(value);
}

std::string WriteText(const Json& value) {
    std::string json = value.Write();
    // Bytes are compared without a sign; as signed chars those of UTF-8 could be negative and pass
    // as ASCII. 0x7F itself is escaped too.
    if (std::ranges::all_of(json, [](unsigned char c) { return c < 0x7F; })) return json;
    std::string ascii;
    auto escape = [&](char32_t unit) {
        static constexpr char HEX[] = "0123456789abcdef";
        ascii += "\\u";
        for (int shift = 12; shift >= 0; shift -= 4) ascii += HEX[unit >> shift & 15];
    };
    for (char32_t c :
         ToCharacters(json)) {  // only texts hold such characters, so escapes fit wherever they are
        if (c < 0x7F) {
            ascii += char(c);
        } else if (c < 0x10000) {
            escape(c);
        } else {
            escape(0xD800 + ((c - 0x10000) >> 10));
            escape(0xDC00 + ((c - 0x10000) & 0x3FF));
        }
    }
    return ascii;
}

Json ParseObject(std::string_view text) {
    auto json = Json::Parse(text);
    if (json && json->IsObject()) return std::move(*json);
    // Counted once for the whole text; the caller then loops over an empty object and returns its
    // defaults.
    NoteBrokenValue();
    return Json::Object();
}

}  // namespace GameJson
