/*
 * Turns failures of the hosted service, and a start that hangs, into a dialog with a way out.
 * Critical events arrive at OnUniversalPlayfabError, which picks a message by error code and a
 * button: a retry if the event carries one, else a restart at the intro. Failures around the login
 * also offer to play on. All of them end in ShowFailure, which stays silent when there is no
 * dialog controller or a forced restart is due.
 */
#include "engine/core/Scene.h"
#include "engine/ui/Dialogs.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/start/IntroScreenController.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

static void RestartAtIntro() {
    // Both flags are cleared before the intro loads, so that it finds a player who is logged out
    // and has no data yet.
    PlayerData::Instance().playerDataLoaded = false;
    PlayerData::Instance().playerLogin->loggedIn = false;
    Scenes::Load(Constants::Scene_Intro);
    AnalyticsManager::SetActiveScene(Constants::Scene_Intro);
}

static DialogButtonGroup RestartButton(const char* name, const char* term) {
    return {name, Localization::Get(term), RestartAtIntro, nullptr, PalloColors::LightRed};
}

static void ShowFailure(const char* title, const std::string& message, std::vector<DialogButtonGroup> buttons,
                        std::function<void()> closed = {}) {
    auto dialogs = DialogController::GetInstance();
    if (!dialogs || IntroScreenController::ForceRestartRequired) return;
    dialogs->ShowDialogBox(Localization::Get(title), Localization::Get(message), nullptr, std::move(buttons),
                           std::move(closed));
}

// The game on this device goes on without the login.
static void ShowFailedLogin(const std::string& message, DialogButtonGroup button) {
    auto& change = PlayerData::Instance().playerLogin->accountChange;
    // The reference is to a member of the player data, not to a local, so the lambda may outlive
    // this call.
    auto playOn = [&change] { change.PlayOnHere(); };
    std::vector buttons{std::move(button), BoxButton("Play on", "Dialogs/ERR_PlayOn", playOn)};
    // Built before the buttons are moved into the box. Playing on is both a button's action and
    // what closing the box falls back to.
    auto closed = UnlessAnswered(buttons, playOn);
    ShowFailure("Dialogs/Random_Playfab_Error", change.IsWaitedFor() ? "Dialogs/ERR_AccountAway" : message,
                std::move(buttons), std::move(closed));
}

static std::string MessageTermOf(ServiceErrorCode error) {
    static constexpr int EXPLAINED[] = {1000, 1002, 1039, 1071, 1118, 1123, 1127,
                                        1131, 1133, 1199, 1214, 1287, 1322, 1342};
    // Gives a term, not the text; ShowFailure looks it up. Code 1002 is in the list and gets a
    // term made from its number, while 1003 is not and gets the general one.
    if (!std::ranges::count(EXPLAINED, int(error))) return "Dialogs/Random_Playfab_Body";
    return Format(Constants::Localization_PlayfabError, int(error));
}

// The player data remember which call a reconnection was about.
static void NoteRejectedCall(const ServiceError& error, bool retries) {
    constexpr int BAD_REQUEST = 400;
    if (error.HttpCode != BAD_REQUEST) return;
    LOG_ERROR("*** Netwwork Disconnection {0}: {1}", retries ? "Retry" : "Restart", error.ApiEndpoint);
    if (retries)
        PlayerData::Instance().AddRetryOp(error.ApiEndpoint);
    else
        PlayerData::Instance().SetRestarted(error.ApiEndpoint);
}

void GameScreen::OnUniversalPlayfabError(const LoggablePlayFabEvent& event) {
    // An account change under way has its own ending, and a second box would get in its way.
    if (PlayerData::Instance().playerLogin->accountChange.IsSigningIn()) return;  // its dialog tells the end
    bool isLogin = dynamic_cast<const LoginEvent*>(&event);
    bool isReadAfterLogin = dynamic_cast<const TitleDataEvent*>(&event);
    // An event may carry no error. The default one keeps the lines below valid, and its code picks
    // the message.
    auto error = event.Error.value_or(ServiceError());
    auto retry = event.RetryOp();
    // Without a retry the player can only start over or play on, so open dialogs are cleared
    // first. The box is shown later and is not caught by this.
    if (!retry) Dialogs::HideAll(true);
    NoteRejectedCall(error, bool(retry));

    AnalyticsManager::PlayfabErrorEvent(ToText(error.Error));
    auto& client = PlayFabWrapper::Instance();
    if (client.LoggedInToPlayFab()) client.PlayfabErrorEvent(ToText(error.Error));

    DialogButtonGroup retryButton{"Retry", Localization::Get("Dialogs/ERR_Retry"), retry, nullptr,
                                  PalloColors::Green};
    auto button = retry ? retryButton : RestartButton("Restart", "Dialogs/DeathMenu_Restart");
    if (isLogin || isReadAfterLogin) return ShowFailedLogin(MessageTermOf(error.Error), button);
    ShowFailure("Dialogs/Random_Playfab_Error", MessageTermOf(error.Error), {button});
}

void GameScreen::OnDisconnected() {
    Dialogs::HideAll(true);
    ShowFailure("Dialogs/Hang_Title", "Dialogs/Hang_Message",
                {RestartButton("Re-Login", "Dialogs/Hang_Button")});
}
