/*
 * Components that fit the music to the scene and to the player's progress. One chooses which child
 * is active; the others pass values to a MusicController near them through SetParam.
 */
#include "game/audio/MusicLogic.h"

#include "engine/core/Scene.h"
#include "game/audio/MusicController.h"
#include "game/playerdata/PlayerData.h"

REFLECT(MusicLogicController) {}
REFLECT(PlayerHubMusicLogic) {}

REFLECT(MusicParameterController) {
    FIELD(EventName);
    FIELD(EventParameter);
    FIELD(AutoFireOnStart);
    FIELD(ResetOnDestroy);
    OPERATION(SendEvent);
}

void MusicLogicController::OnStart() {
    // The names must match exactly; if none does, all children go off.
    for (auto& child : object.Children()) child->SetActive(child->name == object.GetScene()->name);
}

void MusicParameterController::OnCreate() {
    // Looked up this early because OnEnable already sends, and SendEvent does nothing without a
    // controller.
    musicController = object.GetComponentInParent<MusicController>();
}

void MusicParameterController::OnStart() {
    if (AutoFireOnStart) SendEvent();
}

void MusicParameterController::SendEvent() {
    if (EventName.empty() || !musicController) return;
    oldEventParameterValue = musicController->GetParam(EventName);
    musicController->SetParam(EventName, EventParameter);
}

void MusicParameterController::OnDestroy() {
    if (!ResetOnDestroy || EventName.empty() || !musicController) return;
    musicController->SetParam(EventName, oldEventParameterValue);
}

void PlayerHubMusicLogic::OnStart() { musicController = GetComponent<MusicController>(); }

void PlayerHubMusicLogic::OnFrame() {
    if (!musicController) return;
    auto& player = PlayerData::Instance();
    // Five pencils, a pickaxe and a sword make 7. It is counted anew each frame, and SetParam
    // ignores a number that has not changed.
    int unlocks = player.PencilCount();
    for (ToolType tool : {ToolType::Pickaxe, ToolType::Sword, ToolType::Wrench})
        if (player.HasTool(tool) != LoadoutState::None) unlocks++;
    musicController->SetParam("Unlocks", float(unlocks));
}
