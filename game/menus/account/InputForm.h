#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "game/menus/InputButton.h"

class Template;
class Text;

// A field of a form with its label.
class InputDetail : public ValidatedBehaviour {
public:
    Ref<Text> label, input_placeholder, input_text;
    Ref<InputField> input;

    void SetName(const std::string& newName);
    void SetType(InputFieldType type);
    void SetError(bool error);

protected:
    bool ValidateComponents(bool valid) override;
    void ValidateOnCreate() override;

private:
    Color ink;  // of the words while nothing is wrong
};

// A line that says what is wrong with a field.
class InputError : public Component {
public:
    Ref<Text> text;  // else the one on this object

    void SetError(const std::string& message);
    void OnCreate() override;
};

// The fields of a panel and the lines below them, as children of its object.
class InputForm : public Component {
public:
    std::shared_ptr<Template> inputDetailPrefab, inputErrorPrefab;
    Ref<Text> answer;               // what the service has said to the last request
    Subject<InputFieldType> typed;  // a field's text has changed

    void SetupInputs(const std::vector<InputFieldType>& types);  // only these, in this order; texts stay
    InputButton::Inputs Inputs() const;
    void ClearOtherInputs(InputFieldType kept);  // silently

    // Has the button check these fields, and shows what it finds in place of what it found before.
    bool Verify(const InputButton& button, const InputButton::Inputs& checked);
    void ClearInputErrors();
    void ShowAnswer(const std::string& term);

private:
    void SetupInput(InputFieldType type);

    std::map<InputFieldType, Ref<InputDetail>> inputs;
    std::vector<Ref<InputError>> errorLines;
};
