#pragma once

#include "engine/ui/Control.h"

// Something to press.
class Button : public Control, public PointerClick {
public:
    Event<> clicked;

    void Click();  // the same as the player's

    std::string Label() const;
    void SetLabel(std::string label);  // adds the text when there is none
    std::string Term() const;
    void SetTerm(std::string term);  // a label that follows the language

    void OnPointerClick(const PointerEvent&) override { Click(); }
    void OnConfirm() override;

protected:
    void MakeParts() override;
};
