/*
 * Grants drawing guides and sorts the owned ones by drawing type. A guide loads once both the
 * catalog and its drawings are ready, and takes its item id from catalogItemId rather than from
 * its class. After the purchase the sketchbook's guide panel, if there is one, is set up again.
 */
#include "game/level/collectibles/CollectGuide.h"

#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/NewInstanceId.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/guides/SketchbookGuidePanel.h"

REFLECT(CollectGuide) {
    BASE(Collectible);
    FIELD(sketchbookDrawingType);
    FIELD(catalogItemId);
}

CollectGuide::Guides CollectGuide::GetPlayerGuides() {
    Guides guides;
    // Gives each type a list, so a caller finds an empty one where the player has no guide.
    for (auto type : EnumValues<SketchbookDrawingType>()) guides[type] = {};
    if (PlayerData::Exists())
        for (auto& instance :
             PlayerData::Instance().GetInventoryByItemClass(CatalogInfo::Catalog_Item_Guide)) {
            auto guide = std::make_shared<GuideItemInstance>(instance);
            guides[guide->sketchbookDrawingType].push_back(guide);
        }
    // Erased last, so that owned guides whose type is None go along with their list.
    guides.erase(SketchbookDrawingType::None);
    return guides;
}

void CollectGuide::ValidateComponents() const {
    WarnIf(sketchbookDrawingType == SketchbookDrawingType::None, "  sketchbookDrawingType is not set: ");
    WarnIf(
        catalogItemId.empty(),
        "  catalogItemId is not set, this needs to match the exact ItemId of the catalog item in playfab: ");
    Collectible::ValidateComponents();
}

void CollectGuide::WaitForCatalog() {
    auto& catalog = CatalogData::Instance();
    // Distinct lets only changes through: when one flag turns true and then the other, the joint
    // value changes once and causes one load.
    foundSubscription = AllTrue({catalog.catalogDataLoaded, catalog.catalogDataDrawingsProcessed})
                            .Distinct()
                            .Is(true)
                            .Subscribe(this, [this] { LoadFromCatalogItem(); });
}

void CollectGuide::LoadFromCatalogItem() {
    // Without an id there is no entry to bind to, so the item stays unbound and ownership is not
    // tested.
    if (!catalogItemId.empty()) Collectible::LoadFromCatalogItem();
}

std::shared_ptr<ItemInstance> CollectGuide::NewInstance() {
    auto instance = Finds::NewInstance(catalogItemId, ItemClass());
    instance->ItemInstanceId = NewInstanceId(catalogItemId);
    return instance;
}

void CollectGuide::OnPurchaseFinished(const ItemInstances& items) {
    Collectible::OnPurchaseFinished(items);
    auto sketchbook = SketchbookController::Instance();
    if (sketchbook && sketchbook->guidePanel) sketchbook->guidePanel->SetupGuides();
}
