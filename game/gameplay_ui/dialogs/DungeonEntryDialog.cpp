/*
 * Shows the player's tokens, offers an ad for one more, and takes the price of entry before the
 * dungeon loads. The count starts as this device's balance; after a login and an exchange, the
 * service's own count and recharge time replace it. ShowTokens derives the state of the buttons
 * and texts from tokens, rechargeMax, nextRechargeTime and countIsKnown, so it has to run after a
 * change to any of them. Handlers that end a pause resume time under a reason of their own.
 */
#include "game/gameplay_ui/dialogs/DungeonEntryDialog.h"

#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/TimeController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/gameplay_ui/dialogs/AdBreak.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/level/DungeonManager.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/PlayerData.h"

REFLECT(DungeonEntryDialog) {
    FIELD(DescriptionTxt);
    FIELD(DifficultyTxt);
    FIELD(TimeLimitTxt);
    FIELD(TimeLimitSecondsTxt);
    FIELD(CurrentTokenTxt);
    FIELD(FullTokenTxt);
    FIELD(RefreshTokenTimeTxt);
    FIELD(EnterTxt);
    FIELD(CloseTxt);
    FIELD(AddTokenButton);
    FIELD(EnterButton);
    OPERATION(EnterDungeon);
    OPERATION(AddToken);
    OPERATION(OnClose);
}

static int TokensOwned() { return PlayerData::Instance().currencyManager->Balance(CurrencyType::TO); }

// Only the pointer is kept until the box is answered, so the reason has to outlive this call, as a
// string literal does.
static std::function<void()> ResumingTime(const char* reason) {
    return [reason] { TimeController::ResumeTime(reason, true); };
}

void DungeonEntryDialog::OnStart() {
    constexpr float LONGEST_WAIT = 5;
    Setup();
    RefreshTokens();
    // If no answer has come after five seconds, the device's count is taken as it is, so the
    // player is not kept waiting. The clock is real because game time may be stopped meanwhile.
    After(LONGEST_WAIT, ClockKind::Real).Subscribe(this, [this] { TakeCountAsKnown(); });
}

void DungeonEntryDialog::Setup() {
    DescriptionTxt->term = "Dialogs/DungeonEntry_Description";
    DifficultyTxt->term = "Dialogs/DungeonEntry_Easy";
    TimeLimitTxt->term = "Dialogs/DungeonEntry_TimeLimit";
    TimeLimitSecondsTxt->text =
        Format(Localization::Get("Dialogs/DungeonEntry_TimeLimitSeconds"), DungeonManager::RUN_SECONDS);
    FullTokenTxt->term = "Dialogs/DungeonEntry_FullToken";
    EnterTxt->text = Format(Localization::Get("Dialogs/DungeonEntry_Enter"), ENTRY_COST);
    CloseTxt->term = "Dialogs/DungeonEntry_Close";
    // Read afresh each time, since Setup also runs after an ad has added a token.
    tokens = TokensOwned();
    ShowTokens();
}

void DungeonEntryDialog::ShowTokens() {
    // Only a count too low to enter has to wait for the service. With a price of 2, an unconfirmed
    // 1 shows as "(...)" with entry disabled, while an unconfirmed 3 lets the player in at once.
    bool full = tokens >= rechargeMax, waits = !countIsKnown && tokens < ENTRY_COST;
    // Only the display is capped: with a maxToken of 5, seven tokens show as "(5)", while the
    // entry check still counts seven.
    CurrentTokenTxt->text = waits ? "(...)" : Format("({0})", std::min(tokens, maxToken));
    FullTokenTxt->object.SetActive(full);
    AddTokenButton->SetActive(!full && !waits);
    RefreshTokenTimeTxt->object.SetActive(!full && nextRechargeTime);
    EnterButton->interactable = !waits;
}

// Reached from the time limit, a failed login, the exchange and the service's answer, in whatever
// order they come. Running it again only redraws.
void DungeonEntryDialog::TakeCountAsKnown() {
    countIsKnown = true;
    ShowTokens();
}

// Without the service, the balance of this device stands, and there is no countdown.
void DungeonEntryDialog::RefreshTokens() {
    PlayerData::Instance().playerLogin->WhenLoggedInToService(
        WhileAlive(this, [this] { StartRoutine(ReadTokens()); }),
        WhileAlive(this, [this] { TakeCountAsKnown(); }));
}

// The exchange brings what has recharged at the service, and then takes what was spent or earned here there.
// With many new drawings that takes long, so the count shows before.
Routine DungeonEntryDialog::ReadTokens() {
    PossessionsExchange& possessions = PlayerData::Instance().playerLogin->possessions;
    possessions.Exchange(WhileAlive(this, [this] {
        tokens = TokensOwned();
        // The count is shown as soon as the exchange reports it, while the loop below waits for
        // the rest to finish.
        TakeCountAsKnown();
    }));
    while (possessions.IsRunning()) co_await NextFrame();
    // After a failure the service is not asked, and the count shown so far stands.
    if (possessions.HasFailed()) co_return;
    PlayFabWrapper::Instance().GetRechargableCurrency(
        [self = Ref<DungeonEntryDialog>(this)](const InventoryResult& result) {
            // The dialog may have been closed before the answer comes, so the reference is tested
            // first.
            if (self) self->RechargableCurrencyCallback(result);
        },
        {});
}

