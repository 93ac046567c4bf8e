#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/data/Json.h"

// How the game's JSON readers take one member of an object: what is missing or of another kind gives a
// default, never an error.
namespace GameJson {

// How many values of another kind than the game writes the readers have met so far.
int BrokenValues();
void NoteBrokenValue();

const std::string& SafeGetString(const Json& object, std::string_view key);  // empty when it is no text
bool SafeGetBool(const Json& object, std::string_view key);
std::optional<int> SafeGetInt(const Json& object, std::string_view key);  // 0 when missing, nothing for null
uint32_t SafeGetUInt(const Json& object, std::string_view key);
float SafeGetFloat(const Json& object, std::string_view key);    // also from a text, with a point or a comma
double SafeGetDouble(const Json& object, std::string_view key);  // 0 for a whole number
// The files hold none of the service's enumerations: nothing for any value, the first member when it is
// missing.
template <class T>
std::optional<T> SafeGetEnum(const Json& object, std::string_view key) {
    return object.Find(key) ? std::nullopt : std::optional(T());
}
// A date that is missing is some moment of January 1970: older than whatever is compared with it.
DateTime SafeGetDate(const Json& object, std::string_view key);
std::vector<std::string> SafeGetListOfString(const Json& object, std::string_view key);
std::optional<std::map<std::string, std::string>> SafeGetCustomData(const Json& object, std::string_view key);
std::map<std::string, std::string> SafeGetDictionaryOfStringAndString(const Json& object,
                                                                      std::string_view key);
std::map<std::string, uint32_t> SafeGetDictionaryOfStringAndUint(const Json& object, std::string_view key);

Json TextOrNull(const std::string& text);  // null when it is empty
std::string WriteDate(DateTime date);      // "2024-03-01T10:20:30.123Z"
// A text as it is, numbers and truth values as they are written in text.
std::string TextFormOf(const Json& value);
// Compact JSON in ASCII alone.
std::string WriteText(const Json& value);
// The text as an object; anything else is an empty one.
Json ParseObject(std::string_view text);

// Members are called by their place in the list; what is none leaves a gap.
template <class T>
std::string WriteByPosition(const std::vector<std::shared_ptr<T>>& list, Json (*write)(const T&)) {
    Json json = Json::Object();
    for (size_t i = 0; i < list.size(); i++)
        if (list[i]) json.Append(std::to_string(i), write(*list[i]));
    return WriteText(json);
}

template <class T>
std::vector<std::shared_ptr<T>> ReadMembers(std::string_view text, T (*read)(const Json&)) {
    std::vector<std::shared_ptr<T>> list;
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers())
        if (!member.value.IsNull()) list.push_back(std::make_shared<T>(read(member.value)));
    return list;
}

}  // namespace GameJson
