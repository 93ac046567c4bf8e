#pragma once

#include "game/level/collectibles/Collectible.h"

// The plan of a tool or a decoration. The sketchbook opens at once, to draw it.
class CollectBlueprint : public Collectible {
public:
    CollectBlueprint() : Collectible(Kind::Blueprint) {}

    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;
    BlueprintType blueprintType = BlueprintType::None;

    static std::vector<SketchbookDrawingType> GetBlueprintsPlayerHas();  // each once, in the order of finding
    static bool IsInstanceItem(const ItemInstance& instance) { return instance.ItemClass == "Blueprint"; }
    static bool IsCatalogItem(const CatalogItem& entry) { return entry.ItemClass == "Blueprint"; }

private:
    void ValidateComponents() const override;
    void Bind() override { item.SetItemFromBlueprint(sketchbookDrawingType, blueprintType); }
    Routine StartCollection() override;
    std::shared_ptr<ItemInstance> NewInstance() override;
    void Report() const override { ReportCollected(1, {ToText(sketchbookDrawingType)}); }
    void AfterGrant() override;
};
