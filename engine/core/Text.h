#pragma once

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Small operations on texts. Numbers never follow the device's language.

std::string ToText(double value);  // the shortest form that reads back the same
std::string ToText(float value);
std::string ToText(long long value);
inline std::string ToText(bool value) { return value ? "True" : "False"; }
inline std::string ToText(std::string_view value) { return std::string(value); }
inline std::string ToText(const std::string& value) { return value; }
inline std::string ToText(const char* value) { return value ? value : ""; }
template <class T>
    requires std::is_integral_v<T>
std::string ToText(T value) {
    return ToText(static_cast<long long>(value));
}

// The whole text as a number, spaces around it allowed, or nothing.
std::optional<long long> ParseInteger(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);

std::string_view Trim(std::string_view text);
std::string ToLower(std::string_view text);  // ASCII letters only
std::string ToUpper(std::string_view text);
bool EqualsIgnoringCase(std::string_view a, std::string_view b);
std::vector<std::string> Split(std::string_view text, char separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string text, std::string_view what, std::string_view with);

// Characters, not bytes; a broken byte counts as one character.
std::u32string ToCharacters(std::string_view utf8);
std::string FromCharacters(std::u32string_view characters);
size_t CountCharacters(std::string_view utf8);
// A letter, mark or digit of any script, or what joins words like "_".
bool IsWordCharacter(char32_t character);

// Bytes as text of 64 letters, with padding; nothing for what is no such text.
std::string EncodeBase64(std::string_view bytes);
std::optional<std::string> DecodeBase64(std::string_view text);

// A number by a pattern, halves rounded away from zero. For 1234.5: "0.00" and "F2" give 1234.50, "0.##"
// 1234.5, "N0" 1,235, "00000" and "D5" 01235, "P0" 123,450%. Nothing for any other pattern.
std::optional<std::string> FormatNumber(double number, std::string_view pattern);

struct FormatArgument {
    template <class T>
    explicit FormatArgument(const T& value) : text(ToText(value)) {
        if constexpr (std::is_arithmetic_v<T>) isNumber = true;
    }
    std::string text;
    bool isNumber = false;
};
std::string FormatArguments(std::string_view pattern, std::initializer_list<FormatArgument> arguments);

// Fills {0}, {1} …, numbers also by a pattern of FormatNumber: {0:0.00}. Doubled braces become single ones;
// a placeholder without an argument and a stray brace stay as they are.
template <class... Arguments>
std::string Format(std::string_view pattern, const Arguments&... arguments) {
    return FormatArguments(pattern, {FormatArgument(arguments)...});
}
