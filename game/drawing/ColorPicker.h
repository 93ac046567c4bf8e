#pragma once

#include <memory>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Template.h"
#include "game/drawing/IColorPicker.h"
#include "game/foundation/PalloColors.h"

class Button;
class ColorBuddyButton;
class ColorPaletteController;
class Image;
class LayoutGroup;
class Rectangle;
class ScrollView;
class Texture;

// The strip of colours to draw with: those of one palette that the player owns.
class ColorPicker : public Component {
public:
    static inline Ref<ColorPicker> instance;  // the one that was shown last

    Ref<ScrollView> scrollView;
    Ref<LayoutGroup> layoutContainer;  // holds the colour buttons
    Ref<Button> scrollButton;          // to the strip's other end, when it does not show whole …
    Ref<Rectangle> scrollArrow;        // … and which way that is
    std::shared_ptr<Template> colorButtonPrefab;
    std::vector<Ref<Image>> imagesToColor;  // show the picked colour
    Ref<ColorPaletteController> paletteController;
    Value<bool> ready{false};  // has the player's defaults; there are no palettes before

    static PalloColor FirstOf(ColorPaletteType palette);  // that the player owns; None without any

    // Without one the drawing manager gets the colours.
    void SetColorPickerInterface(IColorPicker& picker, Owner owner);
    void SelectColor(Ref<ColorBuddyButton> button);
    void SelectColor(Color color);
    void SetPalette(ColorPaletteType palette);
    void SetPaletteByColor(PalloColor color);
    void SetPlayerDefaults();
    void GoOnWith(PalloColor color);  // if the player can pick it; else it stays with the picked one
    void ShowMix(Color mix);          // the brush got it elsewhere, and so with a pattern
    void ShowPattern(const Texture& pattern);
    void SaveLastColorPicked();
    void AddEraser();

    ColorPaletteType PaletteType() const { return paletteType; }
    PalloColor SelectedPalloColor() const { return selectedPalloColor; }  // None: the eraser
    const std::vector<Ref<ColorBuddyButton>>& Buttons() const { return colorButtons; }

    void OnCreate() override;
    void OnEnable() override { instance = this; }
    void OnStart() override;
    void OnDestroy() override;

private:
    Ref<ColorBuddyButton> MakeButton();
    void SetupColor(PalloColor color);
    void MarkPalette();
    void SetSelectedColor(PalloColor name, Color color);
    void ShowColor(Color color);
    void Mark(Ref<ColorBuddyButton> button);
    bool CanScroll() const;
    void ScrollToEnd();
    void CheckScroll(Vector2 position);
    void UpdateScrollButtons();

    IColorPicker* colorPickerControl = nullptr;
    Owner controlOwner;
    PalloColor selectedPalloColor = PalloColor::None;
    std::vector<Ref<ColorBuddyButton>> colorButtons;
    ColorPaletteType paletteType = ColorPaletteType::None;
    bool atStart = true;  // the arrow points towards the end
};
