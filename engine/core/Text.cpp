/*
 * Turns numbers, characters and bytes into text and back, the same way whatever the locale. The
 * functions share no changing state, and the parsers and decoders answer unusable input with an
 * empty optional. Formatting runs in layers: FormatArguments walks the pattern and hands the
 * inside of each brace pair to FillPlaceholder, which reads the argument's text back as a number
 * for FormatNumber, and ReadNumberStyle turns the number pattern into digit counts. A layer that
 * returns nothing makes the one above fall back to the unformatted value or the literal text.
 */
#include "engine/core/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

template <class Number>
static std::string Shortest(Number value) {
    // The shortest double takes at most 24 characters and a long long 20, so the error code needs
    // no check. to_chars writes no closing zero, which is why the string is built from both ends.
    char buffer[64];
    auto end = std::to_chars(buffer, buffer + sizeof buffer, value).ptr;
    return {buffer, end};
}

std::string ToText(double value) { return Shortest(value); }
std::string ToText(float value) { return Shortest(value); }
std::string ToText(long long value) { return Shortest(value); }

template <class Number>
static std::optional<Number> Parse(std::string_view text) {
    text = Trim(text);
    // from_chars knows a minus but no plus, so one plus is dropped. "+-5" keeps its plus and fails
    // instead of being read as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    Number value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The number must reach the end of the text: "12px" stops at the p and gives nothing, as do an
    // empty text and a value too large for the type.
    if (error != std::errc{} || end != text.data() + text.size()) return {};
    return value;
}

std::optional<long long> ParseInteger(std::string_view text) { return Parse<long long>(text); }

std::optional<double> ParseNumber(std::string_view text) {
    auto number = Parse<double>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;  // "nan" and "inf" are words
}

std::string_view Trim(std::string_view text) {
    constexpr std::string_view SPACES = " \t\r\n\v\f";
    size_t first = text.find_first_not_of(SPACES);
    // Without this, a text of nothing but spaces would call substr with npos, which throws.
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(SPACES) - first + 1);
}

std::string ToLower(std::string_view text) {
    std::string result(text);
    // Bytes of characters beyond ASCII lie outside this range, so UTF-8 comes through unbroken and
    // the length stays the same.
    for (char& c : result)
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    return result;
}

std::string ToUpper(std::string_view text) {
    std::string result(text);
    for (char& c : result)
        if (c >= 'a' && c <= 'z') c -= 'a' - 'A';
    return result;
}

bool EqualsIgnoringCase(std::string_view a, std::string_view b) {
    return a.size() == b.size() && ToLower(a) == ToLower(b);
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (size_t start = 0;;) {
        size_t end = text.find(separator, start);
        // After the last separator end is npos, and substr cuts the oversized count down to what
        // is left. "a,,b" gives "a", "" and "b"; an empty text gives one empty part.
        parts.emplace_back(text.substr(start, end - start));
        if (end == text.npos) return parts;
        start = end + 1;
    }
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string result;
    for (size_t i = 0; i < parts.size(); i++) {
        if (i) result += separator;
        result += parts[i];
    }
    return result;
}

std::string Replace(std::string text, std::string_view what, std::string_view with) {
    // An empty text is found at every position, so the loop below would never end.
    if (what.empty()) return text;
    // The search goes on behind what was put in, so replacing "a" by "aa" in "aba" gives "aabaa"
    // and stops.
    for (size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size())
        text.replace(at, what.size(), with);
    return text;
}