void DungeonEntryDialog::RechargableCurrencyCallback(const InventoryResult& result) {
    std::string code = ToText(CurrencyType::TO);
    tokens = result.VirtualCurrency.contains(code) ? result.VirtualCurrency.at(code) : 0;
    // Without a recharge entry, the earlier limit and time are kept.
    if (result.VirtualCurrencyRechargeTimes.contains(code)) {
        auto& recharge = result.VirtualCurrencyRechargeTimes.at(code);
        rechargeMax = recharge.RechargeMax;
        // Kept as a moment on the real clock and not as a remainder: 90 seconds at 1000 gives
        // 1090. What is left can then be worked out at any time by subtraction.
        nextRechargeTime = Time::RealNow() + float(recharge.SecondsToRecharge);
    }
    TakeCountAsKnown();
    UpdateTokenTimer();
}

void DungeonEntryDialog::UpdateTokenTimer() {
    constexpr float ASK_AGAIN_AFTER = 0.5f;
    if (!nextRechargeTime || tokens >= rechargeMax) return;
    // The fraction is cut off, so less than a whole second counts as over. 125 seconds left show
    // as "2:05".
    int left = int(*nextRechargeTime - Time::RealNow());
    if (left > 0) {
        RefreshTokenTimeTxt->text = Format("{0}:{1:00}", left / 60, left % 60);
        return;
    }
    // Cleared before the wait, so that further calls return at the first test and the service is
    // asked only once for this recharge.
    nextRechargeTime.reset();
    RefreshTokenTimeTxt->text = "";
    After(ASK_AGAIN_AFTER, ClockKind::Real).Subscribe(this, [this] { RefreshTokens(); });
}

void DungeonEntryDialog::EnterDungeon() {
    if (tokens < ENTRY_COST) {
        if (auto dialogs = DialogController::GetInstance())
            dialogs->ShowNotificationDialog(
                Localization::Get("Dialogs/Dungeon_NeedTokenTitle"),
                Localization::Get("Dialogs/Dungeon_NeedTokenMessage"),
                ResumingTime("DungeonEntryDialog:EnterDungeon ShowNotificationDialog"));
        return;
    }
    // A name that is already set, as by DebugDialog, is kept. Only an empty one is drawn at
    // random.
    if (DungeonManager::DungeonName.empty())
        DungeonManager::DungeonName =
            Format("Dungeon_Castle_TimeAttack_{0}_Easy_{1}", Random::Range(1, 3), Random::Range(1, 10));
    LOG_INFO("[DungeonName]: {0}", DungeonManager::DungeonName);
    // Paid before the exchange below starts, so that the exchange can take this spending to the
    // service.
    DungeonManager::PayEntry(ENTRY_COST);
    PlayerData::Instance().playerLogin->possessions.Exchange();
    GameScreen::StaticLoadSceneWithLoadingScreen("Dungeon_Castle");
    object.GetComponentInParent<Dialog>()->Hide();
}

void DungeonEntryDialog::AddToken() {
    DialogController::GetInstance()->ShowConfirmationBoxWithTitle(
        Localization::Get("Dialogs/DeathMenu_Watch_Ad_Revive_Title"),
        Localization::Get("Dialogs/DeathMenu_Watch_Ad_Revive"), WhileAlive(this, [this] { PlayAd(); }),
        ResumingTime("DungeonEntryDialog:AddToken"));
}

void DungeonEntryDialog::PlayAd() {
    auto ended = [this](AdBreak::Outcome outcome) {
        // Comes first, so that time runs again whether the ad was completed or not.
        TimeController::ResumeTime("DungeonEntryDialog:PlayRewardCor", true);
        if (outcome.complete) {
            // The balance is read again at the end of the ad, and one that has reached maxToken
            // gets nothing added.
            if (TokensOwned() < maxToken)
                PlayerData::Instance().currencyManager->PurchaseCurrency(1, CurrencyType::TO);
            // Shows the device's new balance at once; the refresh then brings the service into
            // line with it.
            Setup();
            return RefreshTokens();
        }
        auto apology = AdBreak::ApologyFor(outcome.errorCode, "Dialogs/DeathMenu_AdFail_Title",
                                           "Dialogs/AdReward_Failed");
        // There may be no apology for an error code, and then no box appears.
        if (auto dialogs = DialogController::GetInstance(); dialogs && apology)
            dialogs->ShowNotificationDialog(apology->title, apology->message);
    };
    StartRoutine(AdBreak::Rewarded(Constants::AdRewarded::AdRewarded_Dungeon_Token,
                                   AdBreak::Cover::WaitingPage, ended));
}

void DungeonEntryDialog::OnClose() { TimeController::ResumeTime("DungeonEntryDialog:OnClose", true); }
