/*
 * Adds a scene to the one already loaded, and for playable scenes makes that the game screen and
 * adjusts it once it is there.
 */
#include "game/appflow/GameScreenLoader.h"

#include "engine/core/Scene.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/audio/FMODController.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/services/AnalyticsManager.h"

REFLECT(AdditiveSceneLoader) { FIELD(sceneToLoadName); }

REFLECT(GameScreenLoader) {
    FIELD(hideTopRightPanel);
    FIELD(hideGameUI);
    FIELD(startSoundsOnLoad);
    OPERATION(RespawnPlayer);
}

void AdditiveSceneLoader::OnCreate() {
    // A scene that is already loaded is not added twice.
    if (sceneToLoadName.empty() || Scenes::IsLoaded(sceneToLoadName)) return;
    AssetBundleManager::Prepare(sceneToLoadName, this, [this] {
        Scenes::Load(sceneToLoadName, true);
        AnalyticsManager::SetActiveScene(sceneToLoadName);
    });
}

void GameScreenLoader::OnCreate() {
    instance = this;
    // Set before the base class runs, which would do nothing with an empty name. A name given in
    // the scene's data is overwritten.
    sceneToLoadName = Constants::Scene_GameScreen;
    AdditiveSceneLoader::OnCreate();
}

void GameScreenLoader::OnStart() {
    // The game screen may arrive much later, when this loader is already gone, hence the check of
    // self.
    GameScreen::WaitFor([self = Ref<GameScreenLoader>(this)] {
        if (!self) return;
        auto game = GamePlayController::Instance();
        if (game) game->HideSketchbookButton();
        if (auto sounds = FMODController::Instance(); sounds && self->startSoundsOnLoad)
            sounds->TurnOnSounds();
        if (game) game->DoNotShowGameUI(self->hideGameUI);
    });
}

void GameScreenLoader::RespawnPlayer() {
    GamePlayController::WaitFor([] { GamePlayController::Instance()->InitialSpawn(); });
}
