/*
 * Raises `clicked` for a tap or a confirm, both by way of Click and its check, and keeps its label
 * in the first Text found below it, even an inactive one.
 */
#include "engine/ui/Button.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Image.h"
#include "engine/ui/Look.h"
#include "engine/ui/Text.h"

void Button::Click() {
    if (CanInteract()) clicked.Raise();
}

void Button::OnConfirm() {
    if (TakeConfirm()) Click();
}

std::string Button::Label() const {
    auto text = object.GetComponentInChildren<Text>(true);
    return text ? text->text.Get() : "";
}

// An empty label clears a text that exists but never creates one.
void Button::SetLabel(std::string label) {
    auto text = object.GetComponentInChildren<Text>(true);
    if (!text && label.empty()) return;
    if (!text) {
        text = Look::AddText(object, "Label", "", 12);
        text->bold = true;
    }
    text->text = std::move(label);
}

std::string Button::Term() const {
    auto text = object.GetComponentInChildren<Text>(true);
    return text ? text->term.Get() : "";
}

void Button::SetTerm(std::string term) {
    if (term.empty()) return;
    // Makes sure there is a Text, which the next line relies on. The term is copied here because
    // it is moved afterwards.
    SetLabel(term);
    object.GetComponentInChildren<Text>(true)->term = std::move(term);
}

void Button::MakeParts() {
    // A button that already has a graphic or an image keeps its own look.
    if (graphic || object.GetComponentInChildren<Image>(true)) return;
    auto image = object.AddComponent<Image>();
    image->look = Look::Shape::Button;
    image->color = Look::HONEY;
    graphic = image;
}

REFLECT(Button) {
    BASE(Control);
    FIELD(clicked);
    PROPERTY(label, Label, SetLabel);
    PROPERTY(term, Term, SetTerm);
    OPERATION(Click);
    OPERATION(SetLabel);
}
