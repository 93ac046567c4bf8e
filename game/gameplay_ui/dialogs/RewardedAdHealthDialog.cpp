/*
 * Offers health for watching an ad and keeps the offer shut during the cooldown or while the hero
 * is healthy. RefreshUI works out canWatch, and SetButtonsInteractive heeds it when the buttons
 * are released after an ad. A completed ad starts the cooldown, heals, counts the pickup and
 * closes the dialog; a failed one shows an apology and gives the buttons back.
 */
#include "game/gameplay_ui/dialogs/RewardedAdHealthDialog.h"

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/AdBreak.h"
#include "game/hero/Player.h"
#include "game/progress/StatManager.h"
#include "game/services/VersionManager.h"

REFLECT(RewardedAdHealthDialog) {
    FIELD(WatchButton);
    FIELD(CloseButton);
    FIELD(Offer);
    FIELD(CooldownText);
    FIELD(CooldownTitle);
}

void RewardedAdHealthDialog::OnCreate() {
    if (WatchButton) WatchButton->clicked.Subscribe(this, [this] { StartRoutine(PlayRewardCor()); });
    // The stored cooldown has to be loaded before the first refresh, which reads it to decide
    // whether the button is open.
    cooldown.Load();
    RefreshUI();
}

void RewardedAdHealthDialog::OnFrame() {
    // Only a running countdown changes from frame to frame. The refresh that finds it over clears
    // coolingDown, and with that ends the refreshing.
    if (coolingDown) RefreshUI();
}

void RewardedAdHealthDialog::RefreshUI() {
    coolingDown = cooldown.ShowOn(WatchButton, CooldownTitle, CooldownText);
    // Without a hero in the scene nobody counts as healthy, so only the cooldown can shut the
    // offer.
    bool healthy = Player::instance && Player::instance->LooksHealthy();
    canWatch = !coolingDown && !healthy;
    if (!healthy) return;
    // Comes after ShowOn, which sets up the same button from the cooldown alone; a healthy hero
    // overrules that.
    AdCooldown::ShowReady(WatchButton, false);
    if (Offer) Offer->term = "Dialogs/Rewarded_Ad_Health_Full";
}

Routine RewardedAdHealthDialog::PlayRewardCor() {
    // Both buttons are locked until the ad reports back, so a second tap cannot start another and
    // the dialog cannot be closed by its button meanwhile.
    SetButtonsInteractive(false);
    return AdBreak::Rewarded(Constants::AdRewarded::AdRewarded_Health, AdBreak::Cover::None,
                             [this](AdBreak::Outcome outcome) {
                                 // The buttons stay locked on this path, because OnAdComplete
                                 // hides the dialog.
                                 if (outcome.complete) return OnAdComplete();
                                 ShowErrorDialog(outcome.errorCode);
                                 SetButtonsInteractive(true);
                             });
}

void RewardedAdHealthDialog::OnAdComplete() {
    auto& settings = VersionManager::Instance();
    cooldown.Begin(settings.RemoteSettingsRewardAdHealthCooldown);
    // The hero may be gone by the time the ad ends; the cooldown has begun and the pickup is
    // counted all the same.
    if (Player::instance) Player::instance->GainHealth(settings.RemoteSettingsRewardAdHealthQty);
    StatManager::Instance().OnPickupCollected(PickupStat::PickupType::Health, 1, false);
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowAlert(Localization::Get("Dialogs/Rewarded_Ad_Title"),
                           Localization::Get("Dialogs/Rewarded_Ad_Health_Complete"));
    object.GetComponentInParent<Dialog>()->Hide();
}

void RewardedAdHealthDialog::ShowErrorDialog(int errorCode) { AdBreak::ShowApology(errorCode); }

void RewardedAdHealthDialog::SetButtonsInteractive(bool enable) {
    if (CloseButton) CloseButton->interactable = enable;
    // Enabling is a wish only: during a cooldown, or with a healthy hero, the watch button stays
    // locked.
    if (WatchButton) WatchButton->interactable = enable && canWatch;
}
