/*
 * Shows one palette in the row and passes a click to the controller, which later calls Select on
 * it to set or clear the mark. The same class serves the button that opens the colour wheel.
 */
#include "game/drawing/ColorPaletteButton.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "game/drawing/ColorPaletteController.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/ColorWheel.h"

REFLECT(ColorPaletteButton) {
    FIELD(palette);
    FIELD(bgImage);
    FIELD(paletteImage);
    FIELD(selectedImage);
    FIELD(paint);
    FIELD(button);
    FIELD(defaultSprite);
    FIELD(bwSprite);
    FIELD(specialSprite);
    OPERATION(ShowColorWheel);
}

void ColorPaletteButton::OnCreate() {
    for (auto& image : {bgImage, paletteImage})
        if (image) image->object.SetActive(true);
}

void ColorPaletteButton::Setup(Ref<ColorPaletteController> controller, ColorPaletteType newPalette) {
    palette = newPalette;
    button->clicked.RemoveListeners();
    // The palette is read at the click, not captured, so the member decides.
    button->clicked.AddListener(this, [this, controller](auto&) { controller->SelectColorPalette(palette); });
    object.name = "ColorPaletteButton_" + ToText(newPalette);
    SetSprite();
}

void ColorPaletteButton::SetSprite() {
    if (!paletteImage) return;
    paletteImage->overrideSprite = palette == ColorPaletteType::Special         ? specialSprite
                                   : palette == ColorPaletteType::BlackAndWhite ? bwSprite
                                                                                : defaultSprite;
    auto swatch = PalloColors::paletteColor.find(palette);
    // A palette without a swatch keeps the image's present colour.
    if (swatch != PalloColors::paletteColor.end())
        paletteImage->color = PalloColors::GetColorFromEnum(swatch->second);
}

void ColorPaletteButton::Select(bool selected) {
    if (selectedImage) selectedImage->object.SetActive(selected);
    if (!paint) return;
    // Looked up at each Select, so a colour gained since then shows the next time. If the player
    // owns none of the palette, the paint is hidden.
    PalloColor first = ColorPicker::FirstOf(palette);
    paint->object.SetActive(first != PalloColor::None && palette != ColorPaletteType::BlackAndWhite);
    paint->color = PalloColors::GetColorFromEnum(first);
}

void ColorPaletteButton::ShowColorWheel() {
    // On a button of any other palette this does nothing.
    if (palette != ColorPaletteType::ColorWheel) return;
    // The window may still be closed, so the search takes in inactive objects, and it is the
    // wheel's parent that gets opened.
    if (auto wheel = Find::First<ColorWheel>(true))
        if (auto window = wheel->object.Parent()) window->SetActive(true);
}
