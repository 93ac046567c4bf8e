#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/foundation/PalloColors.h"

class Button;
class ColorPaletteController;
class Image;
class Sprite;

// One palette of the row, or the way to the colour wheel.
class ColorPaletteButton : public Component {
public:
    ColorPaletteType palette = ColorPaletteType::None;
    Ref<Image> bgImage, paletteImage, selectedImage;
    Ref<Image> paint;  // what one gets from it: the swatch is a colour that the player may not own yet
    Ref<Button> button;
    std::shared_ptr<Sprite> defaultSprite, bwSprite, specialSprite;

    void Setup(Ref<ColorPaletteController> controller, ColorPaletteType newPalette);
    void Select(bool selected);
    void ShowColorWheel();

    void OnCreate() override;

private:
    void SetSprite();
};
