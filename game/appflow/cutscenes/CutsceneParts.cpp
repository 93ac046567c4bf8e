/*
 * Hands a press on the skip button to the GamePlayController, if there is one, and copies a
 * target's position once at creation, so that later movement of the target does not change it.
 */
#include "game/appflow/cutscenes/CutsceneParts.h"

#include "game/appflow/cutscenes/CutSceneCameraPath.h"
#include "game/gameplay_ui/GamePlayController.h"

REFLECT(CutSceneSkipButton) { OPERATION(OnClick); }

REFLECT(CameraLookAt) {
    FIELD(lookAtTransform);
    FIELD(lookAtPosition);
}

REFLECT(CutsceneControl) {
    FIELD(cameraPath);
    FIELD(startOnLoad);
    FIELD(order);
}

void CutSceneSkipButton::OnClick() {
    if (auto game = GamePlayController::Instance()) game->OnSkipCutscene();
}

void CameraLookAt::OnCreate() {
    if (lookAtTransform) lookAtPosition = lookAtTransform->transform.Position();
}
