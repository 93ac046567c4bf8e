#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/data/Json.h"

// How the game's JSON readers take one member of an object: what is missing or of another kind gives a
// default, never an error.
namespace GameJson {

const std::string& SafeGetString(const Json& object, std::string_view key);  // empty when it is no text
bool SafeGetBool(const Json& object, std::string_view key);
std::optional<int> SafeGetInt(const Json& object, std::string_view key);  // 0 when missing, nothing for null
uint32_t SafeGetUInt(const Json& object, std::string_view key);
float SafeGetFloat(const Json& object, std::string_view key);  // also from a text, with a point or a comma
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

}  // namespace GameJson
