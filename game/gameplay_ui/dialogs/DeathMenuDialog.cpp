/*
 * Runs the menu after the hero's death: an offer to revive for nothing, for an ad or for ink, then
 * offers to heal further, and the ways out. Setup has to come first, as it stores the state, finds
 * the enclosing dialog and connects the buttons. The flag state.revived divides the two phases:
 * before it is set the offer revives through Respawn, afterwards it heals through TopUp. Both
 * change the respawn health and the state, and RefreshButtons then redraws everything from that
 * state. The ways out go through LeaveIf, which closes the dialog only if the given choice agrees.
 */
#include "game/gameplay_ui/dialogs/DeathMenuDialog.h"

#include "engine/animation/Animator.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/ui/AnimatedElement.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/backend/TitleData.h"
#include "game/gameplay_ui/dialogs/AdBreak.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/gameplay_ui/dialogs/DialogButton.h"
#include "game/gameplay_ui/dialogs/SubDialog.h"
#include "game/hero/Player.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AdsManager.h"
#include "game/services/AnalyticsManager.h"
#include "game/sketchbook/PauseMenu.h"

REFLECT(DeathMenuDialog) {
    FIELD(animator);
    FIELD(animationTrigger);
    FIELD(titleText);
    FIELD(avatarGroup);
    FIELD(erasorGroup);
    FIELD(avatarGroup2);
    FIELD(returnButton);
    FIELD(restartButton);
    FIELD(exitButton);
    FIELD(healthFillImage);
    FIELD(healthFillAnimTime);
    FIELD(reviveHealButton);
    FIELD(reviveHealText);
    FIELD(reviveHealGroup);
    FIELD(freeIconGroup);
    FIELD(adIconGroup);
    FIELD(inkIconGroup);
    FIELD(inkValue);
    FIELD(healthGroup);
    FIELD(needGroup);
    FIELD(subDialog);
    OPERATION(DialogTest);
}

static constexpr auto REVIVING_AD = Constants::AdRewarded::AdRewarded_ResumeLevelv1_3;
static constexpr auto REVIVING_INTERSTITIAL = Constants::AdInterstitial::AdInterstitial_StartLevelv1_3;

static std::shared_ptr<const GameConfig> ContinueRules() { return TitleData::Instance().GetGameConfig(); }

static int InkOwned() { return PlayerData::Instance().currencyManager->Balance(CurrencyType::IK); }

void DeathMenuDialog::Setup(const ContinueState& continueState, Choice continued, Choice onRestart,
                            Choice onExit, std::function<void()> onDialogShow, bool FTUEFlag) {
    state = continueState;
    onContinue = std::move(continued);
    onRestartFunc = std::move(onRestart);
    notification = object.GetComponentInParent<Dialog>();
    // With the back key off, the menu is left only through its own buttons.
    notification->answersBackKey = false;
    // The animation and the caller's function wait until the dialog has finished appearing.
    notification->element->showFinished.Subscribe(this, [this, onDialogShow] {
        if (animator) animator->SetTrigger(animationTrigger);
        if (onDialogShow) onDialogShow();
    });
    returnButton->clicked.Subscribe(this, [this] { GoOn(); });
    restartButton->clicked.Subscribe(this, [this] { Restart(); });
    // The question about going home may be answered after this menu is gone, hence WhileAlive.
    exitButton->clicked.Subscribe(
        this, [this, onExit] { PauseMenu::AskToGoHome(WhileAlive(this, [=, this] { LeaveIf(onExit); })); });
    reviveHealButton->clicked.Subscribe(this, [this] { OnReviveHealButtonClick(); });

    // Decided before the buttons are refreshed, so the icons and the price already match the way
    // of paying.
    if (state.useAd && !CanPlayAds()) ChargeInk();
    subDialog->Hide();
    SetButtonsInteractive(true);
    SetFTUEStates(FTUEFlag);
    RefreshButtons();
}

void DeathMenuDialog::OnFrame() {
    if (!Player::instance) return;
    float shown = healthFillImage->fill, most = Time::RealDelta() / healthFillAnimTime;
    // Moves the bar towards the health by a limited step. With a fill time of 0.5 seconds and a
    // frame of 0.02, the step is 0.04: a bar at 0.2 with health at 0.6 goes to 0.24. Real time
    // keeps it moving when the game's clock stands still.
    healthFillImage->fill = std::clamp(Player::instance->RespawnHealthPercent(), shown - most, shown + most);
}

