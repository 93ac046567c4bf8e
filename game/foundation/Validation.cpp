/*
 * Checks what is typed into the account fields and turns failures into messages. The username and
 * password checks share VerifyLength, which appends one message through Describe and leaves
 * earlier ones in the list. The email check splits the address into mailbox and domain and only
 * answers yes or no, while a drawing's name is not refused but stripped of characters it may not
 * have.
 */
#include "game/foundation/Validation.h"

#include <algorithm>

#include "engine/core/Text.h"
#include "engine/core/Unicode.h"
#include "engine/data/Localization.h"

namespace Validation {

std::string Describe(std::string_view problem, InputFieldType field, int limit) {
    // Keyed by the text of the messages, so a problem must be one of these six; at() throws for
    // anything else. Without a translation, the English text itself serves as the format.
    static const std::map<std::string_view, const char*> TERMS = {
        {ERROR_INPUT_NOT_FOUND, "Validation/NotFound"},
        {ERROR_INPUT_NOT_VALID, "Validation/NotValid"},
        {ERROR_INPUT_BLANK, "Validation/Blank"},
        {ERROR_INPUT_MIN, "Validation/TooShort"},
        {ERROR_INPUT_MAX, "Validation/TooLong"},
        {ERROR_INPUT_PASSWORD_DOES_NOT_MATCH, "Validation/Mismatch"}};
    return Format(Localization::Find(TERMS.at(problem)).value_or(std::string(problem)),
                  Localization::Find("Validation/Field_" + ToText(field)).value_or(ToText(field)), limit);
}

std::map<InputFieldType, Errors> EmptyErrorDictionary() {
    std::map<InputFieldType, Errors> errors;
    // The index operator alone inserts an empty list, so later lookups find an entry for each
    // field.
    for (auto field : EnumValues<InputFieldType>()) errors[field];
    return errors;
}

static bool VerifyLength(std::string_view text, InputFieldType field, int least, int most, Errors& errors) {
    // Counts characters and not bytes, so an accented letter is not charged twice against the
    // limit.
    int length = int(CountCharacters(text));
    if (length >= least && length <= most) return true;
    if (length == 0)
        errors.push_back(Describe(ERROR_INPUT_BLANK, field));
    else if (length < least)
        errors.push_back(Describe(ERROR_INPUT_MIN, field, least));
    else
        errors.push_back(Describe(ERROR_INPUT_MAX, field, most));
    return false;
}

bool VerifyUsername(std::string_view name, Errors& errors) {
    // A name that is not readable is checked as an empty one, and so reported as blank.
    return VerifyLength(IsReadable(name) ? name : "", InputFieldType::Username,
                        USERNAME_REQUIREMENT_PLAYFAB_MIN, USERNAME_REQUIREMENT_MAX, errors);
}

bool VerifyPassword(std::string_view password, Errors& errors) {
    return VerifyLength(password, InputFieldType::Password, PASSWORD_REQUIREMENT_PLAYFAB_MIN,
                        PASSWORD_REQUIREMENT_PLAYFAB_MAX, errors);
}

// Setting bit 0x20 turns a capital into its small letter, 'A' (0x41) into 'a' (0x61), so one range
// covers both.
static bool IsLetter(char32_t c) { return (c | 0x20) >= 'a' && (c | 0x20) <= 'z'; }
static bool IsLetterOrDigit(char32_t c) { return IsLetter(c) || (c >= '0' && c <= '9'); }
static bool IsNameCharacter(char32_t c) { return c == '-' || c == '.' || IsWordCharacter(c); }

// "like this\"" in quotes; only a quote, a backslash and a line's end need a backslash before them.
static bool IsQuotedMailbox(std::u32string_view name) {
    if (name.size() < 2 || name.front() != '"' || name.back() != '"') return false;
    static constexpr std::u32string_view SPECIAL = U"\"\\\r";
    for (size_t i = 1; i + 1 < name.size(); i++) {
        if (SPECIAL.find(name[i]) == SPECIAL.npos) continue;
        // A backslash must be followed by a special character that is not the closing quote. In
        // "a\" the backslash stands right before the last quote, so the mailbox is refused.
        if (name[i] != '\\' || i + 2 >= name.size() || SPECIAL.find(name[i + 1]) == SPECIAL.npos)
            return false;
        // Steps over the escaped character, which would otherwise be judged as a bare one.
        i++;
    }
    return true;
}

static bool IsMailbox(std::u32string_view name) {
    if (IsQuotedMailbox(name)) return true;
    // Unquoted, a dot may only stand singly between other characters: "a.b" passes, ".a", "a." and
    // "a..b" do not.
    if (name.empty() || name.front() == '.' || name.back() == '.' || name.find(U"..") != name.npos)
        return false;
    static constexpr std::u32string_view SIGNS = U".-!#$%&'*+/=?^_`{|}~";
    return std::ranges::all_of(name,
                               [](char32_t c) { return IsLetterOrDigit(c) || SIGNS.find(c) != SIGNS.npos; });
}

// At least two characters, a dot, and an end of at least two letters, which may have dots between them.
static bool IsDomain(std::u32string_view domain) {
    auto isPart = [](std::u32string_view part, bool (*atEnds)(char32_t), bool (*inside)(char32_t)) {
        return part.size() >= 2 && atEnds(part.front()) && atEnds(part.back()) &&
               std::ranges::all_of(part, inside);
    };
    // Each dot is tried as the split, as the first may not fit. "a.site2.com" fails at the first,
    // with one character before it and a digit after, but passes at the second as "a.site2" and
    // "com".
    for (size_t dot = domain.find('.'); dot != domain.npos; dot = domain.find('.', dot + 1))
        if (isPart(domain.substr(0, dot), IsLetterOrDigit, IsNameCharacter) &&
            isPart(domain.substr(dot + 1), IsLetter, [](char32_t c) { return c == '.' || IsLetter(c); }))
            return true;
    return false;
}

bool VerifyEmail(std::string_view address) {
    std::u32string characters = ToCharacters(address);
    std::u32string_view text = characters;
    // The last @ divides the address, because a quoted mailbox may hold one itself.
    size_t at = text.rfind('@');
    return at != text.npos && IsMailbox(text.substr(0, at)) && IsDomain(text.substr(at + 1));
}

std::string VerifyDrawingName(std::string_view name) {
    std::u32string characters = ToCharacters(name);
    // Nothing is reported, and a name made only of such characters comes back empty.
    std::erase_if(characters, [](char32_t c) { return !IsNameCharacter(c); });
    return FromCharacters(characters);
}

}  // namespace Validation
