#include "game/appflow/TransitionControl.h"

#include "game/appflow/GameScreen.h"
#include "game/foundation/Constants.h"

REFLECT(TransitionControl) { FIELD(gameScreen); }

void TransitionControl::OnStart() {
    Resources::Forget();
    std::string target = NextScene::nextScene.empty() ? Constants::Scene_Intro : NextScene::nextScene;
    gameScreen->LoadSceneWithLoadingScreen(target, this, true);
}
