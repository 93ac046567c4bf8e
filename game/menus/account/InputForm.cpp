/*
 * Builds a form's fields and error lines from templates, as children of the form's object.
 * SetupInputs comes first and keeps one InputDetail per field type; changes of text then go out
 * through typed. Verify has a button check the given fields, adds a line for each message and
 * colours the fields concerned, after removing what the last check left.
 */
#include "game/menus/account/InputForm.h"

#include <algorithm>

#include "engine/data/Localization.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/menus/MakePart.h"

REFLECT(InputDetail) {
    FIELD(label);
    FIELD(input);
    FIELD(input_placeholder);
    FIELD(input_text);
}

REFLECT(InputError) { FIELD(text); }

REFLECT(InputForm) {
    FIELD(inputDetailPrefab);
    FIELD(inputErrorPrefab);
    FIELD(answer);
}

bool InputDetail::ValidateComponents(bool valid) {
    valid &= IsSet(label, "label");
    valid &= IsSet(input, "input");
    valid &= IsSet(input_placeholder, "input_placeholder");
    valid &= IsSet(input_text, "input_text");
    return valid;
}

void InputDetail::ValidateOnCreate() {
    // An incomplete field is switched off, and the setup below, which needs its parts, is skipped.
    if (!ValidateComponents(true)) return object.SetActive(false);
    // Taken before any error can colour the text, since SetError(false) returns to it.
    ink = input_text->color;
    input->ended.Subscribe(this, [this](const std::string& text) {
        // A field left empty loses its red; one with text keeps it until the next check.
        if (text.empty()) SetError(false);
    });
}

void InputDetail::SetName(const std::string& newName) {
    label->text = Format(Localization::Get("PlayerInfoPanel/LoginInput_Input"), newName);
    input_placeholder->text = Format(Localization::Get("PlayerInfoPanel/LoginInput_Placeholder"), newName);
}

void InputDetail::SetType(InputFieldType type) {
    using enum InputFieldType;
    object.name = ToText(type) + "InputDetail";
    input->object.name = ToText(type) + "InputField";
    // Types not named here keep the kind that the template has.
    if (type == Email) input->kind = InputKind::Email;
    if (type == Password || type == ConfirmPassword) input->kind = InputKind::Masked;
}

// The label too: a field that is wrong for being empty has no words of its own.
void InputDetail::SetError(bool error) {
    for (auto& words : {input_text, label}) words->color = error ? PalloColors::DamageRed : ink;
}

void InputError::OnCreate() {
    if (!text) text = GetComponent<Text>();
    text->color = PalloColors::DamageRed;
}

void InputError::SetError(const std::string& message) { text->text = message; }

void InputForm::SetupInputs(const std::vector<InputFieldType>& types) {
    // Error lines are children too, so they must go before fields are placed by child index.
    ClearInputErrors();
    // Loops over a copy, because erasing from the map being walked would invalidate the iterator.
    for (auto [type, input] : std::map(inputs)) {
        if (std::ranges::count(types, type)) continue;
        input->object.DestroyNow();
        inputs.erase(type);
    }
    for (auto type : types) SetupInput(type);
}

void InputForm::SetupInput(InputFieldType type) {
    if (type == InputFieldType::None) return;
    // Moving each wanted field to the end in turn gives the wanted order: from Username, Email to
    // Email, Username, Email moves to index 1, then Username does.
    if (inputs.contains(type)) return inputs[type]->object.SetSiblingIndex(object.ChildCount() - 1);
    auto detail = MakePart<InputDetail>(inputDetailPrefab, object);
    if (!detail) return;
    // Without a term for the type, its plain name serves as the label.
    detail->SetName(
        Localization::Find(Constants::Localization_LoginInput + ToText(type)).value_or(ToText(type)));
    detail->SetType(type);
    detail->input->changed.Subscribe(this, [this, type] { typed.Publish(type); });
    inputs[type] = detail;
}

InputButton::Inputs InputForm::Inputs() const {
    InputButton::Inputs fields;
    for (auto& [type, detail] : inputs) fields[type] = detail->input;
    return fields;
}

void InputForm::ClearOtherInputs(InputFieldType kept) {
    for (auto& [type, detail] : inputs)
        if (type != kept) detail->input->SetValueSilently("");
}

bool InputForm::Verify(const InputButton& button, const InputButton::Inputs& checked) {
    ClearInputErrors();
    auto errors = Validation::EmptyErrorDictionary();
    bool valid = button.VerifyInputFields(checked, errors);
    for (auto& [type, messages] : errors) {
        for (auto& message : messages) {
            auto line = MakePart<InputError>(inputErrorPrefab, object);
            // Without a line the message is lost, but the field below still turns red.
            if (!line) continue;
            line->SetError(message);
            errorLines.push_back(line);
        }
        // Errors may name a type that this form lacks; without the test, inputs[type] would insert
        // an empty entry.
        if (!messages.empty() && inputs.contains(type)) inputs[type]->SetError(true);
    }
    return valid;
}

void InputForm::ClearInputErrors() {
    // The list is emptied before the lines are destroyed, so it never holds dead ones.
    for (auto& line : std::exchange(errorLines, {})) line->object.DestroyNow();
    for (auto& [type, detail] : inputs) detail->SetError(false);
    if (answer) answer->text = "";
}

void InputForm::ShowAnswer(const std::string& term) {
    // Stays until ClearInputErrors, which the next check or setup calls.
    if (answer) answer->text = Localization::Get(term);
}
