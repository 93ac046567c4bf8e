/*
 * Builds the row of palette buttons once the player data has loaded, and keeps its mark in step
 * with the picker. A click goes to the picker first, and the mark follows what the picker then
 * reports.
 */
#include "game/drawing/ColorPaletteController.h"

#include "engine/core/Reflection.h"
#include "engine/ui/LayoutGroup.h"
#include "game/drawing/ColorPaletteButton.h"
#include "game/drawing/ColorPicker.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ColorPaletteController) {
    FIELD(layoutContainer);
    FIELD(picker);
    FIELD(paletteButtonPrefab);
    FIELD(ColorWheelButton);
}

void ColorPaletteController::OnStart() {
    PlayerData::Instance()
        .playerDataLoaded.AsStream()
        .First([](bool loaded) { return loaded; })
        .Subscribe(this, [this](bool) { Initialize(); });
}

void ColorPaletteController::Initialize() {
    if (!paletteButtonPrefab) return;
    // The outer loop sets the order of the row; a palette without colours gets no button.
    for (ColorPaletteType palette : PalloColors::paletteOrder)
        for (auto& one : PalloColors::palettes)
            if (one.type == palette && !one.colors.empty()) SetupPalette(palette);
    if (!picker) return;
    // Lets the picker move the mark itself when it changes palette by colour.
    picker->paletteController = this;
    SelectColorPalette(picker->PaletteType(), true);  // the player has a colour already: it only gets marked
    if (!ColorWheelButton) return;
    // The wheel joins after the marking and without Setup, so its palette is the one its template
    // carries.
    auto wheel = ColorWheelButton->Instantiate(&layoutContainer->object)->GetComponent<ColorPaletteButton>();
    if (wheel) colorPalettes.push_back(wheel);
}

Ref<ColorPaletteButton> ColorPaletteController::SetupPalette(ColorPaletteType palette) {
    auto made = paletteButtonPrefab->Instantiate(&layoutContainer->object);
    made->SetActive(true);
    auto button = made->GetComponent<ColorPaletteButton>();
    colorPalettes.push_back(button);
    button->Setup(this, palette);
    return button;
}

void ColorPaletteController::SelectColorPalette(ColorPaletteType palette, bool fromColorPicker) {
    if (picker && !fromColorPicker) {
        // The picker refuses a palette of which the player owns nothing, and turns None into a
        // default. Marking the requested one could then point at the wrong button.
        picker->SetPalette(palette);
        palette = picker->PaletteType();  // it may have kept its own
    }
    for (auto& button : colorPalettes)
        if (button) button->Select(button->palette == palette);
}

void ColorPaletteController::SelectColor(PalloColor color) {
    if (picker) picker->SetPaletteByColor(color);
}
