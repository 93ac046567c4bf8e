/*
 * Starts the default login from a hidden title, and once shown begins the loading of the bundles
 * and puts up the bar.
 */
#include "game/appflow/bundles/AssetBundleIntroScreenController.h"

#include "engine/ui/AnimatedElement.h"
#include "game/appflow/LoadingBar.h"
#include "game/appflow/bundles/AssetBundleManager.h"
#include "game/playerdata/PlayerData.h"

REFLECT(AssetBundleIntroScreenController) {
    BASE(IntroScreenController);
    FIELD(assetBundleManager);
}

void AssetBundleIntroScreenController::Init() {
    Reset();
    PlayerData::Instance().StartDefaultLogin();
}

void AssetBundleIntroScreenController::Reset() {
    completed = false;
    loadingBar->Hide();
    Hide();
}

void AssetBundleIntroScreenController::Show() {
    // An object that is active has been through here already, so a repeated call doesn't begin the
    // load again.
    if (object.IsActiveSelf()) return;
    assetBundleManager->BeginAssetBundleLoad();
    object.SetActive(true);
    if (myPanel) myPanel->Show(true);
    transform.SetLocalPosition({});
    loadingBar->Show();
}
