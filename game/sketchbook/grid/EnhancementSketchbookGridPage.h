#pragma once

#include "game/sketchbook/grid/SketchbookGridEntry.h"
#include "game/sketchbook/grid/SketchbookGridPage.h"

class BlueprintGridEntry;
class Button;
class EnhancementData;
struct ItemInstance;

// One enhancement on offer.
class EnhancementGridEntry : public SketchbookGridEntry {
public:
    Ref<Image> background, enhancementImage;
    Ref<Text> description;
    std::shared_ptr<EnhancementData> enhancement;

    void SetEnhancement(std::shared_ptr<EnhancementData> data);
    void SetUsable(bool usable);  // else it is pale, and takes no taps
};

// What gems can add to a drawing. It follows the drawing that is selected on the page beside it.
class EnhancementSketchbookGridPage : public SketchbookGridPage {
public:
    CLASS_ENUM(ApplyButtonState, Off, Disabled, On)

    Ref<Button> applyButton;
    Ref<Text> applyButtonText, currencyCostText;
    Ref<Image> currencyImage;
    Property<ApplyButtonState> applyState{ApplyButtonState::Off};
    Property<bool> makingPurchase{false};  // the button waits for its end
    std::shared_ptr<EnhancementData> selectedEnhancement;

    void SetType(BlueprintType blueprintType) override;
    void SetupFinished() override;
    void CatalogLoaded() override;
    void EnhancementSelected(Ref<EnhancementGridEntry> entry);  // none, or the chosen one again: no choice
    void BlueprintHighlighted(Ref<BlueprintGridEntry> entry);
    void AttemptEnhancementPurchase();

    void OnStart() override;
    void OnEnable() override { UpdateApplyButton(); }

private:
    std::vector<Ref<EnhancementGridEntry>> Offers() const;
    void UpdateEnhancements(SketchbookDrawingType drawingType);  // only those that fit it can be chosen
    void UpdateApplyButton();
    void ApplyButtonEnable(ApplyButtonState state);
    void PurchaseEnhancement();
    void ApplyEnhancement(const ItemInstance& item);

    Ref<BlueprintGridEntry> highlightedBlueprintEntry;  // that would get it
};
