#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/core/Component.h"
#include "game/backend/PlayerConnect.h"

class InputField;
class Rectangle;
class Text;

ENUM(ConnectDialogPage, Login_Method, Credentials, Revoke_Warning, Confirmation, Result, Waiting,
     CredentialsNewUser, SelectUserStatus)
ENUM(RevokeAccountOption, None, ForceLinkCurrentAccount, LoginToExistingAccount)

// Leads the player through connecting the game with an account, page by page. One is open at a time.
class ConnectDialog : public Component {
public:
    // Opens it, or turns the open one to the page; that one keeps the hide action that it has.
    static Ref<ConnectDialog> Show(ConnectDialogPage page, const std::string& message = {},
                                   std::function<void()> onHide = {});
    static Ref<ConnectDialog> Open();  // none when it is closed
    static void Close();
    // A box with an OK button, behind those that are open already. Texts are terms where there are such.
    static void ShowBox(const std::string& title, const std::string& message,
                        std::function<void()> closed = {});
    // A failure as a message for such a box.
    static std::string Explain(ConnectResultCode code, const std::string& message, ServiceErrorCode error);
    static void RestartGame();  // from the title screen, with the data of the account that is logged in then

    // Set in the template.
    std::vector<Ref<SceneObject>> ConnectPages;  // by ConnectDialogPage
    Ref<Text> HeaderText, ConfirmationMessage, ResultMessage;
    Ref<InputField> Email, Username, Password;
    Ref<SceneObject> CloseButton, Options, NewUserFields, ExistingUserFields, MobileSpecificButtons;
    Ref<Rectangle> BackgroundPanel;

    std::function<void(const std::string& email, const std::string& userName, const std::string& password)>
        onNewUserCallback;
    std::function<void(RevokeAccountOption)> onRevokeCallback;
    std::function<void()> onSignedIn;  // unless the game starts over
    bool restartGameAfterConnect = false;

    void OnCreate() override;
    void StartAndShowPage(ConnectDialogPage page, const std::string& message = {});
    ConnectDialogPage CurrentPage() const { return currPage; }

    // What the controls do.
    void OnConfirmYes();
    void OnConfirmNo();
    void OnRevokeMethod(RevokeAccountOption option);
    void OnLoginAndLinkUser(LoginIdentityProvider kind);
    void SelectUserType(bool newUser);
    void OnResetPassword();
    void OnClose();

private:
    void GoOnWithLogin();
    void LogIn(const std::string& userName = {}, const std::string& password = {});

    ConnectDialogPage currPage = ConnectDialogPage::Login_Method, prevPage = ConnectDialogPage::Login_Method;
    RevokeAccountOption chosenAction = RevokeAccountOption::None;
    LoginIdentityProvider loginType = LoginIdentityProvider::Organic;
};
