/*
 * Fills gaps in the player's sketchbook when a scene starts. OnCreate first makes sure the title
 * data is loaded, then passes each loan that has a picture, and whose sketchbook type the player
 * lacks, to Lend. Lend stores and selects the drawing, adds a blueprint if it is a tool, and saves
 * the player last, so that the save covers both.
 */
#include "game/hero/Playground.h"

#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/progress/Finds.h"

REFLECT(Playground::Loan) {
    FIELD(type);
    FIELD(name);
    FIELD(picture);
}
REFLECT(Playground) { FIELD(drawings); }

// Without it the tool has no button.
static void LendBlueprint(ToolType tool) {
    auto& player = PlayerData::Instance();
    std::string item = ToText(tool) + CatalogInfo::BlueprintItemId(BlueprintType::Tool);
    if (!player.HasCollectBlueprint(item))
        player.AddPurchasedItemsToInventory({Finds::NewInstance(item, CatalogInfo::Catalog_Item_Blueprint)});
    player.HasTool(tool, LoadoutState::InLoadout);
}

std::shared_ptr<DrawingData> Playground::Lend(const Loan& loan) {
    auto data = std::make_shared<DrawingData>();
    data->type = loan.type;
    data->name = DrawingData::TranslateGivenName(loan.name);
    data->lastModified = DateTime::Now();
    auto& player = PlayerData::Instance();
    // The PNG goes first: if it cannot be written, no drawing is entered for it. Callers must
    // bring a picture, as OnCreate does.
    if (!data->SavePNGFile(loan.picture->EncodePng()) || !player.SaveNewDrawing(data)) return nullptr;
    player.SelectDrawing(data);
    if (ToolType tool = Constants::GetToolType(loan.type); tool != ToolType::None) LendBlueprint(tool);
    player.SavePlayerData();
    return data;
}

void Playground::OnCreate() {
    auto& player = PlayerData::Instance();
    if (!PlayerTitleData::Instance().dataLoaded) PlayerTitleData::Instance().OfflineLogin();
    for (const Loan& loan : drawings)
        if (loan.picture && !player.HasADrawingOfType(Constants::GetSketchbookDrawingType(loan.type)))
            Lend(loan);
}
