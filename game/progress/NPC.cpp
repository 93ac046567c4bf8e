/*
 * Shows or hides a villager by comparing their rescue status with the scene they stand in. OnStart
 * waits for the player data, initializeNPCStatus then waits for the title data, and
 * ShowWhereItBelongs decides.
 */
#include "game/progress/NPC.h"

#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"

REFLECT(NPC) {
    FIELD(type);
    FIELD(giveQuest);
    FIELD(InPlayerHub);
    FIELD(buildingRestored);
    OPERATION(IsRescued);
    OPERATION(SetAsRescued);
    OPERATION(SetBuildingRestored);
}

bool NPC::IsRescued() const { return PlayerData::Instance().GetCurrentRescueStatusFromPlayerTitleData(type); }

void NPC::SetAsRescued() { PlayerData::Instance().UpdateNPCRescueStatus(type, false); }

void NPC::SetBuildingRestored() {
    PlayerData::Instance().UpdateNPCBuildingRebuildStatus(type, false);
    initializeNPCStatus(InPlayerHub);
}

void NPC::OnStart() {
    PlayerData::Instance().playerDataLoaded.Is(true).Subscribe(
        this, [this] { initializeNPCStatus(Scenes::Active().name == Constants::Scene_PlayerHub); });
}

void NPC::initializeNPCStatus(bool fromPlayerHub) {
    InPlayerHub = fromPlayerHub;
    if (!giveQuest) return;
    // Ends the earlier subscription before a new one starts, as SetBuildingRestored can bring a
    // second call.
    titleDataLoads.Dispose();
    titleDataLoads =
        PlayerTitleData::Instance().dataLoaded.Is(true).Subscribe(this, [this] { ShowWhereItBelongs(); });
}

void NPC::ShowWhereItBelongs() {
    LOG_INFO("NPC player status data : {0} Rescued: {1} InPlayerHub: {2}", type, IsRescued(), InPlayerHub);
    // Equal means shown: rescued in the hub, or not yet rescued in a level. Rescued in a level, or
    // not rescued in the hub, is hidden.
    object.SetActive(IsRescued() == InPlayerHub);
    buildingRestored = PlayerData::Instance().GetCurrentBuildingStatusFromPlayerTitleData(type);
}