void DeathMenuDialog::RefreshButtons() {
    titleText->text =
        Localization::Get(state.revived ? "Dialogs/DeathMenu_Alive" : "Dialogs/DeathMenu_GameOver");
    avatarGroup->SetActive(!state.revived);
    erasorGroup->SetActive(!state.revived);
    avatarGroup2->SetActive(state.revived);
    returnButton->object.SetActive(state.revived);
    exitButton->object.SetActive(!state.revived && !state.blockExitToHub);
    bool hasOffer = state.reviveMode != ReviveMode::None;
    reviveHealGroup->SetActive(hasOffer);
    healthGroup->SetActive(hasOffer);
    needGroup->SetActive(!hasOffer);
    if (hasOffer) RefreshOffer();
}

void DeathMenuDialog::RefreshOffer() {
    reviveHealText->text =
        Localization::Get(state.revived ? "Dialogs/DeathMenu_Heal" : "Dialogs/DeathMenu_Revive");
    // Only the revival can be free; once the hero is back, healing costs an ad or ink even in the
    // free mode.
    bool free = !state.revived && state.reviveMode == ReviveMode::Free;
    bool costsInk = !free && state.useInk;
    freeIconGroup->SetActive(free);
    adIconGroup->SetActive(!free && state.useAd);
    inkIconGroup->SetActive(costsInk);
    if (costsInk) inkValue->text = ToText(InkPrice());
    bool tooDear = costsInk && InkOwned() < InkPrice();
    // Healing ends at the respawn maximum, and an offer that the player cannot afford is greyed
    // out too.
    if (tooDear || (state.revived && Player::instance->IsRespawnMaxHealth())) SetOfferGrey();
}

int DeathMenuDialog::InkPrice() const {
    // The price of healing depends on how many heals were already given; that of reviving is fixed
    // by the rules.
    return state.revived ? ContinueRules()->GetInkHealCost(state.healCount) : ContinueRules()->inkReviveCost;
}

void DeathMenuDialog::OnReviveHealButtonClick() {
    LOG_INFO("OnReviveHealButtonClick()");
    if (!state.revived && state.reviveMode == ReviveMode::Free) {
        if (onContinue) onContinue();
        Respawn();
        LOG_INFO("Revive Free, {0}", Player::instance->RespawnHealthPercent());
    } else {
        // This only opens the question. The ad comes later, and its end refreshes the buttons
        // again.
        if (state.useAd) AskForAd();
        // The ink spent and the health gained belong in one save.
        if (state.useInk) PlayerData::Instance().SaveTogether([this] { PayWithInk(); });
    }
    RefreshButtons();
}

void DeathMenuDialog::PayWithInk() {
    if (InkOwned() < InkPrice()) return;
    // The ink has to go first: Respawn sets state.revived and TopUp raises state.healCount, and
    // both change what InkPrice returns.
    PlayerData::Instance().currencyManager->SubstractVirtualCurrency(InkPrice(), CurrencyType::IK);
    Player& hero = *Player::instance;
    if (state.revived) {
        TopUp(ContinueRules()->GetInkHealValue(state.healCount));
        LOG_INFO("Heal Ink, {0}", hero.HealthPercent());
        return;
    }
    Respawn();
    if (onContinue) onContinue();
    LOG_INFO("Revive Ink, {0}", hero.RespawnHealthPercent());
}

// The callers work out the share from the current healCount, which rises only at the end, so the
// next heal uses the next step of the rules.
void DeathMenuDialog::TopUp(float share) {
    Player& hero = *Player::instance;
    hero.RespawnHealPercent(share);
    hero.UpdatePlayerHealthTitleData(hero.RespawnHealth);
    state.healCount++;
}

void DeathMenuDialog::Respawn() {
    Player& hero = *Player::instance;
    float share = state.reviveFullHeal ? 1 : ContinueRules()->GetContinueHealthMult(state.contiuneCount);
    // The cast drops the fraction: a share of 0.5 with a maximum health of 5 gives 2.
    hero.RespawnHealth = int(share * float(hero.maxHealth.Get()));
    hero.UpdatePlayerHealthTitleData(hero.RespawnHealth);  // the stage can be continued from now on
    // From here on the offer means healing, with its own texts and prices.
    state.revived = true;
    AnalyticsManager::PlayerRevive(state.contiuneCount);
}

