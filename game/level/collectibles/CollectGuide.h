/*
 * Ties a guide in the level to its catalog entry through catalogItemId, and offers the player's
 * guides grouped by drawing type.
 */
#pragma once

#include <map>

#include "game/level/collectibles/Collectible.h"
#include "game/playerdata/GuideItemInstance.h"

// A picture to draw along.
class CollectGuide : public Collectible {
public:
    using Guides = std::map<SketchbookDrawingType, std::vector<std::shared_ptr<GuideItemInstance>>>;

    CollectGuide() : Collectible(Kind::Guide) {}

    // In this class it serves the warning and the report; GetPlayerGuides sorts by the type that
    // each owned instance gives.
    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;
    std::string catalogItemId;

    static Guides GetPlayerGuides();  // has a list for every type but None
    static bool IsInstanceItem(const ItemInstance& instance) { return instance.ItemClass == "Guide"; }
    static bool IsCatalogItem(const CatalogItem& entry) { return entry.ItemClass == "Guide"; }

    void LoadFromCatalogItem() override;

private:
    void ValidateComponents() const override;
    void WaitForCatalog() override;
    // The base would use the class as the id too, but guides share one class and differ by id.
    void Bind() override { item.SetItemByCatalogItemId(ItemClass(), catalogItemId); }
    std::shared_ptr<ItemInstance> NewInstance() override;
    void OnPurchaseFinished(const ItemInstances& items) override;
    void Report() const override { ReportCollected(1, {ToText(sketchbookDrawingType)}); }
};
