/*
 * Answers from the player's blueprints and saved drawings how far one tool has come, and can open
 * the sketchbook for a new drawing of it.
 */
#include "game/level/collectibles/NewTool.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "game/level/collectibles/CollectBlueprint.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookController.h"

REFLECT(NewTool) {
    FIELD(tool);
    OPERATION(HasBlueprint);
    OPERATION(IsDrawn);
    OPERATION(AskForDrawing);
}

bool NewTool::HasBlueprint() const {
    return std::ranges::count(CollectBlueprint::GetBlueprintsPlayerHas(), tool) > 0;
}

bool NewTool::IsDrawn() const { return PlayerData::Instance().HasADrawingOfType(tool); }

// Without a sketchbook the request is dropped, not kept for later.
void NewTool::AskForDrawing() {
    if (auto sketchbook = SketchbookController::Instance())
        sketchbook->CreateNewDrawing(tool, false, true, {});
}
