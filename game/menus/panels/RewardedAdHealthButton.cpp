/*
 * Offers health for an ad during a level. Whether the button is there at all is decided at the
 * start and on each Show; whether it promises a heart is checked every second, since that depends
 * on the player's health and on the cooldown. A click opens the dialog and sends the analytics
 * event.
 */
#include "game/menus/panels/RewardedAdHealthButton.h"

#include "engine/core/Loop.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "game/foundation/Constants.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/hero/Player.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/VersionManager.h"

REFLECT(RewardedAdHealthButton) {
    BASE(HideableUI);
    FIELD(RewardHealthButton);
    FIELD(promise);
}

void RewardedAdHealthButton::OnCreate() {
    HideableUI::OnCreate();
    RewardHealthButton->clicked.Subscribe(this, [this] { OnOpenRewardedAdHealthDialog(); });
}

void RewardedAdHealthButton::OnStart() {
    HideableUI::OnStart();
    RefreshOffer();
    // RefreshPromise uses promise without a test, so it is subscribed only when there is one.
    if (promise) NowAndEvery(1).Subscribe(this, [this] { RefreshPromise(); });
}

void RewardedAdHealthButton::Show() {
    RefreshOffer();
    HideableUI::Show();
}

void RewardedAdHealthButton::RefreshOffer() {
    // Three conditions must hold together: the remote switch is on, the scene is not the hub and
    // the first level is passed.
    RewardHealthButton->object.SetActive(
        VersionManager::Instance().RemoteSettingsRewardAdHealthEnabled &&
        Constants::GetActiveSceneType() != SceneType::Hub &&
        PlayerData::Instance().IsPlayerPassedLevel(Constants::Scene_Level_1x1));
}

void RewardedAdHealthButton::RefreshPromise() {
    // Loaded anew on each tick, because the cooldown may have been started outside this object.
    cooldown.Load();
    promise->SetActive(!cooldown.IsRunning() && Player::instance && !Player::instance->LooksHealthy());
}

void RewardedAdHealthButton::OnOpenRewardedAdHealthDialog() {
    if (auto dialogs = DialogController::GetInstance()) dialogs->ShowRewardedAdHealthDialog();
    AnalyticsManager::AdRewardEvent(Constants::Event_Ad_Health_Button_Press);
}
