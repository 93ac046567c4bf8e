#pragma once

#include <string>

#include "engine/ui/Control.h"

class Text;

ENUM(InputKind, Standard, Email, Masked)

// A line to write into.
class InputField : public Control, public PointerClick {
public:
    Event<std::string> changed;
    Event<std::string> ended;  // editing is over: confirmed, or something else was selected
    Event<std::string> selected;
    Ref<Text> shownText, hint;  // the hint shows while nothing is written

    InputKind kind = InputKind::Standard;
    int limit = 0;  // in characters; 0: none

    const std::string& Value() const { return value; }
    void SetValue(std::string value);  // tells when it is another one
    void SetValueSilently(std::string value);
    std::string Hint() const;

    void Activate();  // as if the player had chosen it
    void Deactivate();
    bool IsEditing() const { return editing; }

    void OnStart() override;
    void OnFrame() override { TakeKeys(); }
    void OnDisable() override;
    void OnSelect(bool byMove) override;
    void OnDeselect() override;
    void OnPointerClick(const PointerEvent&) override;
    void OnConfirm() override;
    bool OnMove(Vector2 direction) override;

protected:
    void MakeParts() override;

private:
    template <class>
    friend class TypeBuilder;

    std::string Allowed(std::string_view text) const;
    void BeginEditing();
    bool Erases(std::string_view key);
    void TakeKeys();
    void ShowValue();

    std::string value, hintText;
    size_t caret = 0;  // in characters
    bool editing = false;
    int keysTaken = -1;  // in which frame
    float repeatAt = 0;
    Ref<Graphic> caretLine;
};