std::u32string ToCharacters(std::string_view utf8) {
    std::u32string result;
    for (size_t i = 0; i < utf8.size();) {
        // Past the end this gives 0, which is no continuation byte, so a character cut off at the
        // end fails the check below like any other broken one.
        auto byte = [&](size_t k) { return i + k < utf8.size() ? uint8_t(utf8[i + k]) : 0; };
        uint8_t first = byte(0);
        int more = first < 0x80                    ? 0
                   : first >= 0xF0 && first < 0xF5 ? 3
                   : first >= 0xE0                 ? 2
                   : first >= 0xC2                 ? 1
                                                   : -1;
        // The test for 0xE0 has caught these as well, but a character begun by 0xF5 or more would
        // lie beyond 0x10FFFF.
        if (first >= 0xF5) more = -1;
        // The mask keeps the payload of the first byte: five bits with one byte to follow, four
        // with two, three with three. For C3 A9 that is 3, and 3 << 6 | 0x29 gives 0xE9, the é.
        char32_t character = more <= 0 ? first : first & (0x3F >> more);
        for (int k = 1; k <= more; k++) {
            if ((byte(k) & 0xC0) != 0x80) {
                more = -1;
                break;
            }
            character = character << 6 | (byte(k) & 0x3F);
        }
        // Written longer than needed, half of a surrogate pair, or beyond the last character.
        constexpr char32_t SHORTEST[] = {0, 0x80, 0x800, 0x10000};
        if (more > 0 && (character < SHORTEST[more] || character > 0x10FFFF || character >> 11 == 0x1B))
            more = -1;
        result += more < 0 ? U'\uFFFD' : character;
        // After a failure only one byte is skipped and the next is read as a possible beginning.
        // E2 82 followed by "A" thus gives two replacement characters and the "A" survives.
        i += more < 0 ? 1 : more + 1;
    }
    return result;
}

std::string FromCharacters(std::u32string_view characters) {
    std::string result;
    for (char32_t c : characters) {
        if (c < 0x80) {
            result += char(c);
        } else if (c < 0x800) {
            result += {char(0xC0 | c >> 6), char(0x80 | (c & 0x3F))};
        } else if (c < 0x10000) {
            // For the euro sign, 0x20AC, the three parts are 2, 2 and 0x2C, which gives E2 82 AC.
            result += {char(0xE0 | c >> 12), char(0x80 | (c >> 6 & 0x3F)), char(0x80 | (c & 0x3F))};
        } else {
            result += {char(0xF0 | c >> 18), char(0x80 | (c >> 12 & 0x3F)), char(0x80 | (c >> 6 & 0x3F)),
                       char(0x80 | (c & 0x3F))};
        }
    }
    return result;
}

size_t CountCharacters(std::string_view utf8) { return ToCharacters(utf8).size(); }

