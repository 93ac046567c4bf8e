/*
 * Connects the game to the prize service. OnStart picks a player id, starts the service with the
 * known event ids and registers this object as its listener; the service's callbacks then feed
 * analytics, the counters in the player's title data, the missions menu and the titles on screen.
 * ActiveChallenge is set on activation and cleared when a challenge ends without an error. The
 * Button_ methods drive the same service by hand, and those that restart it pass an empty event
 * list.
 */
#include "game/menus/panels/VersusController.h"

#include <climits>

#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/input/Input.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/gameplay_ui/GamePlayController.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/services/AnalyticsManager.h"
#include "game/services/prizes/VersusChallengeController.h"

REFLECT(VersusController) {
    FIELD(offlineMode);
    FIELD(externalPlayerIdField);
    FIELD(phoneNumberField);
    FIELD(verificationCodeField);
    OPERATION(Button_Versus);
    OPERATION(Button_Reinit);
    OPERATION(Button_PrizePopUps);
    OPERATION(Button_FulfillAllDLC);
    OPERATION(Button_SendCode);
    OPERATION(Button_VerifyCode);
    OPERATION(ExternalPlayerIdValueChanged);
    OPERATION(OnValueChanged_BuildTypeDropdown);
}

void VersusController::OnStart() {
    // The PlayFab id is only a fallback: it is used when the service has no sign-in of its own and
    // no id has been set yet.
    if (!PrizeService::Get().HasOwnSignIn() && m_str_externalPlayerId.empty())
        m_str_externalPlayerId = PlayFabWrapper::Instance().PlayFabId.Get();
    auto& challenges = VersusChallengeController::Instance();
    // Before the challenge data has loaded, the service starts with no event ids.
    StartService(challenges.dataLoaded ? challenges.GetAvailableEventIds() : std::vector<std::string>());
    ReInitVersusButton();
}

// The id is read from the member at the time of the call, so whoever wants another one must set it
// first.
void VersusController::StartService(std::vector<std::string> eventNames) {
    PrizeService::Get().Start(std::move(eventNames), m_str_externalPlayerId);
    PrizeService::Get().listener = Ref<PrizeListener>(this, this);
}

void VersusController::OnFrame() {
    if (Input::WentDown("Tab")) PrizeService::Get().Show(PrizeService::View::Banners);
}

void VersusController::ReInitVersusButton() {
    if (auto button = Find::First<PrizeButton>()) button->Init();
}

void VersusController::DeleteVersusSavedId() {
    if (Files::Exists(PrizeService::SAVE_FILE)) Files::Delete(PrizeService::SAVE_FILE);
}

// An absent file and one that doesn't parse both give an empty string; only the second leaves a
// warning in the log.
std::string VersusController::GetExternalPlayerIdFromSaveData() {
    auto text = Files::Read(PrizeService::SAVE_FILE);
    if (!text) return "";
    std::string problem;
    const auto saved = Json::Parse(*text, &problem);
    if (!saved) LOG_WARNING("[Versus] {0}", problem);
    return saved ? (*saved)["externalPlayerId"].AsText() : "";
}

int VersusController::GetChallengeProgress(const std::string& text) {
    // Text that is no integer counts as 0, and so does a number that doesn't fit an int: \"12\"
    // gives 12, \"3000000000\" gives 0 rather than a wrapped value.
    long long number = ParseInteger(text).value_or(0);
    return std::in_range<int>(number) ? int(number) : 0;
}

PrizeListener::Handshake VersusController::DeveloperAuthorizationHandshakeParams() {
    return {.token = Settings::GetText("VersusHandshakeToken", "placeholder")};
}

void VersusController::LogCallback(const char* name) { LOG_INFO("[Versus] {0} {1}", name, Time::Now()); }

void VersusController::OnLoginSucceed() {
    LogCallback("OnLoginSucceed");
    AnalyticsManager::VersusEvent(Constants::Event_Versus_Register);
    // The missions menu may not exist at this moment; the login is still logged and counted.
    if (auto menu = Find::First<HubMissionMenu>()) menu->RefreshVersusTab(true, false);
}

void VersusController::OnLogoutSucceed() {
    LogCallback("OnLogoutSucceed");
    if (auto menu = Find::First<HubMissionMenu>()) menu->RefreshVersusTab(false, true);
}

void VersusController::OnGetAvailableChallenges() {
    LOG_INFO("[Versus] CB OnGetAvailableChallenges");
    AnalyticsManager::VersusEvent(Constants::Event_Versus_Fetch);
}

