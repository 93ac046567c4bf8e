/*
 * Checks the fields of a form and collects the problems of each under its type. VerifyInputFields
 * calls one check for each type that the form contains, and skips the others. Each check adds to
 * the list it is given and returns whether the field passed; a field that is listed but null fails
 * as not found.
 */
#include "game/menus/InputButton.h"

#include "engine/core/Reflection.h"
#include "engine/ui/InputField.h"

REFLECT(InputButton) {}

// Returns false so that a check can record its problem and fail in one statement.
static bool RejectInput(Validation::Errors& errors, const char* problem,
                        InputFieldType field = InputFieldType::None) {
    errors.push_back(Validation::Describe(problem, field));
    return false;
}

bool InputButton::VerifyInputFields(const Inputs& inputs, std::map<InputFieldType, Errors>& errors) const {
    using enum InputFieldType;
    bool valid = true;
    // Joined with &= so that a bad username does not keep the email from being checked. Asking for
    // errors[Username] creates its list even when nothing is wrong, so go by the result and not by
    // which keys exist.
    if (inputs.contains(Username)) valid &= VerifyUsernameInputField(inputs.at(Username), errors[Username]);
    if (inputs.contains(Email)) valid &= VerifyEmailInputField(inputs.at(Email), errors[Email]);
    Ref<InputField> password = inputs.contains(Password) ? inputs.at(Password) : nullptr;
    // A refused password ends the check here, and the confirmation is not compared with it.
    if (inputs.contains(Password) && !VerifyPasswordInputField(password, errors[Password])) return false;
    if (inputs.contains(ConfirmPassword))
        valid &=
            VerifyConfirmPasswordInputField(password, inputs.at(ConfirmPassword), errors[ConfirmPassword]);
    return valid;
}

bool InputButton::VerifyUsernameInputField(Ref<InputField> input, Errors& errors) const {
    if (!input) return RejectInput(errors, Validation::ERROR_INPUT_NOT_FOUND);
    return Validation::VerifyUsername(input->Value(), errors);
}

bool InputButton::VerifyEmailInputField(Ref<InputField> input, Errors& errors) const {
    if (!input) return RejectInput(errors, Validation::ERROR_INPUT_NOT_FOUND);
    if (Validation::VerifyEmail(input->Value())) return true;
    // VerifyEmail only says yes or no, so the reason is chosen here: blank for empty text, not
    // valid for the rest.
    const char* problem =
        input->Value().empty() ? Validation::ERROR_INPUT_BLANK : Validation::ERROR_INPUT_NOT_VALID;
    return RejectInput(errors, problem, InputFieldType::Email);
}

bool InputButton::VerifyPasswordInputField(Ref<InputField> input, Errors& errors) const {
    if (!input) return RejectInput(errors, Validation::ERROR_INPUT_NOT_FOUND);
    return Validation::VerifyPassword(input->Value(), errors);
}

bool InputButton::VerifyConfirmPasswordInputField(Ref<InputField> password, Ref<InputField> confirm,
                                                  Errors& errors) const {
    // The password is null when the form has no such field, so a confirmation alone fails.
    if (!password || !confirm) return RejectInput(errors, Validation::ERROR_INPUT_NOT_FOUND);
    if (password->Value() == confirm->Value()) return true;
    return RejectInput(errors, Validation::ERROR_INPUT_PASSWORD_DOES_NOT_MATCH);
}
