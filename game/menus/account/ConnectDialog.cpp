/*
 * Shows one dialog as a set of pages: StartAndShowPage sets it up from the PAGES table, and
 * currPage then decides what yes and no mean. The static functions let other code open, turn and
 * close the dialog without holding it. A caller that sets onRevokeCallback or onNewUserCallback
 * receives the player's choice itself; without onRevokeCallback, a confirmed login goes on through
 * LoginAttempter. Such a login closes the dialog, then shows a box on failure, or on success
 * restarts the game or calls onSignedIn.
 */
#include "game/menus/account/ConnectDialog.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/services/Application.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Text.h"
#include "game/appflow/GameScreen.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/playerdata/PlayerData.h"

using Page = ConnectDialogPage;

REFLECT(ConnectDialog) {
    FIELD(ConnectPages);
    FIELD(HeaderText);
    FIELD(ConfirmationMessage);
    FIELD(ResultMessage);
    FIELD(Email);
    FIELD(Username);
    FIELD(Password);
    FIELD(CloseButton);
    FIELD(Options);
    FIELD(NewUserFields);
    FIELD(ExistingUserFields);
    FIELD(MobileSpecificButtons);
    FIELD(BackgroundPanel);
    OPERATION(OnConfirmYes);
    OPERATION(OnConfirmNo);
    OPERATION(OnRevokeMethod);
    OPERATION(OnLoginAndLinkUser);
    OPERATION(SelectUserType);
    OPERATION(OnResetPassword);
    OPERATION(OnClose);
}

// What a page shows besides its own panel.
static constexpr struct {
    // A term, looked up each time the page is shown.
    const char* header;
    float height;
    // Whether the close button and the Options object are visible.
    bool closes, hasOptions;
} PAGES[] = {
    {"ConnectGame/Connect", 820, true, false},       // Login_Method
    {"ConnectGame/Login", 820, true, true},          // Credentials
    {"ConnectGame/Connect", 820, false, false},      // Revoke_Warning
    {"ConnectGame/Confirmation", 820, false, true},  // Confirmation
    {"ConnectGame/Connect", 820, true, false},       // Result
    {"ConnectGame/Connect", 520, false, false},      // Waiting
    {"ConnectGame/Connect", 820, false, true},       // CredentialsNewUser
    {"ConnectGame/Connect", 820, true, false},       // SelectUserStatus
};

Ref<ConnectDialog> ConnectDialog::Open() {
    auto dialogs = DialogController::GetInstance();
    auto dialog = dialogs ? dialogs->GetOpenDialog(DialogController::DialogType::ConnectDialog) : nullptr;
    // A dialog that is on its way out counts as closed, so nobody sets callbacks on it.
    return dialog && !dialog->IsHiding() ? dialog->GetComponent<ConnectDialog>() : nullptr;
}

// Callers set their callbacks on the dialog returned here, right after the call.
Ref<ConnectDialog> ConnectDialog::Show(Page page, const std::string& message, std::function<void()> onHide) {
    return DialogController::GetInstance()->ShowConnectDialog(page, message, std::move(onHide));
}

void ConnectDialog::Close() {
    if (auto dialogs = DialogController::GetInstance()) dialogs->HideConnectDialog();
}

void ConnectDialog::OnClose() { GetComponent<Dialog>()->Hide(); }

void ConnectDialog::ShowBox(const std::string& title, const std::string& message,
                            std::function<void()> closed) {
    // The closing action goes to the box itself; the OK button's own action is empty.
    DialogController::GetInstance()->ShowDialogBox(
        Localization::Get(title), Localization::Get(message), nullptr,
        {BoxButton("Ok", "Dialogs/ConfirmMenu_OK", {}, PalloColors::LightGreen)}, std::move(closed));
}

// What is wrong with a form, only the service knows exactly, but it speaks nothing but English.
std::string ConnectDialog::Explain(ConnectResultCode code, const std::string& message,
                                   ServiceErrorCode error) {
    constexpr const char* UNEXPLAINED = "ConnectGame/Connect_Failed";
    // These two cases have nothing to look up, so they get the general term.
    if (code == ConnectResultCode::FB_LOGIN_FAILED || message.empty()) return UNEXPLAINED;
    bool isEnglish = Localization::Current().code == "en";
    // A message that is itself a term goes back as it is. For InvalidParams an English player gets
    // the service's own words, ahead of the term found by number.
    if (Localization::Find(message) || (isEnglish && error == ServiceErrorCode::InvalidParams))
        return message;
    // With another language, InvalidParams comes down here too: first the term with the error's
    // number is tried, then the general one.
    std::string term = Format(Constants::Localization_PlayfabError, int(error));
    if (Localization::Find(term)) return term;
    // Only English players see a service message for which there is no term.
    return isEnglish ? message : UNEXPLAINED;
}

// A reference, so that callers work on the login's own object and not on a copy.
static AccountChange& Change() { return PlayerData::Instance().playerLogin->accountChange; }

// Static and without captures, so LogIn can pass it on as an action that outlives the dialog.
void ConnectDialog::RestartGame() {
    DialogController::GetInstance()->CloseDialog(DialogController::DialogType::PauseMenu);
    Change().LeaveGame();
    GameScreen::Instance()->LoadSceneByDefaults(Constants::Scene_Intro);
}

void ConnectDialog::OnCreate() {
    std::string platform = Application::Platform();
    if (MobileSpecificButtons) MobileSpecificButtons->SetActive(platform == "Android" || platform == "iOS");
}

