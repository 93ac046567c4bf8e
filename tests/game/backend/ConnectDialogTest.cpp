/*
 * Leads a player through the dialog that connects a game to a name and a password, by pressing its
 * buttons and reading the boxes that follow. The fixture logs in to the service and replaces the
 * scene "Transition" by a counter, which shows whether the game would start over. A test usually
 * calls PressConnect, then Press and Write for each page, and ends with TakeBox. Each of these
 * lets some time pass where the game needs it, except Write, which just fills in the fields.
 */
#include "game/menus/account/ConnectDialog.h"

#include <gmock/gmock.h>

#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/menus/account/ConnectButton.h"
#include "game/menus/account/LoginButton.h"
#include "tests/support/DialogsDevice.h"

using Page = ConnectDialogPage;

// A player presses the button that stands for accounts with a name and a password.
struct ConnectDialogTest : PlayersDevice {
    ConnectDialogTest() {
        Play();
        Localization::Import(*Resources::LoadFile("Localization.csv"));
    }
    void Play() {
        auto& player = Start();
        AddDialogScreen();
        Scenes::Define("Transition", [this] { restarts++; });
        player.StartDefaultLogin();
        Run(0.5f);
    }
    // An attempter that is already there is used again. Without one, connecting has to fail with a
    // message.
    void PressConnect(bool withAttempter = true) {
        if (withAttempter && !LoginAttempter::Instance())
            SceneObject::Create()->AddComponent<LoginAttempter>();
        button = SceneObject::Create()->AddComponent<ConnectButton>();
        Run(0.2f);
        button->OnClick();
        Run(0.5f);
    }
    void Press(const char* name) {
        // Returns right after the first match, because the click may change the page or close the
        // dialog and so invalidate the list being walked. A dialog must be open.
        for (auto& one : ConnectDialog::Open()->object.GetComponentsInChildren<Button>())
            if (one->object.name == name) return one->Click(), Run(0.6f);
        ADD_FAILURE() << "no button " << name << " on this page";
    }
    void Write(const std::string& email, const std::string& name, const std::string& password) {
        auto dialog = ConnectDialog::Open();
        dialog->Email->SetValue(email);
        dialog->Username->SetValue(name);
        dialog->Password->SetValue(password);
    }
    static Page CurrentPage() { return ConnectDialog::Open()->CurrentPage(); }
    // The message of the box that is open, which is then closed.
    std::string TakeBox() {
        auto all = Dialogs::All();
        if (all.empty() || !all[0]->message) return "no box";
        // The text is copied before the box is hidden. With no box open the caller gets "no box",
        // which then shows up in the failed comparison.
        std::string message = all[0]->message->text;
        all[0]->Hide();
        Run(0.5f);
        return message;
    }

    Ref<ConnectButton> button;
    int restarts = 0;
};

TEST_F(ConnectDialogTest, ANewPlayerGetsANameAndLaterFindsTheGameAgain) {
    PressConnect();
    EXPECT_EQ(CurrentPage(), Page::SelectUserStatus);
    Press("New");
    Press("No");
    EXPECT_EQ(CurrentPage(), Page::SelectUserStatus);
    Press("New");
    // This password has five characters, one too few. The dialog doesn't stay open after the
    // message, so it is opened again for the next try.
    Write("anna@example.com", "anna", "short");
    Press("Yes");
    EXPECT_EQ(TakeBox(), "A password has 6 to 100 characters");

    PressConnect();
    Press("New");
    Write("anna@example.com", "anna", "open anna");
    Press("Yes");
    EXPECT_FALSE(ConnectDialog::Open());
    EXPECT_EQ(TakeBox(), "You are connected.");
    // A name added to the current account keeps the game that is running, so nothing starts over.
    EXPECT_EQ(restarts, 0);

    PressConnect();
    EXPECT_EQ(TakeBox(), "This account is already connected.");

    // With another id the service takes this for a different device, so Play logs in to an account
    // that has no name yet.
    PlayFabWrapper::Instance().SetUserId("another device");
    Play();
    PressConnect();
    Press("Existing");
    EXPECT_THAT(ConnectDialog::Open()->ConfirmationMessage->text.Get(),
                testing::HasSubstr("never get it back"));
    Press("Yes");
    EXPECT_EQ(CurrentPage(), Page::Credentials);
    // The email may stay empty here: for an existing account the name and the password are enough.
    Write("", "anna", "wrong");
    Press("Yes");
    Run(1);  // this device's game goes to its own account first
    EXPECT_EQ(TakeBox(), "The name or the password is wrong. New here? Just play!");
    // A failed login must not throw the player out of the running game. Only the right password
    // below leads to a restart, and to exactly one.
    EXPECT_EQ(restarts, 0);

    PressConnect();
    Press("Existing");
    Press("Yes");
    Write("", "anna", "open anna");
    Press("Yes");
    Run(2);
    EXPECT_EQ(restarts, 1);
}

TEST_F(ConnectDialogTest, WhoCannotBeConnectedHearsWhy) {
    // Three causes are tried in turn: no attempter, a provider that can't be used here, and a
    // player who isn't logged in. The last one has a message of its own.
    PressConnect(false);
    EXPECT_EQ(TakeBox(), "The connection failed. Please try again.");

    SceneObject::Create()->AddComponent<LoginAttempter>();
    button->loginType = LoginIdentityProvider::Facebook;
    button->OnClick();
    Run(1);
    EXPECT_EQ(TakeBox(), "The connection failed. Please try again.");

    PlayerData::Instance().playerLogin->loggedIn = false;
    button->OnClick();
    // The answer comes sooner than in the other cases, as no login is tried.
    Run(0.2f);
    EXPECT_EQ(TakeBox(), "You can do this once you are signed in.");
}

