#pragma once

#include <memory>

#include "engine/core/Component.h"
#include "game/foundation/PalloColors.h"

class Button;
class ColorPicker;
class Image;
class Sprite;

// One colour of the strip, or the eraser. Only owned colours show.
class ColorBuddyButton : public Component {
public:
    PalloColor palloColor = PalloColor::None;  // None: the eraser
    Color color = Color::White;
    bool collected = false;
    Ref<Image> bgImage, iconImage, selectedImage, outlineImage;
    Ref<Button> button;
    std::shared_ptr<Sprite> eraserSprite;

    void Setup(Ref<ColorPicker> picker, PalloColor newColor, bool collect);
    void Select(bool selected);

    void OnCreate() override;

private:
    void SetupAsEraser();
};
