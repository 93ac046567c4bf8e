/*
 * Offers the enhancements of one blueprint type in a grid and lets the player buy the selected one
 * for the highlighted drawing. Two choices meet here: the entry tapped in this grid, and the entry
 * highlighted on the blueprint page of the same spread. A change to either, or to makingPurchase,
 * ends in UpdateApplyButton, which works out the price and a button state that applyState passes
 * on to the widgets. A press of the button runs the affordability check, then the purchase, then
 * puts the enhancement on the drawing. SetType must come before CatalogLoaded, because the type
 * picks the entries from the catalog.
 */
#include "game/sketchbook/grid/EnhancementSketchbookGridPage.h"

#include <algorithm>

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "game/audio/FMODController.h"
#include "game/foundation/ChannelLogger.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookParts.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"
#include "game/sketchbook/spreads/SketchbookSpreadBlueprint.h"

REFLECT(EnhancementGridEntry) {
    BASE(SketchbookGridEntry);
    FIELD(background);
    FIELD(enhancementImage);
    FIELD(description);
}

REFLECT(EnhancementSketchbookGridPage) {
    BASE(SketchbookGridPage);
    FIELD(applyButton);
    FIELD(applyButtonText);
    FIELD(currencyCostText);
    FIELD(currencyImage);
}

void EnhancementGridEntry::SetEnhancement(std::shared_ptr<EnhancementData> data) {
    setup = true;
    enhancement = std::move(data);
    // An enhancement that lists no drawing types is hidden, and UpdateApplyButton does not count
    // it as an offer.
    object.SetActive(!enhancement->types.empty());
    title->SetWords([data = enhancement] { return data->Name(); });
    // AddNewGridEntry has already hidden the title through SetGridPage and SetTitle, so it must be
    // shown again here.
    SetShown(title, true);
    description->SetWords([data = enhancement] { return data->Description(); });
    enhancementImage->sprite = enhancement->GetSpriteFromResources();
    background->color = enhancement->color;
}

// The entry stays active when it is unusable, so it still counts as an offer and the page does not
// look empty.
void EnhancementGridEntry::SetUsable(bool usable) {
    SetEnabled(usable);
    object.GetOrAddComponent<GraphicGroup>()->alpha = usable ? 1 : 0.35f;
}

std::vector<Ref<EnhancementGridEntry>> EnhancementSketchbookGridPage::Offers() const {
    return grid->object.GetComponentsInChildren<EnhancementGridEntry>(true);
}

// This does not call the base version, so neither its title patterns nor its subscription to
// blueprintUpdated apply to this page.
void EnhancementSketchbookGridPage::SetType(BlueprintType blueprintType) {
    type = blueprintType;
    object.name = "EnhancementGridPage_" + ToText(type);
    if (title) title->term = "Enhancements/Enhancement_" + ToText(type);
    if (description) description->term = "Enhancements/EnhancementDescription_" + ToText(type);
    if (noEntriesDescription) noEntriesDescription->term = "Enhancements/NoEntry_Description";
}

void EnhancementSketchbookGridPage::SetupFinished() {
    auto* owner = dynamic_cast<SketchbookSpreadBlueprint*>(spread.Get());
    // Another kind of spread has no blueprint page to follow, so nothing is subscribed and no
    // drawing is ever highlighted from here.
    if (!owner) return;
    auto drawings = owner->GetBlueprintPage();
    if (!drawings)
        return ChannelLogger::LogChannel("info", LogSeverity::Error,
                                         "SetupFinished for enhancement grid page but no blueprint found");
    drawings->highlightedGridEntry.Subscribe(
        this, [this](const Ref<BlueprintGridEntry>& entry) { BlueprintHighlighted(entry); });
}

void EnhancementSketchbookGridPage::CatalogLoaded() {
    // The entries are built once. Without this check a second call would add every enhancement
    // again.
    if (!gridEntries.empty()) return;
    for (auto& enhancement : CatalogData::Instance().GetEnhancements(type)) {
        Ref<EnhancementGridEntry> entry = dynamic_cast<EnhancementGridEntry*>(AddNewGridEntry().Get());
        // The cast gives null both when no entry could be made and when the template carries
        // another entry type.
        if (!entry) continue;
        entry->SetEnhancement(enhancement);
        entry->onClick.Subscribe(this, [this, entry] {
            PlaySound(AudioReference::Confirmation);
            EnhancementSelected(entry);
        });
    }
    // This is needed even if the catalog gave nothing, since it shows the no-entries items and
    // sets the button to Off.
    UpdateApplyButton();
}

void EnhancementSketchbookGridPage::OnStart() {
    applyState.Subscribe(this, [this](ApplyButtonState state) { ApplyButtonEnable(state); });
    makingPurchase.Subscribe(this, [this](bool) { UpdateApplyButton(); });
    applyButton->clicked.Subscribe(this, [this] { AttemptEnhancementPurchase(); });
}

