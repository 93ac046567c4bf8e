/*
 * Checks when a tutorial opens, how it holds the world's time while it is open and what it gives
 * back on closing. Tutorials come from a sign in the world or straight from the controller, and
 * both lead to the one open instance that the tests ask about. Other holders of time, dialogs and
 * drawing get in the way on purpose, to show who waits for whom.
 */
#include "game/appflow/TimeController.h"
#include "game/appflow/TutorialController.h"
#include "game/appflow/TutorialLoader.h"
#include "tests/game/appflow/RunningGame.h"
#include "tests/support/DrawingGround.h"

struct TutorialTest : RunningGame {
    std::shared_ptr<Template> walking = Resources::Load<Template>("Interface/Tutorials/Walking");

    static bool Shows(const char* name) { return !Sight::Named(name).empty(); }
};

TEST_F(TutorialTest, TheWorldWaitsUntilTheLastPageWasReadAndGoesOnAsItWas) {
    auto sign = SceneObject::Create()->AddComponent<TutorialLoader>();
    sign->tutorialTemplate = walking;
    sign->showOnce = true;
    std::string events;
    sign->onConfirmEvent.Subscribe([&] { events += "confirmed "; });
    sign->onCloseEvent.Subscribe([&] { events += "closed"; });
    TimeController::SlowTime("test");
    Run(1);
    // Slowing again while the tutorial is open must not set the world going. The slow pace is kept
    // for later and returns on closing, as 0.33.
    TimeController::SlowTime("test");
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_TRUE(Sight::TextShows("How to play"));
    EXPECT_TRUE(Sight::TextShows("Tap the ground"));
    // The first page has nothing before it, and the tutorial cannot be confirmed until the last
    // page has been reached.
    EXPECT_FALSE(Shows("Previous") || Shows("Got it"));

    Click("Next");
    EXPECT_FALSE(Sight::TextShows("Tap the ground") || Shows("Next"));
    // Leads back to the first page. Got it can be clicked from there now, because the last page
    // has been seen.
    Click("Breadcrumb");
    EXPECT_TRUE(Sight::TextShows("Tap the ground"));
    Click("Got it");
    EXPECT_EQ(events, "confirmed closed");
    EXPECT_FLOAT_EQ(Time::Scale(), 0.33f);

    // With showOnce set, a click on the sign no longer opens the tutorial.
    sign->OnTutorialSignClicked();
    Run(0.5f);
    EXPECT_FALSE(TutorialController::Instance());
}

TEST_F(TutorialTest, TheWorldGoesOnWhenWhoeverStoppedItHasMeanwhileFinished) {
    TimeController::StopTime("test");
    TutorialController::ShowTutorialOnGameScreen(walking);
    Run(1);
    // Whoever stopped the time lets go while the tutorial still holds it. Closing must therefore
    // not bring back the 0 that it found on opening, but let the world run.
    TimeController::ResumeTime("test");
    EXPECT_EQ(Time::Scale(), 0);
    Click("CloseButton");
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(TutorialTest, OneThatAMenuWouldHideWaitsForItsEnd) {
    TutorialController::ShowTutorialOnGameScreen(walking);
    // The alert opens right after the tutorial was asked for, and the tutorial has to wait behind
    // it without being lost.
    DialogController::GetInstance()->ShowAlert("", "");
    Run(1);
    EXPECT_FALSE(TutorialController::AnyTutorialsOpen());
    Click("OK");
    EXPECT_TRUE(TutorialController::AnyTutorialsOpen());
}

TEST_F(TutorialTest, ARingThatIsDrawnOverASignOpensNoLesson) {
    auto sign = SceneObject::Create()->AddComponent<TutorialLoader>();
    sign->tutorialTemplate = walking;
    // Otherwise the sign would open its tutorial by itself and the click would prove nothing.
    sign->showOnStart = false;
    DrawingGround pencils;
    pencils.manager->StartWorldDrawing(DrawingType::Rain);
    // In the first round a drawing is in progress and the click belongs to it. Done() ends the
    // drawing, so the same click opens the tutorial in the second.
    for (bool opens : {false, true}) {
        sign->OnPointerClick({});
        Run(1);
        EXPECT_EQ(TutorialController::AnyTutorialsOpen(), opens);
        pencils.Done();
    }
}

TEST_F(TutorialTest, OneWithoutPagesClosesItself) {
    TutorialController::ShowTutorialOnGameScreen(Resources::Load<Template>("Interface/Tutorials/Tutorial"));
    // Having no page also means having no button to close it, so the tutorial must go by itself
    // and release the time.
    Run(1);
    EXPECT_FALSE(TutorialController::Instance());
    EXPECT_EQ(Time::Scale(), 1);
}

TEST_F(TutorialTest, TheDevelopersCanvasPlaysOneAfterAnother) {
    auto holder = SceneObject::Create("All", Find::ByName("Canvas"));
    // Switched off while it is filled, so that the canvas starts with both tutorials in place.
    holder->SetActive(false);
    holder->AddComponent<DebugTutorialCanvas>();
    std::vector tutorials = {walking->Instantiate(holder), walking->Instantiate(holder)};
    holder->SetActive(true);
    for (auto& tutorial : tutorials) {
        Run(0.5f);
        ASSERT_TRUE(TutorialController::AnyTutorialsOpen());
        Click("CloseButton");
        // The reference is empty once its tutorial has been destroyed, which makes room for the
        // next one.
        EXPECT_FALSE(tutorial);
    }
}

TEST_F(TutorialTest, AHintStaysOnlyForWhoHasNotSeenItsTutorial) {
    // Makes a fresh hint for the key and tells whether it is still active shortly afterwards.
    auto stays = [this](const char* key) {
        auto hint = SceneObject::Create();
        hint->AddComponent<DestroyIfTutorialSeen>()->TutorialKey = key;
        Run(0.1f);
        return hint->IsActive();
    };
    EXPECT_TRUE(stays("Walking"));
    // Asking this also marks the tutorial as seen, which is why the same hint stays before this
    // line and goes after it. The order of the three checks matters.
    EXPECT_FALSE(PlayerData::Instance().IsTutorialAlreadySeen("Walking")) << "the hint only looks";
    EXPECT_FALSE(stays("Walking"));
    EXPECT_TRUE(stays("Swimming"));
    EXPECT_FALSE(stays(""));
}
