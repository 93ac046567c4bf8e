/*
 * Gives the tabs at the book's edge their look, place and reaction to a press. SetType comes
 * first, since the colours, name and index follow from it; Refresh then puts a tab at its index
 * among its siblings. The look is one number, bgIndex, that picks a matching pair from
 * insertSprites and backgroundSprites and can be copied from another tab. A placeholder holds a
 * place in a column as long as no other tab of its type is there.
 */
#include "game/sketchbook/spreads/SketchbookTab.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/Constants.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/SketchbookParts.h"

REFLECT(SketchbookTabBase) {
    FIELD(text);
    FIELD(button);
    FIELD(bgImage);
    FIELD(bgInsertImage);
    FIELD(image);
    FIELD(imageDefaultColor);
    FIELD(activeTabDefaultColor);
    FIELD(inactiveTabDefaultColor);
    FIELD(inactiveColorAlpha);
    FIELD(insertSprites);
    FIELD(backgroundSprites);
    OPERATION(TabPressed);
}

REFLECT(SketchbookTab) {
    BASE(SketchbookTabBase);
    FIELD(type);
    FIELD(glowBackground);
}

REFLECT(SketchbookTabPlaceholder) { BASE(SketchbookTab); }

REFLECT(SketchbookTabBlueprint) {
    BASE(SketchbookTabBase);
    FIELD(type);
}

REFLECT(SketchbookSectionTabs) {}

REFLECT(SketchTabs) {
    FIELD(type);
    FIELD(sketchDrawingType);
    FIELD(bgSelect);
    FIELD(bgDeselect);
    FIELD(messageAlert);
    FIELD(text);
}

// The index must not be negative, as the cast would turn it into a huge number.
void SketchbookTabBase::Refresh() { object.SetSiblingIndex(size_t(index)); }

void SketchbookTabBase::SetActive(bool active) {
    isTabActive = active;
    // Without a background the tab just remembers its state and keeps its colours.
    if (!bgImage) return;
    bgImage->color = Color::White;
    if (bgInsertImage) bgInsertImage->color = active ? activeTabDefaultColor : inactiveTabDefaultColor;
    if (image) image->color = imageDefaultColor;
}

void SketchbookTabBase::SetLookBasedOnTab(Ref<SketchbookTabBase> tab) {
    // Copying the look lets a tab and its placeholder appear as the same slip of paper.
    SetImageIndex(tab ? tab->bgIndex : RandomizeSprite());
}

void SketchbookTabBase::SetTabColours() {
    inactiveTabDefaultColor = GetBackgroundColor();
    inactiveTabDefaultColor.a = inactiveColorAlpha;
}

void SketchbookTabBase::SetImageIndex(int imageIndex) {
    // The index has to fit both lists: with 4 inserts and 3 backgrounds, 3 is ignored and the old
    // look stays. A negative index sets bgIndex to 0 but leaves the sprites alone.
    if (imageIndex >= int(std::min(insertSprites.size(), backgroundSprites.size()))) return;
    bgIndex = std::max(imageIndex, 0);
    if (imageIndex < 0) return;
    if (bgInsertImage) bgInsertImage->sprite = insertSprites[imageIndex];
    if (bgImage) bgImage->sprite = backgroundSprites[imageIndex];
}

int SketchbookTabBase::RandomizeSprite() const {
    // For an empty list the 0 is harmless, because SetImageIndex turns it away.
    return insertSprites.empty() ? 0 : Random::Range(0, int(insertSprites.size()));
}

void SketchbookTabBase::SetSprite(std::shared_ptr<Sprite> sprite) {
    if (image) image->sprite = std::move(sprite);
}

std::shared_ptr<Sprite> SketchbookTabBase::GetSprite() const { return image ? image->sprite.Get() : nullptr; }

void SketchbookTabBase::FlipHorizontal() {
    if (bgImage) bgImage->transform.SetLocalScale({-1, 1, 1});
}

void SketchbookTabBase::FlipReset() {
    if (bgImage) bgImage->transform.SetLocalScale(Vector3::One);
}

void SketchbookTab::SetType(SketchbookTabType newType, int newIndex, Ref<SketchbookTabBase> looksLike) {
    // Set before anything else, because GetBackgroundColor reads it further down. Unlike in the
    // base class, text and bgInsertImage must exist here.
    type = newType;
    index = newIndex;
    object.name = ToText(type) + "Tab";
    text->term = "Enumerations/SketchbookTabType_" + ToText(type);
    SetSprite(Constants::GetSprite(type));
    activeTabDefaultColor = inactiveTabDefaultColor = GetBackgroundColor();
    bgInsertImage->color = GetBackgroundColor();

    auto area = GetComponent<Rectangle>();
    float width = Constants::GetTabTypeSize(type);
    area->SetSize({width, area->Height()});
    // The words get half the width of the tab, so 200 leaves them 100. Both heights stay as they
    // were.
    text->Area().SetSize({width / 2, text->Area().Height()});
    SetLookBasedOnTab(looksLike);
}

void SketchbookTab::TabPressed() {
    // A press on the open tab does nothing, so the book does not turn to the spread it already
    // shows.
    if (!isTabActive) SketchbookMenu::Instance()->SetTabActive(this);
}

void SketchbookTab::SetActive(bool active) {
    SetShown(glowBackground, active);
    SketchbookTabBase::SetActive(active);
}

Color SketchbookTab::GetBackgroundColor() const { return Constants::GetTypeBackgroundColor(type); }

void SketchbookTabPlaceholder::SetType(SketchbookTabType newType, int newIndex,
                                       Ref<SketchbookTabBase> looksLike) {
    type = newType;
    index = newIndex;
    object.name = ToText(type) + "TabPlaceholder";
    SetLookBasedOnTab(looksLike);
}

void SketchbookTabPlaceholder::Refresh() {
    // The placeholder is a SketchbookTab too and would find itself, hence the first test. Tabs
    // that are switched off count as well.
    bool tabIsHere =
        std::ranges::any_of(object.Parent()->GetComponentsInChildren<SketchbookTab>(true),
                            [this](auto& tab) { return tab.Get() != this && tab->type == type; });
    object.SetActive(!tabIsHere);
    // Takes its place in the order only while it is shown.
    if (!tabIsHere) SketchbookTab::Refresh();
}

void SketchbookTabBlueprint::SetType(BlueprintType newType, int newIndex) {
    type = newType;
    index = newIndex;
    object.name = ToText(type) + "Tab";
    // The function reads type when it is called, so the words follow a later SetType.
    if (text) text->SetWords([this] { return Format(Localization::Get("Sketches/BlueprintTab"), type); });
}

void SketchTabs::OnCreate() { SetShown(messageAlert, false); }

void SketchTabs::SetSelected(bool isSelected) {
    SetShown(bgSelect, isSelected);
    SetShown(bgDeselect, !isSelected);
}
