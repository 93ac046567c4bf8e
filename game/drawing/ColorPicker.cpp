/*
 * Fills the strip with the colours of one palette and hands the picked one to whoever draws.
 * SetPalette and SetPaletteByColor do nothing until SetPlayerDefaults has set ready. SetPalette
 * rebuilds the strip and picks its first colour; a choice by colour goes through it and then looks
 * for the matching button. A picked button ends in SetSelectedColor, which tells the drawing side
 * and dyes the images, while ShowMix and ShowPattern change only the look.
 */
#include "game/drawing/ColorPicker.h"

#include "engine/core/Reflection.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"
#include "game/backend/PlayerTitleData.h"
#include "game/drawing/ColorBuddyButton.h"
#include "game/drawing/ColorPaletteController.h"
#include "game/drawing/DrawingManager.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/PlayerData.h"

REFLECT(ColorPicker) {
    FIELD(scrollView);
    FIELD(layoutContainer);
    FIELD(scrollButton);
    FIELD(scrollArrow);
    FIELD(colorButtonPrefab);
    FIELD(imagesToColor);
    OPERATION(SetPalette);
    OPERATION(SetPlayerDefaults);
    OPERATION(AddEraser);
}

static const std::vector<PalloColor>& ColorsOf(ColorPaletteType type) {
    // Static because a reference to it is returned, which must outlive the call.
    static const std::vector<PalloColor> NONE;
    for (auto& palette : PalloColors::palettes)
        if (palette.type == type) return palette.colors;
    return NONE;
}

static bool IsOffered(PalloColor color) {
    return PalloColors::GetPaletteByColor(color) != ColorPaletteType::None &&
           PlayerData::Instance().DoesPlayerHave(color);
}

// Goes by the palette's own order. None means that the player owns nothing of it, which SetPalette
// takes as a refusal.
PalloColor ColorPicker::FirstOf(ColorPaletteType palette) {
    auto& colors = ColorsOf(palette);
    auto owned = std::ranges::find_if(
        colors, [](PalloColor color) { return PlayerData::Instance().DoesPlayerHave(color); });
    return owned == colors.end() ? PalloColor::None : *owned;
}

void ColorPicker::OnCreate() {
    if (scrollButton) scrollButton->clicked.AddListener(this, [this](auto&) { ScrollToEnd(); });
    if (scrollView)
        scrollView->changed.AddListener(this, [this](Vector2 position) { CheckScroll(position); });
}

void ColorPicker::OnStart() {
    PlayerTitleData::Instance()
        .dataLoaded.AsStream()
        .First([](bool loaded) { return loaded; })
        .Subscribe(this, [this](bool) {
            if (!ready) SetPlayerDefaults();  // whoever shows it may have come first
        });
}

void ColorPicker::OnDestroy() {
    // Another picker may have taken the place by now, and its entry must stay.
    if (instance == Ref<ColorPicker>(this)) instance = nullptr;
}

// Only the address is kept, so the owner has to tell whether the interface still exists;
// SetSelectedColor asks it before each use.
void ColorPicker::SetColorPickerInterface(IColorPicker& picker, Owner owner) {
    colorPickerControl = &picker;
    controlOwner = owner;
}

void ColorPicker::SetPlayerDefaults() {
    // Comes first, or the calls below would return without doing anything.
    ready = true;
    auto stored = PlayerTitleData::Instance().TryGetPlayerTitleData(
        PlayerTitleData::PlayerTitleData_Key_LastColorPicked);
    // A missing or unknown name becomes None instead of failing.
    auto color = ParseEnum<PalloColor>(stored.value_or("")).value_or(PalloColor::None);
    if (IsOffered(color))
        SetPaletteByColor(color);
    else
        SetPalette(PalloColors::defaultRararadiPalette);
    MarkPalette();
}

void ColorPicker::GoOnWith(PalloColor color) {
    // A colour that is not on offer gives way to the last one picked; the strip is set up anew in
    // both cases.
    SetPaletteByColor(IsOffered(color) ? color : selectedPalloColor);
    MarkPalette();
}

void ColorPicker::MarkPalette() {
    // With true the controller only marks. Otherwise it would call SetPalette again and replace
    // the chosen colour with the palette's first.
    if (paletteController) paletteController->SelectColorPalette(paletteType, true);
}

// Palettes.

void ColorPicker::SetPaletteByColor(PalloColor color) {
    if (!ready) return;
    if (color == PalloColor::None) return SetPalette(ColorPaletteType::None);
    auto palette = PalloColors::GetPaletteByColor(color);
    if (palette == ColorPaletteType::None) return;
    // The palette must come first, because SelectColor searches only the buttons now in the strip.
    SetPalette(palette);
    SelectColor(PalloColors::GetColorFromEnum(color));
}

// A palette of which the player owns nothing leaves everything as it is.
void ColorPicker::SetPalette(ColorPaletteType palette) {
    if (!ready) return;
    // None stands for the second palette in the order, so that list needs at least two entries.
    if (palette == ColorPaletteType::None) palette = PalloColors::paletteOrder[1];
    if (FirstOf(palette) == PalloColor::None) return;

    // Also those that were put there while nobody saw the picker.
    for (auto& button : layoutContainer->object.GetComponentsInChildren<ColorBuddyButton>(true))
        if (button->palloColor != PalloColor::None) button->object.SetActive(false);
    for (PalloColor color : ColorsOf(palette)) SetupColor(color);
    // Without true only active buttons are gathered, so colours that Setup has just hidden drop
    // out.
    colorButtons = layoutContainer->object.GetComponentsInChildren<ColorBuddyButton>();
    paletteType = palette;
    // The eraser sits at the front, and a change of palette should pick a colour, not the eraser.
    auto first = std::find_if(colorButtons.begin(), colorButtons.end(),
                              [](auto& button) { return button->palloColor != PalloColor::None; });
    if (first != colorButtons.end()) SelectColor(*first);
    if (scrollView) scrollView->SetPosition({});
    // The new palette may be longer or shorter, so whether it can scroll is worked out again.
    UpdateScrollButtons();
}

