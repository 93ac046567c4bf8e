/*
 * Dresses one button of the colour strip, either as a colour or as the eraser, and reports its
 * clicks to the picker. Setup can run again on the same button; the picker calls Select to move
 * the mark.
 */
#include "game/drawing/ColorBuddyButton.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/drawing/ColorPicker.h"

REFLECT(ColorBuddyButton) {
    FIELD(bgImage);
    FIELD(iconImage);
    FIELD(selectedImage);
    FIELD(outlineImage);
    FIELD(button);
    FIELD(eraserSprite);
}

void ColorBuddyButton::OnCreate() {
    Select(false);
    for (auto& image : {bgImage, iconImage})
        if (image) image->object.SetActive(true);
}

void ColorBuddyButton::Setup(Ref<ColorPicker> picker, PalloColor newColor, bool collect) {
    palloColor = newColor;
    // The picker reuses its buttons, and without this a second Setup would make one click select
    // twice.
    button->clicked.RemoveListeners();
    button->clicked.AddListener(this,
                                [this, picker](auto&) { picker->SelectColor(Ref<ColorBuddyButton>(this)); });
    if (newColor == PalloColor::None) return SetupAsEraser();

    color = PalloColors::GetColorFromEnum(newColor);
    collected = collect;
    ControlColors colors = button->colors;
    colors.normal = colors.highlighted = colors.pressed = colors.selected = color;
    button->colors = colors;
    object.name = "colorBuddyButton_" + ToText(newColor);
    // An inactive button also stays out of the list that the picker gathers in SetPalette.
    object.SetActive(collected);
}

void ColorBuddyButton::SetupAsEraser() {
    color = Color::White;
    collected = true;
    if (iconImage) {
        iconImage->sprite = eraserSprite;
        iconImage->color = Color::White;
    }
    if (outlineImage) outlineImage->object.SetActive(false);
    object.name = "EraserButton";
    // The eraser goes to the front of the strip, before the colours.
    object.SetSiblingIndex(0);
}

void ColorBuddyButton::Select(bool selected) {
    if (selectedImage) selectedImage->object.SetActive(selected);
    if (selected) button->Select();
}
