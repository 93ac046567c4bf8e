#include "engine/core/Template.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/services/SignIn.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/Text.h"
#include "game/menus/panels/VersusController.h"
#include "game/playerdata/DrawingData.h"
#include "game/services/AchievementSocialPlatformManager.h"
#include "game/services/DrawingSharer.h"
#include "game/services/FacebookManager.h"
#include "game/services/prizes/VersusChallengeController.h"
#include "game/services/prizes/VersusTab.h"
#include "tests/game/services/ServicesDevice.h"

struct PlatformTest : ServicesDevice {
    // Members are set up in the order they are declared, so the local platform is in use before
    // the manager is fetched.
    LocalGamePlatform& platform = GamePlatform::Use<LocalGamePlatform>();
    AchievementSocialPlatformManager& manager = AchievementSocialPlatformManager::Instance();
};

TEST_F(PlatformTest, ThePlayerIsAskedToSignInOnce) {
    std::vector<bool> answers;
    // Both callers ask before any answer has come. They share one request, and each still gets its
    // own reply.
    for (int caller = 0; caller < 2; caller++)
        manager.SignIn([&](bool success) { answers.push_back(success); });
    Run(0.2f);
    // With the sign-in refused, neither the report nor the achievement screen may ask again or get
    // through, so the count of requests stays at 1.
    manager.ReportAchievement("first", 50);
    manager.ShowAchievementUI();
    Run(0.2f);
    EXPECT_THAT(answers, testing::ElementsAre(false, false));
    EXPECT_EQ(platform.requests, 1);
    EXPECT_TRUE(platform.achievements.empty());
    EXPECT_EQ(platform.screensShown, 0);
}

TEST_F(PlatformTest, AReportWaitsForTheSignIn) {
    platform.account = "Mira";
    // No sign-in was asked for first. The report itself has to bring it about and hold on to its
    // 50 until the account is there.
    manager.ReportAchievement("first", 50);
    Run(0.2f);
    EXPECT_TRUE(manager.bLoggedIn.Get());
    EXPECT_EQ(manager.achievementList[GameService::GOOGLEPLAY]["first"], 50);
}

TEST_F(PlatformTest, AStoreWithoutAGameServiceNeverAsks) {
    platform.account = "Mira";
    // An account is at hand, so this edition alone is the reason why no request is made.
    platform.amazonEdition = true;
    manager.SignIn();
    Run(0.2f);
    EXPECT_EQ(platform.requests, 0);
    EXPECT_FALSE(manager.bLoggedIn.Get());
}

TEST_F(PlatformTest, TheSocialNetworkHearsOfOneStart) {
    auto& network = SocialNetwork::Use<LocalSocialNetwork>();
    // The second call has to return the same manager, and the network must see a single activation
    // for both.
    EXPECT_EQ(FacebookManager::CreateAndInit(), FacebookManager::CreateAndInit());
    Run(0.1f);
    EXPECT_EQ(network.activations, 1);
}

TEST_F(PlatformTest, ASharedDrawingIsOnItsCardAndThePlayerIsToldWhere) {
    Window::Open({"test"});
    // One flat colour fills the whole texture, so a single pixel on the finished card is enough to
    // recognise the drawing.
    const Color32 CRAYON{200, 30, 160};
    auto drawing = std::make_shared<DrawingData>();
    drawing->name = "Zip";
    drawing->sprite = Sprite::Create(std::make_shared<Texture>(8, 8, CRAYON));
    // Shares the same drawing twice to show that the second file does not overwrite the first. The
    // sharer is also expected to remove itself when it is done.
    for (int time = 0; time < 2; time++) {
        auto sharer = Resources::Load<Template>("Prefabs/DrawingSharer")->Instantiate();
        sharer->GetComponent<DrawingSharer>()->ShareDrawing(DrawingType::Sword, drawing);
        Run(0.2f);
        EXPECT_FALSE(sharer);
    }
    auto shared = Files::List("Shared");
    ASSERT_EQ(shared.size(), 2u);
    EXPECT_EQ(Texture::DecodePng(*Files::Read("Shared/" + shared[0]))->GetPixel(512, 612), CRAYON);
    // The front dialog belongs to the first share, and its message has to end in that file's name.
    EXPECT_THAT(Dialogs::All().front()->message->text.Get(), testing::EndsWith(shared[0]));
}

TEST_F(PlatformTest, APrizeChallengeIsTakenAdvancedAndWon) {
    auto& prizes = PrizeService::Use<LocalPrizeService>();
    auto& challenges = VersusChallengeController::Instance();
    // With no challenge open yet, the list holds a placeholder id instead of being empty. Reaching
    // later stages then opens one challenge and after that a second.
    EXPECT_THAT(challenges.GetAvailableEventIds(), testing::ElementsAre("EMPTY"));
    PlayerData::Instance().SaveFurthestStageReached("Level_1x3");
    EXPECT_THAT(challenges.GetAvailableEventIds(), testing::ElementsAre("versus_oozes"));
    PlayerData::Instance().SaveFurthestStageReached("Level_2x1");
    EXPECT_THAT(challenges.GetAvailableEventIds(), testing::ElementsAre("versus_oozes", "versus_ink"));

    // The 2 is the number of kills that wins this offer.
    prizes.offers["versus_oozes"] = {{"versus_oozes", "Ooze race", "A sticker"}, 2};
    VersusController::Instance();
    Run(0.1f);
    EXPECT_EQ(VersusController::GetExternalPlayerIdFromSaveData(), "player0");
    PlayerCreatureStat kill{PlayerActionType::Kill, CreatureID::GreenPuddyOoze, CreatureType::PuddyOoze,
                            DrawingType::None, ToolType::Sword};
    challenges.UpdateChallengeStat(kill);  // nobody is signed in yet
    // Opening the prize pages is what comes between the ignored kill and the counted one.
    prizes.Show(PrizeService::View::Pages, "");
    Run(0.1f);
    challenges.UpdateChallengeStat(kill);
    challenges.UpdateChallengeStat(
        {PlayerActionType::Kill, CreatureID::Troll, CreatureType::Troll, DrawingType::None});
    // Three updates have been sent and one counted: the first came too early, and a troll is no
    // ooze.
    EXPECT_EQ(prizes.offers.at("versus_oozes").challenge.progress, 1);
    // The second counted kill reaches the goal of 2, which completes the challenge. The saved
    // counters then show one accepted and one completed.
    challenges.UpdateChallengeStat(kill);
    Run(0.1f);
    EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("VersusAcceptedCount"), "1");
    EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("VersusCompletedCount"), "1");
}

TEST_F(PlatformTest, ThePrizeTabHidesWhilePrizesAreOff) {
    auto tab = SceneObject::Create("Tab");
    tab->AddComponent<PrizeButton>();
    tab->AddComponent<VersusTab>();
    // The setting for the versus system is on, and the tab must still hide, so that flag is not
    // enough to show it.
    Fetch(R"({"LEVEL_STATES": true, "VERSUS_SYSTEM": true})");
    EXPECT_FALSE(tab->IsActive());
}
