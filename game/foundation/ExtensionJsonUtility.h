/*
 * Wraps a list in an object whose one written member is Items, and unwraps it again, leaving the
 * records themselves to their Codec.
 */
#pragma once

#include <string_view>
#include <vector>

#include "engine/core/Reflection.h"

// Lists of records in a text of their own: {"Items": [...]}.
namespace ExtensionJsonUtility {
template <class T>
std::vector<T> ArrayFromJson(std::string_view text) {
    std::vector<T> items;
    ReadRecordText(text, [&](const Json& json, Reading& reading) {
        // Set before the Codec reads, so that members a record type lacks do not count against the
        // text.
        reading.ignoresUnknownMembers = true;
        Codec<std::vector<T>>::Read(json["Items"], items, reading);
    });
    return items;
}
template <class T>
std::string ArrayToJson(const std::vector<T>& items, bool prettyPrint = false) {
    return Json::Object({{"Items", Codec<std::vector<T>>::Write(items)}}).Write(prettyPrint);
}
}  // namespace ExtensionJsonUtility