// Raises a counter kept as text in the player's title data and returns the new value. A stored
// \"4\" becomes 5; a missing, unreadable or negative value becomes 1.
static int CountOneMore(const char* key) {
    auto& values = PlayerTitleData::Instance();
    long long before = ParseInteger(values.TryGetPlayerTitleData(key).value_or("")).value_or(0);
    // Clamped to one below INT_MAX before adding, so a full counter stays at INT_MAX and doesn't
    // overflow.
    int count = int(std::clamp<long long>(before, 0, INT_MAX - 1)) + 1;
    values.AddOrUpdatePlayerTitleData(key, ToText(count));
    return count;
}

void VersusController::OnChallengeActivated(const PrizeChallenge& challenge) {
    LOG_INFO("Host game - Activate Challenge! {0}", Time::Now());
    ActiveChallenge = challenge;
    AnalyticsManager::VersusEvent(Constants::Event_Versus_Challenge_Accept);
    // The count is stored first, so both reports carry the number that includes this challenge.
    int count = CountOneMore(Constants::Versus_AcceptedCount);
    AnalyticsManager::VersusAcceptedChallengeCount(count);
    PlayFabWrapper::Instance().VersusAcceptEvent(count);
}

void VersusController::OnWonChallenges(const std::vector<PrizeChallenge>& challenges) {
    AnalyticsManager::VersusEvent(Constants::Event_Versus_Challenge_Complete);
    // Goes up once per call, however many challenges the list holds.
    PlayFabWrapper::Instance().VersusCompletedEvent(CountOneMore(Constants::Versus_CompletedCount));
    for (auto& challenge : challenges) {
        LOG_INFO("[versus] OnWonChallenges() {0}", challenge.displayName);
        auto display = GamePlayController::Instance();
        // Outside gameplay there is no display for the titles, but each win is still logged.
        if (!display) continue;
        display->HideTitle();
        display->ShowVersusChallengeUpdateTitle(challenge.displayName, 1);
    }
}

// The common end of a won, lost or cancelled challenge. An empty status means success; any other
// text leaves ActiveChallenge as it is and shows no view.
void VersusController::EndChallenge(const char* callback, const Status& status, PrizeService::View view,
                                    const std::string& prize) {
    LogCallback(callback);
    if (!status.empty()) return;
    ActiveChallenge.reset();
    PrizeService::Get().Show(view, prize);
}

void VersusController::OnChallengeWon(const Status& status, const PrizeChallenge& challenge) {
    EndChallenge("OnChallengeWon", status, PrizeService::View::Won, challenge.prize);
}

void VersusController::OnChallengeLose(const Status& status, const PrizeChallenge& challenge) {
    EndChallenge("OnChallengeLose", status, PrizeService::View::Lost, challenge.prize);
}

void VersusController::OnChallengeCancel(const Status& status, const PrizeChallenge&) {
    // A cancelled challenge has no prize to show, so an empty name goes to the view.
    EndChallenge("OnChallengeCancel", status, PrizeService::View::Cancelled, "");
}

void VersusController::OnChallengeUpdate(const Status& status, const PrizeChallenge& challenge) {
    LOG_INFO("[Versus] OnChallengeUpdate {0}", challenge.progress);
    // The progress is logged in either case, but the view appears only without an error.
    if (status.empty()) PrizeService::Get().Show(PrizeService::View::Updated);
}

// A field that isn't set in the scene reads as empty text.
static std::string WrittenIn(const Ref<InputField>& field) { return field ? field->Value() : ""; }

void VersusController::Button_Versus() {
    // Replaces whatever id was held, even with an empty one, and does so before StartService reads
    // it.
    m_str_externalPlayerId = WrittenIn(externalPlayerIdField);
    // A player who is fully signed in keeps the running session, so the new id isn't sent until a
    // later start.
    if (!PrizeService::Get().IsFullySignedIn()) StartService({});
    // Without the toggle the online pages are shown.
    bool offline = offlineMode && offlineMode->IsOn();
    PrizeService::Get().Show(offline ? PrizeService::View::OfflinePages : PrizeService::View::Pages);
}

void VersusController::Button_Reinit() { StartService({}); }
void VersusController::Button_PrizePopUps() { PrizeService::Get().Show(PrizeService::View::NewPrizes); }
void VersusController::Button_FulfillAllDLC() { PrizeService::Get().FulfillAnyUnfulfilledPrizes(); }
void VersusController::OnValueChanged_BuildTypeDropdown(int type) { PrizeService::Get().SetBuildType(type); }

// Shared by both verification steps; an empty status is success and isn't logged.
static void LogPrizeFailure(const PrizeListener::Status& error) {
    if (!error.empty()) LOG_WARNING("[Versus] {0}", error);
}

void VersusController::Button_SendCode() {
    PrizeService::Get().StartVerification(WrittenIn(phoneNumberField), LogPrizeFailure);
}

void VersusController::Button_VerifyCode() {
    PrizeService::Get().Verify(WrittenIn(verificationCodeField), LogPrizeFailure);
}
