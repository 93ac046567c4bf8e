/*
 * Plays small stages with a real hero and checks what follows his death: the menu's offers,
 * revivals paid with ink or a film, restarts, and the health that is saved. Play builds the stage
 * and waits for the hero; from there Die reaches the menu through the game's own flow, while Offer
 * opens it directly with a chosen ContinueState. The tests then press buttons and compare the
 * hero, the purse and the saved file. Quitting, the health dialog and the developer's keys are
 * tried on the same stage.
 */
#include "game/gameplay_ui/GamePlayController.h"

#include "engine/core/SceneFile.h"
#include "engine/core/Time.h"
#include "engine/input/Input.h"
#include "engine/services/AdNetwork.h"
#include "game/backend/TitleData.h"
#include "game/drawing/DrawingManager.h"
#include "game/gameplay_ui/dialogs/DeathMenuDialog.h"
#include "game/gameplay_ui/dialogs/PlaygroundManager.h"
#include "game/hero/Player.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/sketchbook/SketchbookButton.h"
#include "tests/support/DialogsDevice.h"

// A stage with its whole flow, and nothing in it but the hero.
struct GamePlayControllerTest : DialogsDevice {
    void Play(const std::string& stage) {
        auto content = Json::Parse(R"({ "objects": [
            { "tag": "Terrain", "layer": "Terrain", "Terrain": { "map": "Levels/Playground", "theme": "Themes/Meadow" } },
            { "Playground": { "drawings": [
                { "type": "Rararadi", "name": "Sticky", "picture": "Levels/Playground/Sticky" } ] } },
            { "template": "Prefabs/Frame" },
            { "template": "Things/Spawn", "at": "Spawn" } ] })");
        // The builder is kept under the stage's name and runs again when the stage is loaded anew,
        // so loads counts a restart but not a revival on the spot.
        Scenes::Define(stage, [this, content] {
            loads++;
            SceneFile::Build(*content, "Stage");
        });
        Scenes::Load(stage);
        AwaitHero();
    }
    // Waits up to 20 seconds for a hero who is spawned and in control. The controller is fetched
    // again at the end, because a load may have replaced the one that dialogs pointed to.
    void AwaitHero() {
        auto plays = [] {
            return Player::instance && Player::instance->playerSpawned && Player::instance->playerInControl;
        };
        for (int tries = 0; tries < 200 && !plays(); tries++) Run(0.1f);
        ASSERT_TRUE(plays());
        Run(3);  // it cannot be hurt at first
        dialogs = DialogController::GetInstance();
        EXPECT_EQ(Time::Scale(), 1);
    }
    void Die() {
        Hero().Hurt(9999, DamageSource::Generic, "");
        for (int tries = 0; tries < 100 && !dialogs->HasDialog(Type::DeathMenuDialog); tries++) Run(0.1f);
        Run(0.6f);
        ASSERT_TRUE(dialogs->HasDialog(Type::DeathMenuDialog));
        EXPECT_EQ(Time::Scale(), 0);
    }
    void PressKey(const char* key) {
        Input::Feed({Input::Happening::KeyDown, 0, {}, key});
        Input::Feed({Input::Happening::KeyUp, 0, {}, key});
        Run(0.1f);
    }
    void Offer(ContinueState state) {
        // The menu calls this when a revival is to be counted, and it leaves a word for Heard().
        // RespawnHealth is set to 0 first, so the menu opens for a hero who has not been revived
        // yet.
        auto counted = [this] {
            Note("counted")();
            return true;
        };
        Hero().RespawnHealth = 0;
        dialogs->ShowDeathMenuDialogBox(
            "", "", state, counted, [] { return false; }, {}, {}, {}, false);
    }
    LocalAdNetwork& OfferForAFilm() {
        auto& network = AdNetwork::Use<LocalAdNetwork>();
        network.cardSeconds = 3;
        PlayerData::Instance().SaveFurthestStageReached("Level_2x1");
        Fetch();
        Play("Level_2x1");
        Offer({.contiuneCount = 3, .reviveMode = ReviveMode::Spend, .useAd = true});
        return network;
    }
    static Player& Hero() { return *Player::instance; }
    static CurrencyManager& Purse() { return *PlayerData::Instance().currencyManager; }
    // Reads the file and not the player data in memory, so it gives what a kill would leave.
    static int SavedHealth() {
        auto saved = Json::Parse(*Files::Read("PlayerTitleData.json")).value();
        return std::stoi(saved[PlayerTitleData::PlayerTitleData_Key_PlayerHealth].AsText());
    }
    // False for a missing button as well as for one that cannot be pressed.
    static bool Offers(const char* button) {
        return OnTopDialog<Button>(button) && OnTopDialog<Button>(button)->CanInteract();
    }

    int loads = 0;
};

