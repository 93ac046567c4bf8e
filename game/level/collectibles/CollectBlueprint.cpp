/*
 * Turns a picked-up plan into an inventory item whose id names both the drawing and the blueprint
 * type, then sends the player to draw it. The steps follow the base class: StartCollection at the
 * touch, NewInstance at the grant, AfterGrant once the item is handed over. The sketchbook button
 * hidden in the first step is shown again in the last one only if no new drawing is due.
 */
#include "game/level/collectibles/CollectBlueprint.h"

#include "game/foundation/Collections.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/playerdata/BlueprintItemInstance.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(CollectBlueprint) {
    BASE(Collectible);
    FIELD(sketchbookDrawingType);
    FIELD(blueprintType);
}

std::vector<SketchbookDrawingType> CollectBlueprint::GetBlueprintsPlayerHas() {
    // Being static, it can be asked while there is no player data, and then the answer is an empty
    // list.
    if (!PlayerData::Exists()) return {};
    std::vector<SketchbookDrawingType> types;
    for (auto& instance :
         PlayerData::Instance().GetInventoryByItemClass(CatalogInfo::Catalog_Item_Blueprint)) {
        BlueprintItemInstance blueprint(instance);
        if (blueprint.blueprintType != BlueprintType::None &&
            blueprint.sketchbookDrawingType != SketchbookDrawingType::None)
            types.push_back(blueprint.sketchbookDrawingType);
    }
    return Quenlo::RemoveDuplicates(types);
}

void CollectBlueprint::ValidateComponents() const {
    WarnIf(blueprintType == BlueprintType::None, "  blueprintType is not set: ");
    WarnIf(sketchbookDrawingType == SketchbookDrawingType::None, "  sketchbookDrawingType is not set: ");
    Collectible::ValidateComponents();
}

Routine CollectBlueprint::StartCollection() {
    if (auto game = GamePlayController::Instance()) game->HideSketchbookButton();
    return Collectible::StartCollection();
}

std::shared_ptr<ItemInstance> CollectBlueprint::NewInstance() {
    return Finds::NewInstance(ToText(sketchbookDrawingType) + CatalogInfo::BlueprintItemId(blueprintType),
                              ItemClass());
}

void CollectBlueprint::AfterGrant() {
    auto& player = PlayerData::Instance();
    // A tool's plan opens a new drawing every time; another plan does so only while the player has
    // none of that type. With one such drawing made already, 1 < 1 fails and the game's buttons
    // return instead.
    if (blueprintType == BlueprintType::Tool || player.HowManySketchbookDrawings(sketchbookDrawingType) < 1) {
        if (sketchbookDrawingType == SketchbookDrawingType::Pickaxe)
            AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::draw_pick_start);
        if (auto sketchbook = SketchbookController::Instance())
            sketchbook->CreateNewDrawing(sketchbookDrawingType, false, true, {});
    } else if (auto game = GamePlayController::Instance()) {
        game->ShowGameUI();
        game->ShowSketchbookButton();
    }
    player.blueprintUpdated = blueprintType;
}
