#include "game/gameplay_ui/dialogs/RewardedAdHealthDialog.h"

#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/gameplay_ui/dialogs/AdBreak.h"
#include "game/gameplay_ui/dialogs/DialogButton.h"
#include "game/hero/Player.h"
#include "game/progress/StatManager.h"
#include "game/services/VersionManager.h"

REFLECT(RewardedAdHealthDialog) {
    FIELD(WatchButton);
    FIELD(CloseButton);
    FIELD(CooldownText);
    FIELD(CooldownTitle);
}

// Holds the cooldown's end, in seconds since 1970.
static constexpr const char* COOLDOWN_KEY = PlayerTitleData::PlayerTitleData_Key_RewardAdHealthCooldown;

static DateTime CooldownEpoch() { return DateTime({.year = 1970}); }

void RewardedAdHealthDialog::OnCreate() {
    if (WatchButton) WatchButton->clicked.Subscribe(this, [this] { StartRoutine(PlayRewardCor()); });
    auto stored = PlayerTitleData::Instance().TryGetPlayerTitleData(COOLDOWN_KEY);
    cooldownEnd = CooldownEpoch().PlusSeconds(ParseNumber(stored.value_or("")).value_or(0));
    RefreshUI();
    OnFrame();
}

void RewardedAdHealthDialog::OnFrame() {
    if (!coolingDown) return;
    double left = cooldownEnd.SecondsSince(DateTime::Now());
    if (left <= 0) return RefreshUI();
    if (CooldownText) CooldownText->text = DateTime().PlusSeconds(left + 1).Write("HH:mm:ss");
}

void RewardedAdHealthDialog::RefreshUI() {
    constexpr Color READY = PalloColors::FromBytes(0x569834FF);
    coolingDown = DateTime::Now() < cooldownEnd;
    for (auto& text : {CooldownText, CooldownTitle})
        if (text) text->object.SetActive(coolingDown);
    if (!WatchButton) return;
    WatchButton->interactable = !coolingDown;
    if (auto looks = WatchButton->GetComponent<DialogButton>())
        looks->SetBackingColor(coolingDown ? PalloColors::Gray : READY);
}

Routine RewardedAdHealthDialog::PlayRewardCor() {
    SetButtonsInteractive(false);
    return AdBreak::Rewarded(Constants::AdRewarded::AdRewarded_Health, AdBreak::Cover::None,
                             [this](AdBreak::Outcome outcome) {
                                 if (outcome.complete) return OnAdComplete();
                                 ShowErrorDialog(outcome.errorCode);
                                 SetButtonsInteractive(true);
                             });
}

void RewardedAdHealthDialog::OnAdComplete() {
    constexpr double HOUR = 3600;
    auto& settings = VersionManager::Instance();
    cooldownEnd = DateTime::Now().PlusSeconds(settings.RemoteSettingsRewardAdHealthCooldown * HOUR);
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(COOLDOWN_KEY,
                                                           ToText(cooldownEnd.SecondsSince(CooldownEpoch())));
    if (Player::instance) Player::instance->GainHealth(settings.RemoteSettingsRewardAdHealthQty);
    StatManager::Instance().OnPickupCollected(PickupStat::PickupType::Health, 1, false);
    if (auto dialogs = DialogController::GetInstance())
        dialogs->ShowAlert(Localization::Get("Dialogs/Rewarded_Ad_Title"),
                           Localization::Get("Dialogs/Rewarded_Ad_Health_Complete"));
    object.GetComponentInParent<Dialog>()->Hide();
}

void RewardedAdHealthDialog::ShowErrorDialog(int errorCode) {
    auto apology = AdBreak::ApologyFor(errorCode, "Dialogs/IAP_Failed", "Dialogs/Rewarded_Ad_Error");
    if (auto dialogs = DialogController::GetInstance(); dialogs && apology)
        dialogs->ShowAlert(apology->title, apology->message);
}

void RewardedAdHealthDialog::SetButtonsInteractive(bool enable) {
    if (CloseButton) CloseButton->interactable = enable;
    if (WatchButton) WatchButton->interactable = enable && !coolingDown;
}
