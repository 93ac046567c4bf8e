/*
 * Checks the error box for players on its own, without a game screen: what it says, which button
 * it offers and what a press on that button does. Box() lets the box come up and describes it, and
 * PressItsButton() answers it, so the two are called in turn.
 */
#include "game/appflow/PlayfabErrorDialog.h"

#include "engine/core/Scene.h"
#include "engine/data/Localization.h"
#include "engine/services/HostedBackend.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "tests/support/PlayersDevice.h"

struct PlayfabErrorDialogTest : PlayersDevice {
    // The message and the button's name of the box that has come up.
    std::string Box() {
        Run(0.5f);
        auto all = Dialogs::All();
        // Gives an empty text when no box is open, which lets a test check for its absence in the
        // same way.
        return all.empty() ? "" : all[0]->message->text.Get() + " / " + all[0]->buttons[0]->object.name;
    }
    // Needs an open box, as it takes the first one without asking, so Box() should have found one
    // before.
    void PressItsButton() {
        Dialogs::All()[0]->buttons[0]->Click();
        Run(1);
    }
};

TEST_F(PlayfabErrorDialogTest, AFailedLoginIsTriedAgainWhenThePlayerSaysSo) {
    auto& player = Start();
    Localization::Import(*Resources::LoadFile("Localization.csv"));
    PlayfabErrorDialog::Watch({});
    // Uses up the first attempt and the first retry. The box therefore comes twice with the same
    // words, and the second press logs the player in.
    HostedBackend::Get().MakeFail("Login", ServiceErrorCode::ServiceUnavailable, 2);
    player.playerDataLoaded = false;
    player.StartDefaultLogin();
    EXPECT_EQ(Box(), "The service is resting. Please try again soon. / Retry");
    PressItsButton();
    EXPECT_EQ(Box(), "The service is resting. Please try again soon. / Retry");
    EXPECT_FALSE(player.playerLogin->loggedIn.Get());
    PressItsButton();
    EXPECT_EQ(Box(), "");
    EXPECT_TRUE(player.playerLogin->loggedIn.Get());

    PlayFabWrapper::Instance().AddFriend(InputFieldType::Password, "x");
    EXPECT_NE(Box().find("/ Restart"), std::string::npos);
    PressItsButton();
    EXPECT_TRUE(Scenes::IsLoaded("Meadow"));  // through the game's start
    EXPECT_TRUE(player.playerDataLoaded);
    // The restart has dropped the login that succeeded above, although the player's data is loaded
    // again.
    EXPECT_FALSE(player.playerLogin->loggedIn.Get());
}
