/*
 * Holds an on/off state, shows it by enabling a mark and tells listeners about changes. Clicks and
 * confirms go through Flip, which asks CanInteract, while SetOn doesn't ask. SetOnSilently changes
 * state and mark without events, and is also how reflection sets the on property. The label is
 * kept in a child Text, not in a field here.
 */
#include "engine/ui/Toggle.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "engine/ui/Look.h"
#include "engine/ui/Text.h"

void Toggle::SetOn(bool newOn) {
    if (on == newOn) return;
    // State and mark are up to date before a listener hears of it.
    SetOnSilently(newOn);
    (on ? turnedOn : turnedOff).Raise();
    changed.Raise(newOn);
}

void Toggle::SetOnSilently(bool newOn) {
    on = newOn;
    ShowMark();
}

void Toggle::Flip() {
    if (CanInteract()) SetOn(!on);
}

void Toggle::OnConfirm() {
    if (TakeConfirm()) Flip();
}

void Toggle::ShowMark() {
    if (mark) mark->SetEnabled(on);
}

void Toggle::OnStart() {
    Control::OnStart();
    ShowMark();
}

void Toggle::AnswerEntry() {
    if (!on || !enteredOn.HasListeners()) return Control::AnswerEntry();
    if (enterPunch) PlayPunch(*enterPunch);
    enteredOn.Raise();
}

std::string Toggle::Label() const {
    auto text = object.GetComponentInChildren<Text>(true);
    return text ? text->text.Get() : "";
}

void Toggle::SetLabel(std::string label) {
    auto text = object.GetComponentInChildren<Text>(true);
    // An empty label makes no Text object, but does clear one that exists.
    if (!text && label.empty()) return;
    if (!text) {
        text = Look::AddText(object, "Label", "");
        text->alignment = TextAlignment::Left;
        text->catchesPointer = true;
    }
    text->text = std::move(label);
}

void Toggle::MakeParts() {
    if (mark || graphic || object.GetComponentInChildren<Image>(true)) return;
    float side = std::min(object.GetComponent<Rectangle>()->Height(), 56.0f);
    auto box = Look::AddImage(object, "Box", Look::Shape::Field);
    box->Area().SetAnchors({0, 0.5f}, {0, 0.5f});
    box->Area().SetRelativeSize({side, side});
    box->Area().SetAnchoredPosition({side / 2, 0});
    auto check = Look::AddImage(box->object, "Mark", Look::Shape::Check, Look::INK);
    check->Area().FillParent(6);
    check->catchesPointer = false;
    graphic = box;
    mark = check;
    // A label that is already there moves clear of the box: with a side of 56 it starts at 70.
    if (auto text = object.GetComponentInChildren<Text>(true))
        text->Area().SetOffsets({side + 14, 0}, {0, 0});
}

REFLECT(Toggle) {
    BASE(Control);
    FIELD(changed);
    FIELD(turnedOn);
    FIELD(turnedOff);
    FIELD(enteredOn);
    FIELD(mark);
    PROPERTY(on, IsOn, SetOnSilently);
    PROPERTY(label, Label, SetLabel);
    OPERATION(SetOn);
    OPERATION(SetOnSilently);
    OPERATION(Flip);
}
