#pragma once

#include "engine/ui/Control.h"

// A switch.
class Toggle : public Control, public PointerClick {
public:
    Event<bool> changed;
    Event<> turnedOn, turnedOff;
    Event<> enteredOn;  // in place of "entered" while it is on, when somebody listens
    Ref<Graphic> mark;  // shows while it is on

    bool IsOn() const { return on; }
    void SetOn(bool on);
    void SetOnSilently(bool on);
    void Flip();  // the same as the player's click

    std::string Label() const;
    void SetLabel(std::string label);

    void OnStart() override;
    void AnswerEntry() override;
    void OnPointerClick(const PointerEvent&) override { Flip(); }
    void OnConfirm() override;

protected:
    void MakeParts() override;

private:
    void ShowMark();
    bool on = false;
};
