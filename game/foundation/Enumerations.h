#pragma once

#include <string>
#include <string_view>

#include "engine/core/Enumeration.h"

namespace Enumerations {

std::string TermOf(const EnumInfo& info, int value);
std::string GetLocalized(const EnumInfo& info, int value);
std::optional<int> TryParse(const EnumInfo& info, std::string_view text);
int Parse(const EnumInfo& info, std::string_view text);

// What the player reads for a member: its term, for a text that follows the language, or the words of now.
template <DescribedEnum T>
std::string TermOf(T value) {
    return TermOf(EnumOf<T>(), int(value));
}
template <DescribedEnum T>
std::string GetLocalized(T value) {
    return GetLocalized(EnumOf<T>(), int(value));
}

// The member with this name or number, spaces around it allowed; anything else raises an Error.
template <DescribedEnum T>
T Parse(std::string_view text) {
    return T(Parse(EnumOf<T>(), text));
}

template <DescribedEnum T>
std::optional<T> TryParse(std::string_view text) {
    auto value = TryParse(EnumOf<T>(), text);
    return value ? std::optional(T(*value)) : std::nullopt;
}
}  // namespace Enumerations
