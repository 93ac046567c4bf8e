/*
 * Works out the look of one place in the loadout bar: pictures, name, badges and price tag.
 * Setting the item or the element stores it and ends in Refresh, which derives these afresh from
 * the two, so none of them needs separate upkeep. An item takes precedence over the slot's own
 * look. Selection stands apart: Select sets it, and Refresh leaves it as it is.
 */
#include "game/gameplay_ui/loadout/LoadoutSlot.h"

#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/loadout/Choice.h"
#include "game/gameplay_ui/loadout/Loadout.h"
#include "game/playerdata/EnhancementData.h"

REFLECT(LoadoutElement) {
    FIELD(lockedType);
    FIELD(cost);
    FIELD(currencyType);
}

REFLECT(CurrencyGroup) {
    FIELD(inkSprite);
    FIELD(gemSprite);
    FIELD(lockedSprite);
    FIELD(text);
    FIELD(icon);
}

REFLECT(LoadoutSlot) {
    FIELD(button);
    FIELD(icon);
    FIELD(selectedBackground);
    FIELD(recommendedIcon);
    FIELD(outline);
    FIELD(outlineIcon);
    FIELD(enhancementSlot);
    FIELD(enhancementIcon);
    FIELD(text);
    FIELD(currencyGroup);
    FIELD(defaultSprite);
    FIELD(premiumSprite);
    FIELD(storySprite);
    FIELD(noItemScale);
    FIELD(itemScale);
}

// Without a sprite the whole object is hidden. The test comes before the move, which empties the
// pointer.
static void ShowOrHide(const Ref<Image>& image, std::shared_ptr<Sprite> sprite) {
    if (!image) return;
    image->object.SetActive(sprite != nullptr);
    image->sprite = std::move(sprite);
}

// Takes a pointer so that null can mean no tag. The None type has no price, so its cost is ignored
// and a localized text stands in its place.
void CurrencyGroup::SetCurrencyElement(const LoadoutElement* element) {
    object.SetActive(element != nullptr);
    if (!element) return;
    switch (element->currencyType) {
        case CurrencyType::IK: return Show(inkSprite, ToText(element->cost));
        case CurrencyType::GM: return Show(gemSprite, ToText(element->cost));
        case CurrencyType::None:
            return Show(lockedSprite, Localization::Get("Dialogs/Loadout_CurrencyLocked"));
        default: return;
    }
}

void CurrencyGroup::Show(std::shared_ptr<Sprite> sprite, const std::string& words) {
    ShowOrHide(icon, std::move(sprite));
    if (text) text->text = words;
}

void LoadoutSlot::SetParent(Ref<Loadout> bar) {
    if (bar && button) button->clicked.Subscribe(this, [this, bar] { bar->Select(this); });
}

void LoadoutSlot::SetLoadoutElement(const LoadoutElement& element) {
    loadoutElement = element;
    Refresh();
}

void LoadoutSlot::SetItem(Ref<Choice> choice) {
    // The old item is released while the slot still holds it; afterwards there would be nothing to
    // call UnEquip on. A null choice empties the slot.
    if (item) item->UnEquip();
    item = choice;
    if (item) item->loadoutSlot = this;
    Refresh();
}

void LoadoutSlot::Refresh() {
    bool outlined = item && usesOutline;
    auto picture = item ? item->GetSprite() : OwnSprite();
    transform.SetLocalScale(Vector3::One * (item ? itemScale : noItemScale));
    // The picture goes to one of the two icons, and null hides the other.
    ShowOrHide(icon, outlined ? nullptr : picture);
    ShowOrHide(outlineIcon, outlined ? picture : nullptr);
    ShowOrHide(outline, outlined ? item->GetOutlineSprite() : nullptr);
    ShowEnhancement();
    if (recommendedIcon) recommendedIcon->object.SetActive(item && item->GetRecommended());
    // Only an empty, locked slot gets a tag: Premium with a cost of 50 in GM shows gemSprite and
    // the cost.
    if (currencyGroup) currencyGroup->SetCurrencyElement(item || CanSelect() ? nullptr : &loadoutElement);
    if (item) return SetName(item->GetName());
    SetName(CanSelect() ? Localization::Get("Dialogs/Loadout_PencilOpenSlot") : "");
}

std::shared_ptr<Sprite> LoadoutSlot::OwnSprite() const {
    if (CanSelect()) return defaultSprite;
    return loadoutElement.lockedType == LoadoutSlotLockedType::Premium ? premiumSprite : storySprite;
}

void LoadoutSlot::ShowEnhancement() {
    if (!enhancementSlot) return;
    auto enhancement = item ? item->GetEnhancement() : nullptr;
    enhancementSlot->SetActive(enhancement != nullptr);
    ShowOrHide(enhancementIcon, enhancement ? enhancement->sprite : nullptr);
}

void LoadoutSlot::SetName(const std::string& name) {
    if (!text) return;
    text->object.SetActive(!name.empty());
    text->text = name;
}

void LoadoutSlot::Select(bool wanted) {
    // A locked slot refuses, so Select(true) leaves it false. This is set before the background is
    // checked, so it also holds for a slot without one.
    selected = wanted && CanSelect();
    if (!selectedBackground) return;
    selectedBackground->color = PalloColors::GetSelectedColor();
    selectedBackground->object.SetActive(selected.Get());
}
