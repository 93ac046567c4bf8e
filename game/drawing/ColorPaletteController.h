/*
 * Declares the link between the row of palettes and the picker, each of which can change the
 * palette.
 */
#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Template.h"
#include "game/foundation/PalloColors.h"

class ColorPaletteButton;
class ColorPicker;
class LayoutGroup;

// The row of palettes, with the colour wheel at its end.
class ColorPaletteController : public Component {
public:
    Ref<LayoutGroup> layoutContainer;
    // Without it Initialize stops after the palette buttons, so nothing is marked and no wheel is
    // added.
    Ref<ColorPicker> picker;
    std::shared_ptr<Template> paletteButtonPrefab, ColorWheelButton;

    void Initialize();
    // The picker passes true, which only moves the mark and keeps the two from calling each other
    // in a circle.
    void SelectColorPalette(ColorPaletteType palette, bool fromColorPicker = false);
    void SelectColor(PalloColor color);
    const std::vector<Ref<ColorPaletteButton>>& Buttons() const { return colorPalettes; }

    void OnStart() override;

protected:
    Ref<ColorPaletteButton> SetupPalette(ColorPaletteType palette);

    std::vector<Ref<ColorPaletteButton>> colorPalettes;
};
