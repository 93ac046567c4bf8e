/*
 * Grants a named drawing from the catalog, or only notes it when the pool is in use. Loading binds
 * the item to its drawing data, which NewInstance needs in order to save the drawing with its new
 * instance.
 */
#include "game/level/collectibles/CollectDrawing.h"

#include "engine/core/Log.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/NewInstanceId.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"

REFLECT(CollectDrawing) {
    BASE(Collectible);
    FIELD(sketchbookDrawingType);
    FIELD(catalogDrawing);
    FIELD(useCollectingPool);
}

void CollectDrawing::ValidateComponents() const {
    WarnIf(sketchbookDrawingType == SketchbookDrawingType::None, "  sketchbookDrawingType is not set: ");
    WarnIf(
        catalogDrawing.empty(),
        "  catalogDrawing is not set, this needs to match the exact ItemId of the catalog item in playfab: ");
    Collectible::ValidateComponents();
}

void CollectDrawing::LoadFromCatalogItem() {
    Bind();
    // The name is asked first, so a drawing got elsewhere is removed too; OnFinishedLoading then
    // asks by the stage.
    if (PlayerData::Instance().HasDrawingByName(*drawing)) return AlreadyCollected();
    Show();
    OnFinishedLoading();
}

void CollectDrawing::OnCollectFinished() {
    // Leaving here skips the base's grant, report and return of control.
    if (useCollectingPool)
        return PlayerData::Instance().CollectDrawings.push_back({sketchbookDrawingType, catalogDrawing});
    if (!drawing) Bind();  // nobody has loaded it
    Collectible::OnCollectFinished();
}

std::shared_ptr<ItemInstance> CollectDrawing::NewInstance() {
    auto instance = Finds::NewInstance(ToText(sketchbookDrawingType) + ItemClass(), ItemClass());
    instance->ItemInstanceId = NewInstanceId(instance->ItemId);
    // The link comes before the save, which works through the drawing. A failed save is logged,
    // and the grant goes on.
    drawing->instanceReference = instance;
    if (!DrawingItemInstance(drawing).SaveCustomDataLocal())
        LOG_ERROR("The drawing {0} could not be saved", catalogDrawing);
    return instance;
}

void CollectDrawing::OnPurchaseFinished(const ItemInstances& items) {
    // The base marks the instances first, so the player data is updated with marked ones.
    Collectible::OnPurchaseFinished(items);
    PlayerData::Instance().UpdatePurchasedItems(items);
}
