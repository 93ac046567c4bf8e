#include "game/backend/ConnectDialog.h"

#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/backend/ConnectButton.h"
#include "game/backend/LoginAttempter.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "tests/support/PlayersDevice.h"

using Page = ConnectDialogPage;

// A player presses the button that stands for accounts with a name and a password.
struct ConnectDialogTest : PlayersDevice {
    ConnectDialogTest() {
        Play();
        Localization::Import(*Resources::LoadFile("Localization.csv"));
    }
    void Play() {
        auto& player = Start();
        Scenes::Define("Intro", [this] { restarts++; });
        player.StartDefaultLogin();
        Run(0.5f);
    }
    void PressConnect(bool withAttempter = true) {
        if (withAttempter && !LoginAttempter::Instance())
            SceneObject::Create()->AddComponent<LoginAttempter>();
        button = SceneObject::Create()->AddComponent<ConnectButton>();
        Run(0.2f);
        button->OnClick();
        Run(0.5f);
    }
    void Press(const char* name) {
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
    Write("anna@example.com", "anna", "short");
    Press("Yes");
    EXPECT_EQ(TakeBox(), "A password has 6 to 100 characters");

    PressConnect();
    Press("New");
    Write("anna@example.com", "anna", "open anna");
    Press("Yes");
    EXPECT_FALSE(ConnectDialog::Open());
    EXPECT_EQ(TakeBox(), "You are connected.");
    EXPECT_EQ(restarts, 0);

    PressConnect();
    EXPECT_EQ(TakeBox(), "This name belongs to another game already.") << "it is connected";

    PlayFabWrapper::Instance().SetUserId("another device");
    Play();
    PressConnect();
    Press("Existing");
    EXPECT_EQ(ConnectDialog::Open()->ConfirmationMessage->text.Get(), "Take the game of your account?");
    Press("Yes");
    EXPECT_EQ(CurrentPage(), Page::Credentials);
    Write("", "anna", "wrong");
    Press("Yes");
    EXPECT_EQ(TakeBox(), "The name or the password is wrong");
    EXPECT_EQ(restarts, 0);

    PressConnect();
    Press("Existing");
    Press("Yes");
    Write("", "anna", "open anna");
    Press("Yes");
    EXPECT_EQ(restarts, 1);
}

TEST_F(ConnectDialogTest, WhoCannotBeConnectedHearsWhy) {
    PressConnect(false);
    EXPECT_EQ(TakeBox(), "The connection failed. Please try again.");

    SceneObject::Create()->AddComponent<LoginAttempter>();
    button->loginType = LoginIdentityProvider::Facebook;
    button->OnClick();
    Run(1);
    EXPECT_EQ(TakeBox(), "The connection failed. Please try again.");

    PlayerData::Instance().playerLogin->loggedIn = false;
    button->OnClick();
    Run(0.2f);
    EXPECT_EQ(TakeBox(), "You can do this once you are logged in.");
}

TEST_F(ConnectDialogTest, AClaimedAccountAsksWhichGameStays) {
    auto dialog = ConnectDialog::Show(Page::Revoke_Warning);
    RevokeAccountOption chosen = RevokeAccountOption::None;
    dialog->onRevokeCallback = [&](auto option) { chosen = option; };
    Press("KeepThis");
    EXPECT_EQ(dialog->ConfirmationMessage->text.Get(), "Keep the game on this device?");
    Press("No");
    EXPECT_EQ(CurrentPage(), Page::Revoke_Warning);
    Press("KeepOther");
    Press("Yes");
    EXPECT_EQ(chosen, RevokeAccountOption::LoginToExistingAccount);
}
