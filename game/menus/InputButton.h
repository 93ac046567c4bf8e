#pragma once

#include <map>

#include "game/foundation/ValidatedBehaviour.h"
#include "game/foundation/Validation.h"

class InputField;

// A button that sends a form, and first checks what the player wrote into it.
class InputButton : public ValidatedBehaviour {
public:
    using Inputs = std::map<InputFieldType, Ref<InputField>>;
    using Errors = Validation::Errors;

    // Those that the form has; each adds its messages to the list of its own kind.
    virtual bool VerifyInputFields(const Inputs& inputs, std::map<InputFieldType, Errors>& errors) const;
    virtual bool VerifyUsernameInputField(Ref<InputField> input, Errors& errors) const;
    virtual bool VerifyEmailInputField(Ref<InputField> input, Errors& errors) const;
    virtual bool VerifyPasswordInputField(Ref<InputField> input, Errors& errors) const;
    virtual bool VerifyConfirmPasswordInputField(Ref<InputField> password, Ref<InputField> confirm,
                                                 Errors& errors) const;
};
