/*
 * Makes a text red and blinking on request and later gives it back its own colour.
 */
#include "game/menus/widgets/HighlightUI.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Text.h"

REFLECT(HighlightUI) {
    FIELD(text);
    OPERATION(Highlight);
}

void HighlightUI::OnCreate() {
    // Read once, so a colour set later is lost when a highlight ends.
    if (text) defaultColor = text->color;
}

void HighlightUI::Highlight(bool on) {
    if (!text) return;
    text->color = on ? Color::Red : defaultColor;
    if (on)
        Blink();
    else
        EndBlink();
}

void HighlightUI::Blink() {
    alphaTween.Cancel();
    alphaTween =
        Tween::Value(this, 1.0f, 0.0f, 1, [this](float alpha) { SetAlpha(alpha); }).Yoyo().OfInterface();
}

void HighlightUI::EndBlink() {
    if (!alphaTween.Running()) return;
    // The fade may stop halfway, so full alpha is put back.
    alphaTween.Cancel();
    SetAlpha(1);
}

void HighlightUI::SetAlpha(float alpha) {
    if (text) text->color = WithAlpha(text->color, alpha);
}
