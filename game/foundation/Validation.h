#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "game/backend/RequestTypes.h"

// What may be typed into the account fields and as a drawing's name. Lengths count characters.
namespace Validation {

inline constexpr const char* ERROR_INPUT_NOT_FOUND = "Input not found.";
inline constexpr const char* ERROR_INPUT_NOT_VALID = "{0} is not valid";
inline constexpr const char* ERROR_INPUT_BLANK = "{0} is blank";
inline constexpr const char* ERROR_INPUT_MIN = "{0} does not meet minimum requirements ({1}).";
inline constexpr const char* ERROR_INPUT_MAX = "{0} is too long, max length is {1}.";
inline constexpr const char* ERROR_INPUT_PASSWORD_DOES_NOT_MATCH = "Password and Confirmation do not match";

inline constexpr int USERNAME_REQUIREMENT_PLAYFAB_MIN = 3, USERNAME_REQUIREMENT_MAX = 30;
inline constexpr int PASSWORD_REQUIREMENT_PLAYFAB_MIN = 6, PASSWORD_REQUIREMENT_PLAYFAB_MAX = 100;

using Errors = std::vector<std::string>;  // messages for the player
// One of the messages above in the player's language, with the field and its limit filled in.
std::string Describe(std::string_view problem, InputFieldType field = InputFieldType::None, int limit = 0);

std::map<InputFieldType, Errors> EmptyErrorDictionary();

bool VerifyUsername(std::string_view name, Errors& errors);
bool VerifyPassword(std::string_view password, Errors& errors);
bool VerifyEmail(std::string_view address);
std::string VerifyDrawingName(std::string_view name);  // without what may not stand in it

}  // namespace Validation