// An ad type other than these two counts as not playable, so Setup switches the offer to ink.
bool DeathMenuDialog::CanPlayAds() const {
    constexpr auto YES = AdsManager::PlayAdResult::Yes;
    int type = ContinueRules()->adType;
    if (type == GameConfig::ADTYPE_INTER)
        return AdsManager::CanPlayAdInterstitial(REVIVING_INTERSTITIAL) == YES;
    return type == GameConfig::ADTYPE_REWARD && AdsManager::CanPlayAdRewarded(REVIVING_AD) == YES;
}

void DeathMenuDialog::AskForAd() {
    DialogController::GetInstance()->ShowConfirmationBoxWithTitle(
        Localization::Get("Dialogs/DeathMenu_Watch_Ad_Revive_Title"),
        Localization::Get("Dialogs/DeathMenu_Watch_Ad_Revive"),
        WhileAlive(this, [this] { StartRoutine(PlayRewardCor()); }));
}

Routine DeathMenuDialog::PlayRewardCor() {
    // This is a plain function that returns AdBreak's routine, so the buttons lock at once and not
    // when the routine first runs.
    SetButtonsInteractive(false);
    return AdBreak::Rewarded(REVIVING_AD, AdBreak::Cover::WaitingPage, [this](AdBreak::Outcome outcome) {
        SetButtonsInteractive(true);
        if (outcome.complete) return OnAdComplete();
        ShowErrorDialog(outcome.errorCode);
        // After a failed ad the offer remains, but for ink. The refresh below swaps the icons and
        // greys the offer if the ink is short.
        ChargeInk();
        RefreshButtons();
    });
}

Routine DeathMenuDialog::PlayInterCor() {
    SetButtonsInteractive(false);
    return AdBreak::Interstitial(REVIVING_INTERSTITIAL, AdBreak::Cover::WaitingPage,
                                 [this](AdBreak::Outcome outcome) {
                                     SetButtonsInteractive(true);
                                     if (outcome.complete) OnAdComplete();
                                 });
}

void DeathMenuDialog::OnAdComplete() {
    if (state.revived)
        TopUp(ContinueRules()->GetAdHealValue(state.healCount));
    else
        Respawn();
    RefreshButtons();
}

// Lasts as long as the menu does, since nothing here turns the ads back on.
void DeathMenuDialog::ChargeInk() {
    state.useInk = true;
    state.useAd = false;
}

void DeathMenuDialog::ShowErrorDialog(int errorCode) {
    // A negative code yields no apology, and the sub-dialog stays closed.
    if (auto apology = AdBreak::ApologyFor(errorCode, "Dialogs/IAP_Failed", "Dialogs/AdReward_Failed"))
        subDialog->Show(apology->title, apology->message);
}

// Codes 0 and 1 bring up the two different wordings of ApologyFor.
void DeathMenuDialog::DialogTest() { ShowErrorDialog(Random::Range(0, 2)); }

void DeathMenuDialog::GoOn() {
    LeaveIf([] { return true; });
    AnalyticsManager::PlayerReviveTopUp(state.contiuneCount, state.healCount,
                                        Player::instance->RespawnHealthPercent());
}

void DeathMenuDialog::Restart() {
    Player& hero = *Player::instance;
    hero.UpdatePlayerHealthTitleData(hero.maxHealth);  // also those that a revival had not given
    LeaveIf(onRestartFunc);
}

void DeathMenuDialog::LeaveIf(const Choice& choice) {
    // A missing choice, or one that returns false, leaves the menu open and usable.
    if (!choice || !choice()) return;
    // Locked before the delayed hiding, so a second press in the meantime cannot start another way
    // out.
    SetButtonsInteractive(false);
    notification->HideAfter(HIDE_DELAY_SECS);
}

void DeathMenuDialog::SetButtonsInteractive(bool enable) {
    for (auto& button : {returnButton, restartButton, exitButton}) button->interactable = enable;
    // A greyed offer stays dead when the other buttons wake up again after an ad.
    reviveHealButton->interactable = enable && !offerGrey;
}

void DeathMenuDialog::SetOfferGrey() {
    // Remembered apart from the button, because SetButtonsInteractive would otherwise enable it
    // again.
    offerGrey = true;
    reviveHealButton->interactable = false;
    if (auto looks = reviveHealButton->GetComponent<DialogButton>())
        looks->SetBackingColor(Constants::DisabledButton_Color);
}

void DeathMenuDialog::SetFTUEStates(bool ftueFlag) {
    if (ftueFlag) exitButton->object.SetActive(false);
}