TEST_F(GamePlayControllerTest, EachContinueGivesLessUntilOnlyARestartIsLeft) {
    Play("Level_2x1");
    auto config = TitleData::Instance().GetGameConfig();
    ASSERT_EQ(config->continues, 3);
    // The three shares match the 3 continues asserted above. The third gives three quarters of the
    // maximum, cut to a whole number, and the fourth death finds none left.
    for (float share : {1.0f, 1.0f, 0.75f}) {
        Die();
        EXPECT_FALSE(Offers("Continue"));
        Press("Revive");
        EXPECT_FALSE(Offers("Home"));
        Press("Continue");
        AwaitHero();
        EXPECT_EQ(Hero().health.Get(), int(share * float(Hero().maxHealth.Get())));
    }
    Die();
    EXPECT_FALSE(Offers("Revive"));
    EXPECT_TRUE(Offers("Home"));
    Press("Restart");
    EXPECT_FALSE(Hero().playerSpawned.Get()) << "the menu's going must not bring the hero back";
    AwaitHero();
    // One load by Play and one by Restart: the three revivals went on in the same scene.
    EXPECT_EQ(loads, 2);
    EXPECT_TRUE(Hero().IsMaxHealth());
    Die();
    EXPECT_TRUE(Offers("Revive"));
}

TEST_F(GamePlayControllerTest, WhatADeathOffersDependsOnThePlace) {
    // Stage 2x3 offers the way home where the other two places offer a revival; Restart is there
    // in all three.
    const struct {
        const char* scene;
        bool revive, home;
    } CASES[] = {{"Level_1x1", true, false}, {"Level_2x3", false, true}, {"PlayerHub", true, false}};
    for (auto [scene, revive, home] : CASES) {
        Start();
        Play(scene);
        Die();
        EXPECT_EQ(Offers("Revive"), revive) << scene;
        EXPECT_EQ(Offers("Home"), home) << scene;
        EXPECT_TRUE(Offers("Restart")) << scene;
    }
}

// The next start leads home with no hearts at all, and past the flag to which "Try again" leads.
TEST_F(GamePlayControllerTest, AGameThatEndsOnTheDeathMenuGoesOnWithAllHearts) {
    Play("Level_2x3");
    Die();
    EXPECT_EQ(SavedHealth(), Hero().maxHealth.Get()) << "after a kill";
    // Brings his health to 5 while the menu is open. The save on quitting must store the full
    // hearts and not that 5.
    Hero().GainHealth(5 - Hero().health.Get());  // by a heart that fell on him
    Hero().OnApplicationQuit();
    Run(0.1f);
    EXPECT_EQ(SavedHealth(), Hero().maxHealth.Get()) << "after the window was closed";
}

TEST_F(GamePlayControllerTest, ADyingHeroIsNotPausedAndLosesNoStageThatIsComplete) {
    Play("Level_2x1");
    DrawingManager::instance->StartWorldDrawing(DrawingType::Fire);
    Run(1);
    Hero().Hurt(9999, DamageSource::Generic, "");
    Run(0.5f);
    EXPECT_TRUE(GamePlayController::Instance()->sketchbookButton->Hiding());
    PressKey("Escape");
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
    dialogs->ShowLevelCompleteDialog();
    // Six seconds give the death menu time to appear. With the stage complete it must stay away,
    // or it would get in the way of Continue.
    Run(6);
    EXPECT_FALSE(dialogs->HasDialog(Type::DeathMenuDialog));
    Press("Continue");
    EXPECT_FALSE(dialogs->AnyDialogsOpen());
}

TEST_F(GamePlayControllerTest, InkBuysARevivalAndEverDearerTopUps) {
    Play("Level_2x1");
    ContinueState forInk{.contiuneCount = 3, .reviveMode = ReviveMode::Spend, .useInk = true};
    // A revival costs 4 ink, so 3 do not suffice. The 47 added later make 50, and the payments of
    // 4, 4 and 8 leave 34.
    Purse().LocalAddCurrency(3, CurrencyType::IK);
    Offer(forInk);
    EXPECT_FALSE(Offers("Revive"));
    Press("Restart");
    EXPECT_TRUE(Offers("Restart")) << "it was refused";
    Dialogs::HideAll(true);

    Purse().LocalAddCurrency(47, CurrencyType::IK);
    Offer(forInk);
    Press("Revive");
    EXPECT_EQ(Heard(), "counted ");
    EXPECT_EQ(Hero().RespawnHealth, Hero().maxHealth.Get() / 2);
    EXPECT_EQ(SavedHealth(), Hero().RespawnHealth) << "what is paid for is still there after a kill";
    // The first payment revived him with half his health; this one and the next top it up until it
    // is full, and then Revive is withdrawn.
    Press("Revive");
    EXPECT_EQ(WordsOnTopDialog("Price"), "8");
    Press("Revive");
    EXPECT_EQ(Purse().Balance(CurrencyType::IK), 50 - 4 - 4 - 8);
    EXPECT_TRUE(Hero().IsRespawnMaxHealth());
    EXPECT_FALSE(Offers("Revive"));
    Hero().Respawn(Hero().transform.Position(), false, 1);
    EXPECT_EQ(Hero().health.Get(), Hero().maxHealth.Get()) << "and no more than that";
}

