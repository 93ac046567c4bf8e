/*
 * On start, forces time to run again and has the game screen load the scene named in NextScene, or
 * the intro if none is named.
 */
#include "game/appflow/TransitionControl.h"

#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/foundation/Constants.h"

REFLECT(TransitionControl) { FIELD(gameScreen); }

void TransitionControl::OnStart() {
    Resources::Forget();
    TimeController::ResumeTime("TransitionControl:OnStart", true);  // whoever stopped it is gone
    std::string target = NextScene::nextScene.empty() ? Constants::Scene_Intro : NextScene::nextScene;
    gameScreen->LoadSceneWithLoadingScreen(target, this, true);
}
