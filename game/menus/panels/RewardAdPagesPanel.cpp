/*
 * Runs the panel that trades a watched ad for a chest of pages. On creation it registers its own
 * dialog, loads the cooldown and lists the possible rewards. OnWatchAd locks the controls and
 * plays the ad; a completed ad starts the cooldown, shows the claim dialog and closes the panel,
 * while a failed one shows an apology and unlocks them.
 */
#include "game/menus/panels/RewardAdPagesPanel.h"

#include <algorithm>

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/backend/DropsManager.h"
#include "game/gameplay_ui/dialogs/AdBreak.h"
#include "game/services/VersionManager.h"

REFLECT(RewardAdPagesPanel) {
    BASE(MenuPanel);
    FIELD(WatchAdButton);
    FIELD(CooldownText);
    FIELD(CooldownTitle);
    FIELD(DailyRewardsText);
}

void RewardAdPagesPanel::ValidateOnCreate() {
    MenuPanel::ValidateOnCreate();
    // Must come before RegisterNotification, which enters the window under this type.
    dialogType = DialogController::DialogType::RewardAdPagesPanel;
    if (WatchAdButton) WatchAdButton->clicked.Subscribe(this, [this] { OnWatchAd(); });
    RegisterNotification(GetComponent<Dialog>());
    cooldown.Load();
    RefreshUI();
    DisplayPotentialRewards();
}

void RewardAdPagesPanel::OnFrame() {
    // Once the cooldown has run out, the redraw of that frame clears coolingDown and the polling
    // stops.
    if (coolingDown) RefreshUI();
}

void RewardAdPagesPanel::RefreshUI() {
    coolingDown = cooldown.ShowOn(WatchAdButton, CooldownTitle, CooldownText);
}

// A currency item \"IK\" with amount 5 gives the localized ink name and \" x5\"; an item of
// another class, or an unlisted currency, gives just the amount.
static std::string DescribeReward(const RewardItem& item) {
    std::string amount = ToText(item.Amount);
    if (item.ItemClass != "Currency") return amount;
    if (item.ItemId == "IK") return Localization::Get("Dialogs/Ink_Base") + " x" + amount;
    if (item.ItemId == "PG") return Localization::Get("Dialogs/Pages_Base") + " x" + amount;
    return amount;
}

// The rarest first.
void RewardAdPagesPanel::DisplayPotentialRewards() {
    auto table = DropsManager::Instance().GetRewardDropData(Constants::Reward_Id_Ad_Pages);
    if (!table || !DailyRewardsText) return;
    // Ascending by rate, so 0.1 comes before 0.5; outcomes with equal rates keep their order in
    // the table.
    std::ranges::stable_sort(table->DropRates, {}, &RewardDropRate::Rate);
    std::string list = DailyRewardsText->text.Get();
    for (auto& outcome : table->DropRates)
        for (auto& item : outcome.Items) list += (list.empty() ? "" : "\n") + DescribeReward(item);
    DailyRewardsText->text = list;
}

void RewardAdPagesPanel::OnWatchAd() {
    // The back button and the back key are locked too, so the player can't leave the panel while
    // the ad runs.
    SetButtonsInteractive(false);
    StartRoutine(AdBreak::Rewarded(Constants::AdRewarded::AdRewarded_Pages, AdBreak::Cover::None,
                                   [this](AdBreak::Outcome outcome) {
                                       if (outcome.complete) return OnAdComplete();
                                       ShowErrorDialog(outcome.errorCode);
                                       SetButtonsInteractive(true);
                                   }));
}

void RewardAdPagesPanel::OnAdComplete() {
    // Begun before Close, so that a reload of the same cooldown key after the window hides finds
    // the new wait.
    cooldown.Begin(VersionManager::Instance().RemoteSettingsRewardAdPagesCooldown);
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowClaimRewardDialog(Constants::Reward_Id_Ad_Pages);
    Close();
}

void RewardAdPagesPanel::ShowErrorDialog(int errorCode) { AdBreak::ShowApology(errorCode); }

void RewardAdPagesPanel::SetButtonsInteractive(bool enable) {
    // Unlocking never offers the ad during a cooldown; the back button has no such condition.
    if (WatchAdButton) WatchAdButton->interactable = enable && !coolingDown;
    if (backButton) backButton->interactable = enable;
    if (notification) notification->answersBackKey = enable;
}
