/*
 * Puts one tile for each accepted quest into the dialog when it starts, and shows the empty notice
 * only when there is none; quests accepted later add no tile.
 */
#include "game/menus/missions/MissionDialog.h"

#include "engine/core/Reflection.h"
#include "engine/core/Template.h"
#include "game/menus/missions/AchievementTile.h"
#include "game/progress/NPCQuestController.h"

REFLECT(MissionDialog) {
    FIELD(content);
    FIELD(emptyContent);
    FIELD(tilePrefab);
}

void MissionDialog::OnStart() {
    auto accepted = NPCQuestController::Instance().AcceptedQuests();
    for (auto& id : accepted)
        tilePrefab->Instantiate(content)->GetComponent<AchievementTile>()->SetQuestOrAchievement(id, false);
    emptyContent->SetActive(accepted.empty());
}