void ConnectDialog::StartAndShowPage(Page page, const std::string& message) {
    currPage = page;
    // PAGES and ConnectPages must both keep the order of the enum. Waiting, for example, is the
    // sixth page and takes row 5: height 520, no close button, no options.
    auto& looks = PAGES[int(page)];
    // All go off before one goes on; the other way round, a panel that serves two pages would end
    // up hidden.
    for (auto& panel : ConnectPages) panel->SetActive(false);
    bool newUser = page == Page::CredentialsNewUser;
    NewUserFields->SetActive(newUser);
    // The exact opposite of the line above, so these fields are on for every page but
    // CredentialsNewUser.
    ExistingUserFields->SetActive(!newUser);
    ConnectPages[int(page)]->SetActive(true);
    BackgroundPanel->SetSize({BackgroundPanel->Width(), looks.height});
    HeaderText->text = Localization::Get(looks.header);
    CloseButton->SetActive(looks.closes);
    Options->SetActive(looks.hasOptions);
    // The message matters only to Confirmation and Result; the other pages ignore it.
    if (page == Page::Confirmation) ConfirmationMessage->text = Localization::Get(message);
    if (page == Page::Result) ResultMessage->text = Localization::Get(message);
}

void ConnectDialog::OnConfirmYes() {
    switch (currPage) {
        case Page::Credentials: return LogIn(Username->Value(), Password->Value());
        case Page::CredentialsNewUser:
            // The page isn't changed here: that is left to the callback, as ConnectButton does by
            // turning to Waiting.
            if (onNewUserCallback) onNewUserCallback(Email->Value(), Username->Value(), Password->Value());
            return;
        case Page::Confirmation:
            // Whoever set the callback takes over the whole decision, so it comes before the
            // dialog's own handling.
            if (onRevokeCallback) return onRevokeCallback(chosenAction);
            // Keeping the present game needs no login, so there is nothing left to do.
            if (chosenAction == RevokeAccountOption::ForceLinkCurrentAccount) return Close();
            return GoOnWithLogin();
        default: return;
    }
}

void ConnectDialog::OnConfirmNo() {
    // prevPage is where the form was entered from: Login_Method or SelectUserStatus.
    if (currPage == Page::Credentials || currPage == Page::CredentialsNewUser)
        StartAndShowPage(prevPage);
    else if (currPage == Page::Confirmation)
        StartAndShowPage(Page::Revoke_Warning);
}

void ConnectDialog::OnRevokeMethod(RevokeAccountOption option) {
    // Only remembered here; OnConfirmYes acts on it after the confirmation.
    chosenAction = option;
    // None closes the dialog without telling onRevokeCallback.
    if (option == RevokeAccountOption::None) return Close();
    bool keepsThisGame = option == RevokeAccountOption::ForceLinkCurrentAccount;
    StartAndShowPage(Page::Confirmation,
                     keepsThisGame ? "ConnectGame/Connect_DataKeep_LocalConfirmation" : Change().Question());
}

void ConnectDialog::OnLoginAndLinkUser(LoginIdentityProvider kind) {
    if (kind != LoginIdentityProvider::Facebook && kind != LoginIdentityProvider::Organic) return;
    prevPage = Page::Login_Method;
    loginType = kind;
    // With a game present the player confirms first, and OnConfirmYes then calls GoOnWithLogin.
    // Without one that step is skipped.
    if (Change().HasGame()) return StartAndShowPage(Page::Confirmation, Change().Question());
    GoOnWithLogin();
}

void ConnectDialog::GoOnWithLogin() {
    // Facebook needs no form here, so LogIn gets an empty name and password. Organic goes to the
    // form, whose yes button calls LogIn.
    if (loginType == LoginIdentityProvider::Facebook) return LogIn();
    StartAndShowPage(Page::Credentials);
}

void ConnectDialog::SelectUserType(bool newUser) {
    prevPage = Page::SelectUserStatus;
    // A new user keeps the present game, while an existing one logs in to another account, and the
    // game has to start over.
    restartGameAfterConnect = !newUser;
    if (newUser) return StartAndShowPage(Page::CredentialsNewUser);
    // Yes leads on to Credentials, since loginType is Organic unless OnLoginAndLinkUser has
    // changed it. No on that form returns to SelectUserStatus.
    StartAndShowPage(Page::Confirmation, Change().Question());
}

void ConnectDialog::OnResetPassword() {
    // Closed first, because a box opens behind the dialogs that are already open.
    Close();
    ShowBox("ConnectGame/Login", "ConnectGame/ResetPassword_Confirmation");
}

// The back key may have closed the dialog meanwhile, which does not stop the login.
static void OnConnectResult(ConnectResultCode code, const std::string& message,
                            const std::function<void()>& signedIn) {
    // Also closed first, for the same reason: otherwise the failure box would wait behind it.
    ConnectDialog::Close();
    if (code != ConnectResultCode::SUCCESS) return ConnectDialog::ShowBox("ConnectGame/Connect", message);
    if (signedIn) signedIn();
}

void ConnectDialog::LogIn(const std::string& userName, const std::string& password) {
    // Shown before the request, so that an answer that comes at once can still close it.
    StartAndShowPage(Page::Waiting);
    auto attempter = LoginAttempter::Instance();
    if (!attempter)
        return OnConnectResult(ConnectResultCode::COMMON_FAILED, "ConnectGame/Connect_Failed", {});
    // What follows a success is chosen now and copied into the callback, which then touches no
    // member of the dialog.
    attempter->TryLoginWithLinkedAccount_BeforeFrictionless(
        loginType, userName, password,
        [signedIn = restartGameAfterConnect ? RestartGame : onSignedIn](
            ConnectResultCode code, const std::string& message, ServiceErrorCode error) {
            // The process ends on success and failure alike, before the player sees the result.
            if (auto attempter = LoginAttempter::Instance()) attempter->StopProcess();
            OnConnectResult(code, Explain(code, message, error), signedIn);
        });
}
