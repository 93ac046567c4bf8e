#pragma once

#include "game/level/collectibles/Collectible.h"

class DrawingData;

// A drawing by somebody else. It is not loaded before a chest or the level calls LoadFromCatalogItem.
class CollectDrawing : public Collectible {
public:
    CollectDrawing() : Collectible(Kind::Drawing) {}

    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;
    std::string catalogDrawing;  // the item id in the catalog
    // It is only noted: the level ends the pose, removes it, and has all that were noted granted later.
    bool useCollectingPool = false;
    std::shared_ptr<DrawingData> drawing;  // once it is loaded

    void LoadFromCatalogItem() override;
    std::shared_ptr<DrawingData> GetDrawing() const override { return drawing; }

private:
    void ValidateComponents() const override;
    void WaitForCatalog() override {}
    void Bind() override { drawing = item.SetItemFromNamedDrawing(sketchbookDrawingType, catalogDrawing); }
    void OnCollectFinished() override;
    std::shared_ptr<ItemInstance> NewInstance() override;
    void OnPurchaseFinished(const ItemInstances& items) override;
    void Report() const override { ReportCollected(1, {ToText(sketchbookDrawingType)}); }
};