TEST_F(GamePlayControllerTest, AFilmRevivesAndOneThatFailsLeavesInkAsTheWay) {
    auto& network = OfferForAFilm();
    Press("Revive");
    Press("Yes");
    Run(4);
    EXPECT_TRUE(Offers("Continue"));
    EXPECT_EQ(Heard(), "");
    Press("Revive");
    Press("Yes");
    Run(8);
    EXPECT_GT(Hero().RespawnHealth, Hero().maxHealth.Get() / 2);
    EXPECT_EQ(SavedHealth(), Hero().RespawnHealth);

    // A film that fails must not change the health. The top-up by the earlier film has counted, so
    // ink is now asked for at the second price, 8 and not 4.
    network.showFails = true;
    int health = Hero().RespawnHealth;
    Press("Revive");
    Press("Yes");
    Run(2);
    Press("OK");
    EXPECT_EQ(Hero().RespawnHealth, health);
    EXPECT_EQ(WordsOnTopDialog("Price"), "8") << "the second top-up";
}

TEST_F(GamePlayControllerTest, QuittingSavesFirstAndEndsAlsoWhileTimeStandsStill) {
    Play("Level_2x1");
    PlayerTitleData::Instance().AddOrUpdatePlayerTitleData("Last word", "bye");
    Time::SetScale(0);
    // No frame runs between this call and the look at the file, so the save has to come before the
    // sound. The scale stays 0, so the end must not wait on game time.
    GamePlayController::QuitGameWithSaveAndSound();
    EXPECT_THAT(*Files::Read("PlayerTitleData.json"), testing::HasSubstr("Last word"));
    Run(0.2f);
    EXPECT_FALSE(loop->Quitting()) << "the sound of leaving is still playing";
    for (int tries = 0; tries < 250 && !loop->Quitting(); tries++) loop->Step(0.02f);
    EXPECT_TRUE(loop->Quitting());
}

TEST_F(GamePlayControllerTest, ABreakIsNotSpentOnHeartsThatLookFull) {
    Play("Level_1x2");
    auto isOffered = [&] {
        dialogs->ShowRewardedAdHealthDialog();
        Run(0.1f);
        bool offered = OnTopDialog<Button>("Watch")->CanInteract();
        Press("CloseButton");
        return offered;
    };
    // A loss of 4 does not yet open the offer, a loss of 5 does.
    Hero().health = Hero().maxHealth - 4;
    EXPECT_FALSE(isOffered());
    Hero().health = Hero().maxHealth - 5;
    EXPECT_TRUE(isOffered());
}

TEST_F(GamePlayControllerTest, ADevelopersKeysHurtHealAndCarryTheHero) {
    Play("Level_9x2");
    auto keys = SceneObject::Create()->AddComponent<PlaygroundManager>();
    // Worked out before the hero moves, 16 units to his side, so that Keypad 3 has to carry him a
    // clear distance to monsterSpawn.
    Vector3 corner = Hero().transform.Position() + Vector3(16, 0, 0);
    keys->monsterSpawn = SceneObject::Create();
    keys->monsterSpawn->transform.SetPosition(corner);
    PressKey("T");
    EXPECT_EQ(Hero().health.Get(), Hero().maxHealth.Get() - 5);
    PressKey("H");
    EXPECT_TRUE(Hero().IsMaxHealth());
    PressKey("Keypad 3");
    EXPECT_NEAR(Hero().transform.Position().x, corner.x, 0.5f);
}

TEST_F(GamePlayControllerTest, AFilmWithoutARewardRevivesTooButOnlyIfItPlays) {
    auto& network = OfferForAFilm();
    auto menu = Find::First<DeathMenuDialog>();
    // The first two calls show no film and must give no health, yet leave the menu usable. The
    // third shows one: Restart is locked while it plays, and the revival comes once it is over.
    for (int skipped = 0; skipped < 2; skipped++) {  // as the ads' rules have it
        menu->StartRoutine(menu->PlayInterCor());
        Run(1);
        EXPECT_TRUE(Offers("Restart"));
        EXPECT_EQ(Hero().RespawnHealth, 0);
    }
    menu->StartRoutine(menu->PlayInterCor());
    Run(1);
    ASSERT_TRUE(network.IsShowing());
    EXPECT_FALSE(menu->restartButton->interactable);
    Run(4);
    EXPECT_TRUE(Offers("Continue"));
    EXPECT_GT(Hero().RespawnHealth, 0);
}