TEST_F(ConnectDialogTest, WhoClosesTheDialogMeanwhileStillHearsHowTheLoginWent) {
    PressConnect();
    Press("Existing");
    Press("Yes");
    Write("", "nobody", "open sesame");
    // Called directly because Press would let 0.6 seconds pass, and the login might be answered
    // before the dialog is hidden.
    ConnectDialog::Open()->OnConfirmYes();
    Dialogs::HideAll(true);
    Run(2);
    EXPECT_EQ(TakeBox(), "The name or the password is wrong. New here? Just play!");
}

TEST_F(ConnectDialogTest, ConnectingGoesOnWhenItsButtonGoesWithTheSettings) {
    SceneObject::Create()->AddComponent<LoginAttempter>();
    auto settings = Dialogs::Show({});
    DialogController::Register(DialogController::DialogType::SettingsDialog, settings);
    // The button sits on the settings dialog, which closes when the next dialog opens. The button
    // is destroyed with it, so the rest of the process must not depend on it.
    settings->object.AddComponent<ConnectButton>()->OnClick();
    Run(1);
    EXPECT_FALSE(settings);
    Press("New");
    Write("anna@example.com", "anna", "open anna");
    Press("Yes");
    EXPECT_EQ(TakeBox(), "You are connected.");
}

TEST_F(ConnectDialogTest, AClaimedAccountAsksWhichGameStays) {
    auto dialog = ConnectDialog::Show(Page::Revoke_Warning);
    RevokeAccountOption chosen = RevokeAccountOption::None;
    // Called with the choice once it has been confirmed. "No" leads back to the warning, where the
    // other game can still be chosen.
    dialog->onRevokeCallback = [&](auto option) { chosen = option; };
    Press("KeepThis");
    EXPECT_EQ(dialog->ConfirmationMessage->text.Get(), "Play on with the game from this device?");
    Press("No");
    EXPECT_EQ(CurrentPage(), Page::Revoke_Warning);
    Press("KeepOther");
    Press("Yes");
    EXPECT_EQ(chosen, RevokeAccountOption::LoginToExistingAccount);
}

TEST_F(ConnectDialogTest, WhoKeepsTheGameOnThisDeviceIsNotAskedToLogIn) {
    PressConnect();
    Press("Existing");
    // Declining to give up this device's game leads to the warning page rather than to the
    // credentials, and keeping the game there ends the dialog.
    Press("No");
    Press("KeepThis");
    Press("Yes");
    EXPECT_FALSE(ConnectDialog::Open());
}

TEST_F(ConnectDialogTest, WhoOpenedItHearsThatItHides) {
    std::string heard;
    ConnectDialog::Show(Page::Login_Method, {}, [&] { heard += "first"; });
    // Showing a page while the dialog is open changes the page but doesn't replace the opener.
    // Just the first callback runs, and it runs once.
    ConnectDialog::Show(Page::Waiting, {}, [&] { heard += "second"; });
    ConnectDialog::Close();
    Run(1);
    EXPECT_EQ(heard, "first");
}

TEST_F(ConnectDialogTest, ALoginButtonChecksItsFormAndSendsIt) {
    using enum InputFieldType;
    // The callback is empty because the login itself is what matters: the form is sent to the
    // service further down.
    PlayerData::Instance().playerLogin->WhenLoggedInToService([] {});
    Run(1);
    auto login = SceneObject::Create()->AddComponent<LoginButton>();

    InputButton::Inputs form;
    // The fields come from the button itself, so the form holds what it asks for.
    for (auto type : login->RequiredFields()) form[type] = SceneObject::Create()->AddComponent<InputField>();
    // Fills in the form and returns the types that have at least one message. It also checks that
    // the button calls a form valid exactly when there are none.
    auto faults = [&](const char* name, const char* email, const char* password, const char* again) {
        form[Username]->SetValue(name);
        form[Email]->SetValue(email);
        form[Password]->SetValue(password);
        form[ConfirmPassword]->SetValue(again);
        auto errors = Validation::EmptyErrorDictionary();
        bool valid = login->VerifyInputFields(form, errors);
        std::vector<InputFieldType> wrong;
        for (auto& [type, messages] : errors)
            if (!messages.empty()) wrong.push_back(type);
        EXPECT_EQ(valid, wrong.empty());
        return wrong;
    };
    EXPECT_EQ(faults("a", "anna@example.com", "secret", "secret"), std::vector{Username});
    EXPECT_EQ(faults("anna", "anna", "secret", "secret"), std::vector{Email});
    // The repeated password differs here as well, but a password that is too short is reported
    // alone, so the player gets one message at a time.
    EXPECT_EQ(faults("anna", "anna@example.com", "short", "other"), std::vector{Password});
    EXPECT_EQ(faults("anna", "anna@example.com", "secret", "other"), std::vector{ConfirmPassword});
    EXPECT_TRUE(faults("anna", "anna@example.com", "secret", "secret").empty());

    // Sends the values of the last call above, the one without faults. Another call placed in
    // between would change what is sent.
    login->ConnectAccount(form);
    Run(0.2f);
    EXPECT_TRUE(PlayerData::Instance().playerLogin->accountChange.HasName());
    // Logging in by name shows that the service really has stored the name and the password, and
    // not just the device.
    PlayFabWrapper::Instance().LoginWith(LoginMethod::Username, {LoginMethod::Username, "anna", "secret"});
    Run(1);
    auto& account = *PlayerData::Instance().LastLoginResult()->InfoResultPayload->Account;
    EXPECT_EQ(account.DisplayName, "anna");
    EXPECT_EQ(account.FirstLogin, account.Created);
}