void EnhancementSketchbookGridPage::EnhancementSelected(Ref<EnhancementGridEntry> entry) {
    // A tap on the selected entry clears the choice: with A selected, tapping A makes entry null,
    // so all offers are deselected, while tapping B moves the choice to B.
    if (entry && entry->selected) entry = nullptr;
    for (auto& offer : Offers()) offer->selected = offer == entry;
    selectedEnhancement = entry ? entry->enhancement : nullptr;
    UpdateApplyButton();
}

void EnhancementSketchbookGridPage::BlueprintHighlighted(Ref<BlueprintGridEntry> entry) {
    highlightedBlueprintEntry = entry;
    // With nothing highlighted the offers keep their last look, but the button cannot be On,
    // because that needs an entry.
    if (entry) UpdateEnhancements(entry->drawing->GetSketchbookDrawingType());
    UpdateApplyButton();
}

void EnhancementSketchbookGridPage::UpdateEnhancements(SketchbookDrawingType drawingType) {
    for (auto& offer : Offers()) {
        bool fits = std::ranges::count(offer->enhancement->types, drawingType) > 0;
        offer->SetUsable(fits);
        // A choice that does not fit the new drawing is dropped, so it cannot be bought for that
        // drawing.
        if (!fits && offer->selected) EnhancementSelected({});
    }
}

static bool HasAlready(const DrawingData& drawing, const EnhancementData& enhancement) {
    auto own = drawing.GetEnhancement();
    // Catalog ids are compared, not pointers, so separate objects for the same item still match.
    return own && own->catalogItem->ItemId == enhancement.catalogItem->ItemId;
}

void EnhancementSketchbookGridPage::UpdateApplyButton() {
    bool offers = std::ranges::any_of(gridEntries, [](auto& entry) { return entry->object.IsActiveSelf(); });
    // The order matters: both pointers are tested before HasAlready dereferences them.
    bool ready = selectedEnhancement && highlightedBlueprintEntry && !makingPurchase &&
                 !HasAlready(*highlightedBlueprintEntry->drawing, *selectedEnhancement);
    int price = selectedEnhancement ? selectedEnhancement->defaultCost : 0;
    NoEntries(!offers);
    currencyCostText->text = ToText(price);
    applyButtonText->term = price == 0 ? "Enhancements/ApplyButton_None" : "Enhancements/ApplyButton";
    // Example: with visible offers but none selected, price is 0, the "None" text is used and the
    // state is Disabled. The button is Off only when no entry is active.
    applyState = !offers ? ApplyButtonState::Off : ready ? ApplyButtonState::On : ApplyButtonState::Disabled;
}

void EnhancementSketchbookGridPage::ApplyButtonEnable(ApplyButtonState state) {
    SetShown(applyButton, state != ApplyButtonState::Off);
    applyButton->interactable = state == ApplyButtonState::On;
    Color tint{1, 1, 1, state == ApplyButtonState::On ? 1 : 0.45f};
    currencyImage->SetTint(tint);
    currencyCostText->SetTint(tint);
}

void EnhancementSketchbookGridPage::AttemptEnhancementPurchase() {
    if (!selectedEnhancement) return;
    // Both callbacks hold a bare `this`, which is why they are tied to the page with WhileAlive.
    auto finished = WhileAlive(this, [this] { makingPurchase = false; });
    auto purchase = WhileAlive(this, [=, this] {
        PurchaseEnhancement();
        finished();
    });
    // Set before the check starts, so that a callback that runs at once can still reset it. While
    // it is true the button is not interactable, which stops a second press.
    makingPurchase = true;
    PlayerData::Instance().currencyManager->CheckIfPlayerCanAfford(selectedEnhancement->defaultCost, purchase,
                                                                   finished);
}

void EnhancementSketchbookGridPage::PurchaseEnhancement() {
    auto bought = selectedEnhancement;  // the choice ends before the purchase does
    // AttemptEnhancementPurchase tests only the enhancement, so the highlighted drawing is tested
    // here.
    if (bought && highlightedBlueprintEntry)
        bought->Purchase([this](auto& item) { ApplyEnhancement(*item); });
}

void EnhancementSketchbookGridPage::ApplyEnhancement(const ItemInstance& item) {
    auto target = highlightedBlueprintEntry;
    target->AddEnhancement(selectedEnhancement.get(), &item);
    // An item without an instance id goes no further than AddEnhancement: no sound is played and
    // the choice stays.
    if (item.ItemInstanceId.empty()) return;
    target->SelectDrawing();  // anew, with its ink
    PlaySound(AudioReference::ShortSparkle);
    // This comes last because it clears selectedEnhancement, which AddEnhancement reads above.
    EnhancementSelected({});
}
