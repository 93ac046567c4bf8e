/*
 * Links the player's game with the account service named by loginType, or offers to end a Facebook
 * link. The button stays disabled until the login attempter has told whether a link exists, and a
 * click then needs a logged-in player. Requests go to PlayerConnect, and their answers come back
 * through Result() to OnConnectResult, which shows a box. When the service's account is claimed by
 * another player, it turns the dialog to the revoke page instead, and OnRevoke either forces the
 * link or logs in to that other account.
 */
#include "game/menus/account/ConnectButton.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/gameplay_ui/dialogs/BoxParts.h"
#include "game/menus/account/ConnectDialog.h"
#include "game/playerdata/PlayerData.h"

using Code = ConnectResultCode;
using Kind = LoginIdentityProvider;
using Page = ConnectDialogPage;

REFLECT(ConnectButton) {
    FIELD(loginType);
    FIELD(checkMark);
    OPERATION(OnClick);
}

void ConnectButton::SetEnabled(bool enable) {
    if (auto button = GetComponent<Button>()) button->interactable = enable;
}

// Once the player's data are there. Without anybody to ask, nothing happens.
void ConnectButton::WhenLinkIsKnown(std::function<void(bool linked)> then) {
    // First lets one true value through, so the question is put once per call, even if the data
    // are loaded again later.
    PlayerTitleData::Instance()
        .dataLoaded.AsStream()
        .First([](bool loaded) { return loaded; })
        .Subscribe(this, [=, this](bool) {
            auto attempter = LoginAttempter::Instance();
            if (!attempter) return;
            // The callers' actions hold a bare this, so they may run only while the Ref shows that
            // the button still exists.
            attempter->IsThisAccountAlreadyLinkedTo(loginType,
                                                    [self = Ref<ConnectButton>(this), then](bool linked) {
                                                        if (self) then(linked);
                                                    });
        });
}

void ConnectButton::OnStart() {
    // Off until the answer is in, so that no click acts on knownAsLinked while it still has its
    // default of false.
    SetEnabled(false);
    if (checkMark) checkMark->SetActive(false);
    WhenLinkIsKnown([this](bool linked) {
        // TryToLinkFacebook later decides by this between linking and offering to unlink.
        knownAsLinked = linked;
        if (checkMark) checkMark->SetActive(linked);
        SetEnabled(true);
    });
}

// This button may go with the settings, so a copy without looks sees the connecting through.
void ConnectButton::OnClick() {
    auto settings =
        DialogController::GetInstance()->GetOpenDialog(DialogController::DialogType::SettingsDialog);
    if (!settings) return Connect();
    auto errand = SceneObject::Create("Connecting")->AddComponent<ConnectButton>();
    // The copy needs these two values because Connect and TryToLinkFacebook branch on them. Its
    // checkMark stays unset, which the null tests allow for.
    errand->loginType = loginType;
    errand->knownAsLinked = knownAsLinked;
    settings->Hide();
    errand->Connect();
}

void ConnectButton::Connect() {
    if (!PlayerData::Instance().playerLogin->loggedIn.Get())
        return ConnectDialog::ShowBox("ConnectGame/Connect", "ConnectGame/Available_After_LoggedIn");
    // The service is chosen only once its login is there. A loginType other than Organic or
    // Facebook does nothing.
    PlayerData::Instance().playerLogin->WhenLoggedInToService([self = Ref<ConnectButton>(this)] {
        if (self && self->loginType == Kind::Organic) self->TryToLinkPlayFab();
        if (self && self->loginType == Kind::Facebook) self->TryToLinkFacebook();
    });
}

ConnectFinished ConnectButton::Result() {
    return [self = Ref<ConnectButton>(this)](Code code, const std::string& message, ServiceErrorCode error) {
        if (self) self->OnConnectResult(code, message, error);
    };
}

void ConnectButton::TryToLinkPlayFab() {
    // The waiting page has no close button, so the outcomes below have to replace or close it.
    ConnectDialog::Show(Page::Waiting);
    // Tested here because WhenLinkIsKnown stays silent without an attempter, and the waiting page
    // would then remain.
    if (!LoginAttempter::Instance())
        return OnConnectResult(Code::COMMON_FAILED, "ConnectGame/Connect_Failed", {});
    WhenLinkIsKnown([this](bool linked) {
        if (linked)
            return OnConnectResult(Code::ALREADY_LINKEDTO,
                                   Constants::Localization_PlayfabError_AlreadyLinked_Organic, {});
        // The callback belongs to the dialog and not to a page, so it is still set when
        // SelectUserType turns to the form for new users and OnConfirmYes calls it.
        ConnectDialog::Show(Page::SelectUserStatus)->onNewUserCallback =
            [result = Result()](const std::string& email, const std::string& userName,
                                const std::string& password) {
                // Mind the order: the callback receives the e-mail address first, while
                // AddUserNamePassword takes the user name first.
                PlayerConnect::AddUserNamePassword(userName, email, password, result);
                ConnectDialog::Show(Page::Waiting);
            };
    });
}