Ref<ColorBuddyButton> ColorPicker::MakeButton() {
    auto made = colorButtonPrefab->Instantiate(&layoutContainer->object);
    made->SetActive(true);
    return made->GetComponent<ColorBuddyButton>();
}

void ColorPicker::SetupColor(PalloColor color) {
    Ref<ColorBuddyButton> button;
    // Hidden buttons count too, so a colour seen before gets its old button back and not a second
    // one.
    for (auto& one : layoutContainer->object.GetComponentsInChildren<ColorBuddyButton>(true))
        if (one->palloColor == color) button = one;
    if (!button) button = MakeButton();
    button->object.SetSiblingIndex(layoutContainer->object.ChildCount() - 1);  // in the palette's order
    button->Setup(this, color, PlayerData::Instance().DoesPlayerHave(color));
}

void ColorPicker::AddEraser() {
    auto button = MakeButton();
    button->Setup(this, PalloColor::None, true);
    // Added by hand, as the list is otherwise gathered only in SetPalette.
    colorButtons.push_back(button);
}

// Picking.

void ColorPicker::SelectColor(Ref<ColorBuddyButton> button) {
    SetSelectedColor(button->palloColor, button->color);
    Mark(button);
}

void ColorPicker::Mark(Ref<ColorBuddyButton> button) {
    for (auto& one : colorButtons)
        if (one) one->Select(one == button);
}

// The selected name stays as it was, so SaveLastColorPicked still stores the last colour picked
// from a button.
void ColorPicker::ShowMix(Color mix) {
    Mark({});
    ShowColor(mix);
}

// The white parts of a picture, dyed.
static std::shared_ptr<Sprite> DyedWith(const Texture& pattern, const Sprite& shape) {
    constexpr float SHOWN = 0.5f;  // of the pattern; all of it would be too fine
    Rect part = shape.part;
    int width = int(part.width), height = int(part.height);
    auto picture = std::make_shared<Texture>(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            // A share of the picture's size, not a pixel: in a part 100 wide, x = 50 gives 0.5 and
            // samples the pattern at 0.25.
            Vector2 share{float(x) / part.width, float(y) / part.height};
            // The sprite may be a part of a larger texture, so its corner is added for reading,
            // while the new picture starts at 0.
            Color white = shape.texture->GetPixel(int(part.x) + x, int(part.y) + y);
            picture->SetPixel(x, y, white * pattern.Sample(share * SHOWN));
        }
    return Sprite::Create(picture);
}

void ColorPicker::ShowPattern(const Texture& pattern) {
    // Must come before the loop, since it clears the override sprites. White leaves the pattern's
    // own colours untinted.
    ShowMix(Color::White);
    // Dyes the image's own sprite, not its override, so patterns do not pile up on each other.
    for (auto& image : imagesToColor)
        if (image && image->sprite.Get()) image->overrideSprite = DyedWith(pattern, *image->sprite.Get());
}

void ColorPicker::SelectColor(Color color) {
    if (colorButtons.empty())
        return ChannelLogger::LogChannel("Achievement", LogSeverity::Warning,
                                         "ColorPicker.SelectColor colorbuttons have no buttons");
    auto found = std::find_if(colorButtons.begin(), colorButtons.end(),
                              [&](auto& button) { return button->color == color; });
    // If no button has exactly this colour, the first in the list is taken.
    SelectColor(found == colorButtons.end() ? colorButtons.front() : *found);
}

void ColorPicker::SetSelectedColor(PalloColor name, Color color) {
    selectedPalloColor = name;
    // A control whose owner is gone is passed over, and the colour goes to the DrawingManager
    // instead.
    if (colorPickerControl && !controlOwner.IsGone())
        colorPickerControl->SetColor(color);
    else if (auto manager = DrawingManager::instance)
        manager->SetColor(color);
    ShowColor(color);
}

void ColorPicker::ShowColor(Color color) {
    for (auto& image : imagesToColor) {
        if (!image) continue;
        image->color = color;
        // Takes off a pattern that ShowPattern may have left, which would otherwise still cover
        // the image.
        image->overrideSprite = nullptr;
    }
}

void ColorPicker::SaveLastColorPicked() {
    // Stored as the name that SetPlayerDefaults parses back.
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(
        PlayerTitleData::PlayerTitleData_Key_LastColorPicked, ToText(selectedPalloColor));
}

// Scrolling.

bool ColorPicker::CanScroll() const { return scrollView && scrollView->HandleShare().x < 1; }

// Jumps to the opposite end: from the start to 1, otherwise back to 0.
void ColorPicker::ScrollToEnd() { scrollView->SetPosition({atStart ? 1.0f : 0.0f, 0}); }

void ColorPicker::CheckScroll(Vector2 position) {
    // Between the ends the arrow keeps its direction: 0.4 changes nothing, while 1 turns it round
    // and 0 turns it back.
    if (position.x > 0 && position.x < 1) return;
    atStart = position.x <= 0;
    UpdateScrollButtons();
}

void ColorPicker::UpdateScrollButtons() {
    if (!scrollButton) return;
    scrollButton->object.SetActive(CanScroll());
    // A negative width mirrors the arrow, so one picture serves both directions.
    if (scrollArrow) scrollArrow->transform.SetLocalScale({atStart ? 1.0f : -1.0f, 1, 1});
}