static constexpr std::string_view BASE64 = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string EncodeBase64(std::string_view bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3) {
        size_t count = std::min<size_t>(3, bytes.size() - i);
        unsigned group = 0;
        for (size_t j = 0; j < 3; j++) group = group << 8 | (j < count ? (unsigned char)bytes[i + j] : 0);
        // A group of count bytes fills count + 1 letters and the rest is padding. The single byte
        // 0x41 makes the group 0x410000, whose first two letters both have index 16: "QQ==".
        for (size_t j = 0; j < 4; j++) text += j <= count ? BASE64[group >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::optional<std::string> DecodeBase64(std::string_view text) {
    if (text.size() % 4 != 0) return {};
    size_t padding = text.ends_with("==") ? 2 : text.ends_with("=") ? 1 : 0;
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    unsigned group = 0;
    for (size_t i = 0; i < text.size(); i++) {
        // Padding counts as zero bits so that the last group is complete; its surplus bytes are
        // cut off after the loop. An equals sign anywhere else is not among the letters and fails.
        size_t value = i < text.size() - padding ? BASE64.find(text[i]) : 0;
        if (value == BASE64.npos) return {};
        // The group is never reset: older bits move up out of the 24 that the casts to char below
        // pick from.
        group = group << 6 | unsigned(value);
        if (i % 4 == 3) bytes += {char(group >> 16), char(group >> 8), char(group)};
    }
    bytes.erase(bytes.size() - padding);
    return bytes;
}

namespace {

struct NumberStyle {
    // The least number of digits before the point, then the decimals kept even when they are
    // zeros, then the decimals to which the number is rounded.
    size_t wholeDigits = 1, fewestDecimals = 0, mostDecimals = 0;
    bool grouped = false, percent = false;
};

std::optional<NumberStyle> ReadNumberStyle(std::string_view pattern) {
    if (pattern.empty() || pattern.size() > 15) return {};
    // Here only the zeros before the point set a minimum, and a comma there turns grouping on:
    // "#,##0.00" means one whole digit, two decimals, grouped.
    if (pattern.find_first_not_of("0#,.") == pattern.npos) {
        std::string_view whole = pattern.substr(0, pattern.find('.')),
                         decimals = pattern.substr(whole.size());
        auto count = [](std::string_view text, char c) { return size_t(std::ranges::count(text, c)); };
        return NumberStyle{count(whole, '0'), count(decimals, '0'),
                           count(decimals, '0') + count(decimals, '#'), count(whole, ',') > 0};
    }
    char kind = ToUpper(pattern)[0];
    // A letter alone means one digit for D and two decimals for the others.
    auto given = pattern.size() == 1 ? (kind == 'D' ? 1 : 2) : ParseInteger(pattern.substr(1));
    if (!given || *given < 0 || *given > 15) return {};
    size_t digits = size_t(*given);
    switch (kind) {
        case 'D': return NumberStyle{digits};
        case 'F': return NumberStyle{1, digits, digits};
        case 'N': return NumberStyle{1, digits, digits, true};
        case 'P': return NumberStyle{1, digits, digits, true, true};
        default: return {};
    }
}

// What stands between the braces: "0" or "0:F2".
std::optional<std::string> FillPlaceholder(std::string_view inside,
                                           std::initializer_list<FormatArgument> arguments) {
    size_t index = 0;
    auto [end, error] = std::from_chars(inside.data(), inside.data() + inside.size(), index);
    std::string_view rest = inside.substr(end - inside.data());
    // Nothing here makes FormatArguments copy the brace as it stands, as with {5} when there are
    // two arguments.
    if (error != std::errc{} || index >= arguments.size() || !(rest.empty() || rest[0] == ':')) return {};
    const FormatArgument& argument = arguments.begin()[index];
    // A pattern is ignored for arguments that are not numbers, and also for a bool, whose text
    // "True" does not parse.
    auto number = argument.isNumber && !rest.empty() ? ParseNumber(argument.text) : std::nullopt;
    return number ? FormatNumber(*number, rest.substr(1)).value_or(argument.text) : argument.text;
}

}  // namespace

std::optional<std::string> FormatNumber(double number, std::string_view pattern) {
    auto style = ReadNumberStyle(pattern);
    if (!style) return {};
    double scaled = std::abs(number) * std::pow(10.0, double(style->mostDecimals + (style->percent ? 2 : 0)));
    // Phrased as a negation so that NaN leaves here too. The bound keeps llround within the range
    // of long long.
    if (!(scaled < 9e18)) return ToText(number);
    long long rounded = std::llround(scaled + 1e-9);  // 1.005 × 100 falls just short of its half

    // Zero starts as no digits at all, so the padding alone decides what is shown. 0.05 by "0.00"
    // is scaled to 5 and padded to "005", which splits into "0" and "05". The padding also
    // guarantees enough digits for the decimals cut off next.
    std::string whole = rounded ? ToText(rounded) : "";
    size_t digits = style->wholeDigits + style->mostDecimals;
    if (whole.size() < digits) whole.insert(0, digits - whole.size(), '0');
    std::string decimals = whole.substr(whole.size() - style->mostDecimals);
    whole.resize(whole.size() - decimals.size());
    while (decimals.size() > style->fewestDecimals && decimals.back() == '0') decimals.pop_back();
    // Commas go in from the right, so positions further left stay valid: 1234567 becomes 1234,567
    // and then 1,234,567.
    for (size_t at = whole.size(); style->grouped && at > 3; at -= 3) whole.insert(at - 3, ",");

    // What rounds to zero loses its sign: -0.001 by "0.00" is 0.00.
    std::string text = number < 0 && rounded ? "-" + whole : whole;
    if (!decimals.empty()) text += "." + decimals;
    return style->percent ? text + "%" : text;
}

std::string FormatArguments(std::string_view pattern, std::initializer_list<FormatArgument> arguments) {
    std::string result;
    while (!pattern.empty()) {
        size_t close = pattern[0] == '{' ? pattern.find('}') : pattern.npos;
        auto filled =
            close == pattern.npos ? std::nullopt : FillPlaceholder(pattern.substr(1, close - 1), arguments);
        if (filled) {
            result += *filled;
            pattern.remove_prefix(close + 1);
            continue;
        }
        result += pattern[0];
        // Doubled braces get here because "{{0}}" offers "{0" as a placeholder, which has no index
        // and fails.
        pattern.remove_prefix(pattern.starts_with("{{") || pattern.starts_with("}}") ? 2 : 1);
    }
    return result;
}