void ConnectButton::TryToLinkFacebook() {
    // OnRevoke may have set this in an earlier attempt, and a plain link must not restart the
    // game.
    restartGameAfterConnect = false;
    if (knownAsLinked) return AskToUnlink();
    ConnectDialog::Show(Page::Waiting);
    if (!LoginAttempter::Instance())
        return OnConnectResult(Code::COMMON_FAILED, "ConnectGame/Connect_Failed", {});
    WhenLinkIsKnown([this](bool linked) {
        // Asked anew, since a link may have been made after OnStart got its answer.
        if (linked)
            return OnConnectResult(Code::ALREADY_LINKEDTO,
                                   Constants::Localization_PlayfabError_AlreadyLinked_Facebook, {});
        // The first try is without force. Only a claimed account and the player's choice to keep
        // this game lead to Link(true).
        Link(false);
    });
}

void ConnectButton::Link(bool force) { PlayerConnect::LinkAccountWith(loginType, force, Result()); }

void ConnectButton::AskToUnlink() {
    // Captures nothing, so it works even if this button is gone when the player answers.
    auto unlink = [] {
        ConnectDialog::Show(Page::Waiting);
        PlayerConnect::UnlinkFacebook([](Code code, const std::string&, ServiceErrorCode) {
            ConnectDialog::Close();
            if (code == Code::SUCCESS)
                return ConnectDialog::ShowBox("ConnectGame/Connect_Success", "ConnectGame/Unlink_Done");
            ConnectDialog::ShowBox("ConnectGame/Error", "ConnectGame/Connect_Failed");
        });
    };
    DialogController::GetInstance()->ShowDialogBox(
        Localization::Get("ConnectGame/Service_Facebook"), Localization::Get("ConnectGame/Unlink_Question"),
        nullptr,
        {BoxButton("Yes", "Dialogs/ConfirmMenu_Yes", unlink, PalloColors::Green),
         BoxButton("No", "Dialogs/ConfirmMenu_No", {}, PalloColors::LightRed)});
}

void ConnectButton::OnConnectResult(Code code, const std::string& message, ServiceErrorCode error) {
    // The service's account belongs to another player: which game is to stay?
    if (error == ServiceErrorCode::LinkedAccountAlreadyClaimed) {
        // Returns before Close below, so the dialog stays open for the choice. The dialog calls
        // this back from OnConfirmYes, after the player has confirmed.
        ConnectDialog::Show(Page::Revoke_Warning)->onRevokeCallback =
            [self = Ref<ConnectButton>(this)](auto option) {
                if (self) self->OnRevoke(option);
            };
        return;
    }
    ConnectDialog::Close();
    // The flag is copied into the closing action, which therefore doesn't need this button any
    // more.
    if (code == Code::SUCCESS)
        return ConnectDialog::ShowBox("ConnectGame/Connected", "ConnectGame/Connect_Success",
                                      [restart = restartGameAfterConnect] {
                                          if (restart) ConnectDialog::RestartGame();
                                      });
    // An account that is linked already gets the title for a connected one, not the one for an
    // error.
    ConnectDialog::ShowBox(code == Code::ALREADY_LINKEDTO ? "ConnectGame/Connected" : "ConnectGame/Error",
                           ConnectDialog::Explain(code, message, error));
}

void ConnectButton::OnRevoke(RevokeAccountOption option) {
    // Repeats the same link with force, and the answer comes to OnConnectResult again.
    if (option == RevokeAccountOption::ForceLinkCurrentAccount) return Link(true);
    auto attempter = LoginAttempter::Instance();
    if (option != RevokeAccountOption::LoginToExistingAccount || !attempter) return;
    attempter->TryLoginWithLinkedAccount_BeforeFrictionless(
        Kind::Facebook, {}, {},
        [self = Ref<ConnectButton>(this)](Code code, const std::string& message, ServiceErrorCode error) {
            // Stops the process even if the button is gone, hence before the test of self.
            if (auto attempter = LoginAttempter::Instance()) attempter->StopProcess();
            if (!self) return;
            // Must be set before OnConnectResult, which reads it for the box. It has an effect
            // only on success.
            self->restartGameAfterConnect = true;
            self->OnConnectResult(code, message, error);
        });
}
