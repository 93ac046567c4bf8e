/*
 * Drives the hero through a HeroLevel with taps, keys, a joystick and direct calls, and checks
 * where he ends up, what he hits and when he has control again. A test opens a level, may put him
 * at a named mark, feeds input and lets simulated time pass before it measures. Tapped places are
 * taken relative to his current position and axes, so they are computed before he moves. Blows are
 * read from the scarecrow's own counter, which grows over a test, so some tests compare
 * differences.
 */
#include "engine/audio/Audio.h"
#include "engine/input/Input.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Collider.h"
#include "engine/render/Texture.h"
#include "engine/terrain/Terrain.h"
#include "engine/ui/Rectangle.h"
#include "engine/ui/Selection.h"
#include "game/foundation/Constants.h"
#include "game/hero/LeftJoystick.h"
#include "game/hero/MainCamera.h"
#include "game/hero/PlayerController.h"
#include "game/hero/RararadiDrawing.h"
#include "game/hero/WalkTarget.h"
#include "game/playerdata/DrawingData.h"
#include "tests/support/HeroLevel.h"

struct Walking : HeroLevel {
    using Style = MovementControls::MovementStyle;

    Vector3 Beside(float right, float up = 0) const {
        return Feet() + hero->transform.Right() * right + hero->transform.Forward() * up;
    }
    // A failed ASSERT in here ends only this helper, not the test that called it; the test is
    // still marked as failed.
    void Take(SketchbookDrawingType tool) {
        std::shared_ptr<DrawingData> data;
        ASSERT_TRUE(PlayerData::Instance().GetSelectedData(tool, data));
        ASSERT_TRUE(hero->SetActiveTool(data));
    }
    void OpenWithScarecrow() { Open(R"({ "at": "Scarecrow", "template": "Levels/Playground/Scarecrow" })"); }
    static bool AreStepsHeard() {
        return !Audio::InstancesOf("event:/Player_Interactions_Foley/PlayerWalkLoop").empty();
    }
    int Hits() const { return Find::ByName("Scarecrow")->GetComponent<StateMachine>()->Get<int>("hits"); }
};

TEST_F(Walking, ATapSendsTheHeroThereAndMarksThePlaceInBothStyles) {
    Open();
    for (auto [style, side] : {std::pair{Style::Classic, -30.0f}, {Style::Modern, 30.0f}}) {
        hero->pc->SetupMovementControlsFromSettings(style);
        Vector3 there = Beside(side);
        Tap(there);
        EXPECT_TRUE(WalkTarget::instance->object.IsActive());
        Run(1);
        // The hero covers a little under 22 units a second, so about 8 of the 30 remain after one
        // second. The next second is enough to arrive, stop the steps and hide the marker.
        EXPECT_NEAR(Distance(Feet(), there), 30 - 22, 1.5f);
        EXPECT_TRUE(AreStepsHeard());
        // The drawing faces the way he walks: its horizontal scale turns negative when he goes
        // left.
        EXPECT_EQ(hero->CurrentRararadiDrawing()->drawingScale.x > 0, side > 0);
        Run(1);
        EXPECT_LT(Distance(Feet(), there), 1);
        EXPECT_FALSE(hero->Moving());
        EXPECT_FALSE(AreStepsHeard());
        EXPECT_FALSE(WalkTarget::instance->object.IsActive());
    }
    hero->pc->SetupMovementControlsFromSettings(Style::None);
    Tap(Beside(10));
    EXPECT_FALSE(hero->Moving());
}

TEST_F(Walking, ASceneThatCutsInOnlyDelaysTheWayThatWasTapped) {
    Open();
    for (bool carriedOff : {false, true}) {
        Vector3 there = Beside(carriedOff ? -30 : 30);
        Tap(there);
        Run(0.3f);
        auto scene = Overlays::Open({.name = "a scene", .inWorld = true, .takesControl = true});
        Run(0.5f);
        EXPECT_FALSE(hero->Moving());
        // Moving the hero while the scene has control makes the old way meaningless, so it must
        // not be taken up again. Without that move he goes on to the place tapped before.
        if (carriedOff) PutHeroAt(Mark("Before the hedge"));
        scene.Close();
        RunUntil([this] { return !hero->Moving(); });
        EXPECT_EQ(Distance(Feet(), there) < 1, !carriedOff);
    }
}

TEST_F(Walking, ATapInTheMidstOfSomethingWaitsForItsEnd) {
    OpenWithScarecrow();
    // With no invincible time after a hurt, the ice can take hold each of the four times it is
    // begun.
    hero->invincibilityTime = 0;
    Vector3 scarecrow = Mark("Scarecrow"), before = scarecrow - hero->transform.Right() * 9;
    auto strike = [&] { Tap(scarecrow + Vector3::Up * 4); };
    auto isFree = [&] { return hero->AllowMovement() && !hero->IsSwinging() && !hero->Moving(); };
    // The field blows holds the hits that the deed itself lands. The swing has none, as it starts
    // 9 units from the scarecrow, so there the only hit comes from the tap that waited.
    struct Deed {
        const char* name;
        std::function<void()> begin;
        int blows = 0;
    };
    for (const Deed& deed : std::vector<Deed>{
             {"a blow", strike, 1},
             {"a swing", [&] { hero->pc->WeaponSlash(); }},
             {"ice", [&] { hero->Hurt(1, DamageSource::Freeze, ""); }},
             {"a leap", [&] { hero->PM_JumpToPoint(before, 1.5f); }},
             {"a climb", [&] { hero->PM_ClimbVines(before + Vector3::Up * 20, before, true); }}})
        for (float after : {0.1f, 0.5f}) {
            SCOPED_TRACE(Format("{0}, after {1} seconds", deed.name, after));
            PutHeroAt(before);
            // The last round's deed must be over before hits is read, or a late blow would count
            // towards this round.
            RunUntil(isFree);
            Run(0.5f);
            Take(SketchbookDrawingType::Sword);
            int hits = Hits();
            deed.begin();
            Run(after);
            strike();
            Run(4);
            // One more hit than the deed lands: the waiting tap is neither lost nor carried out
            // twice.
            EXPECT_EQ(Hits() - hits, deed.blows + 1);

            // The same deed again, now with a tap on open ground 14 units away, since a waiting
            // walk must survive as well as a waiting blow.
            deed.begin();
            Run(after);
            Vector3 aside = before + hero->transform.Forward() * -14;
            Tap(aside);
            Run(4);
            EXPECT_LT(Distance(Feet(), aside), 1);
        }
}

TEST_F(Walking, ATapBeyondWhatIsJustGivingWayIsNotLost) {
    // The rock has both a collider and a navigation obstacle, so it stops the hero and also closes
    // the ways through it. Its centre can be reached only once it is gone.
    Open(R"({ "name": "Rock", "at": "Spawn", "position": [30, 0, 0], "turn": [0, 50, 0],
              "BoxCollider": { "size": [13, 12, 24] }, "NavigationObstacle": { "size": [13, 12, 24] } })");
    auto rock = Find::ByName("Rock");
    Vector3 place = rock->transform.Position();
    for (float lasts : {1.0f, 4.0f}) {
        rock->SetActive(true);
        PutHeroAt(place - hero->transform.Right() * 9);
        Run(1);
        Tap(place);
        Run(lasts);
        rock->SetActive(false);
        Run(2);
        // The tapped place is remembered for a limited time: a rock gone after 1 second still lets
        // him through, while after 4 seconds he has given up.
        EXPECT_EQ(Distance(Feet(), place) < 1, lasts < 2);
    }
}

TEST_F(Walking, AHandPointsOnlyAtWhatTheHeroCanReach) {
    Open(R"({ "at": "Scarecrow", "PointingHand": { "hand": "./Here" }, "children": [{ "name": "Here" }] },
            { "at": "Vine top", "PointingHand": { "hand": "./Up there" }, "children": [{ "name": "Up there" }] })");
    Run(0.5f);
    // The level creates both children, so a name that is not found means that its hand has been
    // put away.
    EXPECT_TRUE(Find::ByName("Here"));
    EXPECT_FALSE(Find::ByName("Up there")) << "before its vine has grown";
}

TEST_F(Walking, ATapOnAFigureLeadsBesideItAndOneOnAFindToIt) {
    Open(R"({ "name": "Friend", "at": "Spawn", "position": [0, 0, 40], "template": "Folk/Scarecrow" },
            { "name": "Pencil", "at": "Spawn", "position": [40, 0, 0], "template": "Collectibles/Pencils/Leaf" })");
    Vector3 foot = Find::ByName("Friend")->transform.Position(),
            pencil = Find::ByName("Pencil")->transform.Position();
    Tap(foot + Vector3::Up * 8);
    EXPECT_NEAR(Distance(WalkTarget::instance->transform.Position(), foot), 8, 0.5f);
    RunUntil([&] { return !hero->Moving(); });
    // Projecting onto the camera's right axis measures the distance as seen on the screen. The
    // absolute value accepts either side of the figure.
    EXPECT_NEAR(std::abs(Dot(Feet() - foot, MainCamera::instance->transform.Right())), 8, 1);
    Tap(pencil + Vector3::Up * 5);
    EXPECT_LT(Distance(WalkTarget::instance->transform.Position(), pencil), 0.5f);
}

TEST_F(Walking, EveryShapeOfHeroFindsRoundTheHedge) {
    for (auto [width, height] : {std::pair{40, 900}, {900, 40}, {30, 30}, {2, 2}, {1, 1}, {0, 0}}) {
        SCOPED_TRACE(Format("{0} by {1}", width, height));
        heroPicture = std::make_shared<Texture>(1024, 1024);
        std::ranges::fill(heroPicture->EditPixels(), Color32(0, 0, 0, 0));
        for (int y = 0; y < height; y++)
            std::fill_n(heroPicture->EditPixels().begin() + (50 + y) * 1024 + 50, width, Color32(200, 0, 0));
        Open();
        // A drawing of one pixel or none is too small to show, so the hero does without the image
        // but must still be able to walk.
        EXPECT_EQ(hero->CurrentRararadiDrawing()->useImage, width > 1);
        PutHeroAt(Mark("Before the hedge"));
        WalkTo(Mark("Behind the hedge"));
        EXPECT_LT(Distance(Feet(), Mark("Behind the hedge")), 1);
        // Removes this round's drawing, so that the next Open starts with the new picture alone.
        PlayerData::Instance().DeleteDrawing(SketchbookDrawingType::Rararadi, 0);
    }
}

TEST_F(Walking, ItStopsAtTheShoreAndBelowTheLedge) {
    Open();
    WalkTo(Mark("Pond"));
    EXPECT_LT(Distance(Feet(), Mark("Pond")), 26);
    // Being near the pond is not enough: the feet must stand on dry ground.
    EXPECT_FALSE(Terrain::Active()->PoolAt(Feet()));
    WalkTo(Mark("Ledge"));
    EXPECT_LT(Distance(Feet(), Mark("Ledge")), 30);
    // Still at ground level, so he stopped below the ledge instead of being lifted onto it.
    EXPECT_NEAR(Feet().y, 0, 0.3f);
}

TEST_F(Walking, WaterPutsItBackAndEndsItsWalk) {
    Open();
    Tap(Beside(-30));
    Run(0.5f);
    Vector3 wet = Feet();
    hero->HitWater();
    Run(1);
    // He was walking left, so a shift to the right means he was put back the way he came.
    EXPECT_GT(Dot(Feet() - wet, hero->transform.Right()), 0.3f);
    EXPECT_FALSE(hero->Moving());
    EXPECT_FALSE(hero->playerInInvalidLocation);
}

TEST_F(Walking, ItGivesUpAtWhatTheWaysDoNotKnowOf) {
    Open(
        R"({ "at": "Spawn", "turn": [0, 50, 0], "BoxCollider": { "center": [-12, 4, 0], "size": [2, 8, 30] } })");
    // The box has a collider but no navigation obstacle, so the way leads straight through it. Its
    // near face is 11 units from the start, and WalkTo has to end there instead of pushing on.
    WalkTo(Beside(-30));
    EXPECT_LT(Distance(Feet(), Mark("Spawn")), 11);

    // Also at a rock face before a corner of its way.
    Vector3 start = Mark("Before the hedge");
    PutHeroAt(start);
    // Four faces 6 units out close him in. Each is 14 wide and 2 thick, so they overlap at the
    // corners and leave no gap. The inside reaches 5 units each way, about 7.1 to a corner, hence
    // the limit of 8.
    for (int side = 0; side < 4; side++) {
        auto face = SceneObject::Create("Rock face");
        face->layer = LayerConstants::Terrain;
        face->transform.SetPosition(start + Quaternion::Euler(0, 90.0f * float(side), 0) * Vector3(0, 0, 6));
        face->transform.SetRotation(Quaternion::Euler(0, 90.0f * float(side), 0));
        face->AddComponent<BoxCollider>()->SetSize({14, 20, 2});
    }
    WalkTo(Mark("Behind the hedge"));
    EXPECT_LT(Distance(Feet(), start), 8);
}

TEST_F(Walking, KeysSlideAlongAWallAndStopWhenLetGo) {
    Open();
    Vector3 start = Beside(0, -22);
    PutHeroAt(start);
    // A selected button would otherwise keep the keyboard, so walking by keys has to clear the
    // selection.
    Selection::Select(SceneObject::Create("Button that was clicked"));
    for (const char* key : {"Down", "Left"}) Input::Feed({Input::Happening::KeyDown, 0, {}, key});
    Run(3);
    EXPECT_FALSE(Selection::Current());
    // Going diagonally at full speed, the leftward share over 3 seconds is about 46 units. More
    // than 35 means the wall took away the downward part but did not hold him.
    EXPECT_LT(Dot(Feet() - start, hero->transform.Right()), -35);
    for (const char* key : {"Down", "Left"}) Input::Feed({Input::Happening::KeyUp, 0, {}, key});
    Vector3 letGo = Feet();
    Run(1);
    EXPECT_LT(Distance(Feet(), letGo), 2);
}

TEST_F(Walking, TheJoystickComesWithTheFirstFingerAndSteers) {
    Open();
    EXPECT_FALSE(Find::First<LeftJoystick>());
    Press(OnScreen(Feet()), 0);
    Release(OnScreen(Feet()), 0);
    Run(0.3f);
    auto stick = Find::First<LeftJoystick>();
    ASSERT_TRUE(stick);
    auto corners = stick->GetComponent<Rectangle>()->Corners();
    Vector2 middle = (corners[0] + corners[2]).XY() / 2;
    Vector3 ahead = Beside(0, 21);
    Press(middle, 0);
    Drag(middle + Vector2{0, 400}, 0);
    // A drag far beyond the stick's rim is cut to length 1, so it cannot make him faster.
    EXPECT_LT(Distance(stick->inputVector, Vector2::Up), 0.01f);
    Drag(middle + Vector2{0, 60}, 0);
    Run(1);
    // A drag of 60 pixels already gives nearly full speed, about 21 units in one second.
    EXPECT_LT(Distance(Feet(), ahead), 3);
    Release(middle, 0);
    Run(0.5f);
    EXPECT_FALSE(hero->Moving());
}

TEST_F(Walking, ATapOnAFarThingWalksUpAndStrikesOnce) {
    OpenWithScarecrow();
    hero->pc->SetupMovementControlsFromSettings(Style::Modern);
    Take(SketchbookDrawingType::Sword);
    Tap(Mark("Scarecrow") + Vector3::Up * 4);
    EXPECT_TRUE(hero->Moving());
    Run(3);
    EXPECT_EQ(Hits(), 1);
}

TEST_F(Walking, TheSameSpotTappedAgainMeansTheSameThoughTheViewScrolls) {
    OpenWithScarecrow();
    Take(SketchbookDrawingType::Pickaxe);
    constexpr float WIDTH_ON_SCREEN = 60;
    Vector3 scarecrow = Mark("Scarecrow") + Vector3::Up * 4;
    Vector2 spot = OnScreen(scarecrow);
    auto tap = [&] {
        Press(spot);
        Release(spot);
        Run(0.6f);
    };
    tap();
    // Proves that the view has scrolled: the same spot on the screen no longer lies on the
    // scarecrow, yet the second tap must still mean it.
    EXPECT_GT(Distance(OnScreen(scarecrow), spot), WIDTH_ON_SCREEN);
    tap();
    Run(3);
    EXPECT_EQ(Hits(), 1);

    // But a thing that passes under a finger that taps the way along does not hold the hero up.
    PutHeroAt(Mark("Spawn") + hero->transform.Right() * 30);
    tap();
    hero->StopMovement();
    PutHeroAt(Mark("Spawn"));
    tap();
    tap();
    Run(3);
    // Still the one hit from the first half, so these taps added none.
    EXPECT_EQ(Hits(), 1);
}

TEST_F(Walking, ASlowTapMeansWhatItBeganOnThoughTheViewScrolls) {
    OpenWithScarecrow();
    Take(SketchbookDrawingType::Pickaxe);
    Vector2 spot = OnScreen(Mark("Scarecrow") + Vector3::Up * 4);
    Press(spot);
    // The finger stays down while time passes. What lay under it at the press decides, not what is
    // there at the release.
    Run(0.8f);
    Release(spot);
    Run(3);
    EXPECT_EQ(Hits(), 1);
}

TEST_F(Walking, QuickTapsMeanWhatIsThereOnceTheFirstThingIsGone) {
    OpenWithScarecrow();
    Take(SketchbookDrawingType::Pickaxe);
    Vector2 spot = OnScreen(Mark("Scarecrow") + Vector3::Up * 4);
    Press(spot);
    Release(spot);
    Find::ByName("Scarecrow")->SetActive(false);
    // The target and the action are both gone, so the quick taps that follow must be judged
    // afresh; tied to the old target, they would leave him standing.
    hero->CancelAction();
    for (int tap = 0; tap < 8; tap++) {
        Press(spot);
        Release(spot);
        Run(0.1f);
    }
    EXPECT_TRUE(hero->Moving());
}

TEST_F(Walking, ASwingHitsWhatIsAroundButBareHandsDoNot) {
    OpenWithScarecrow();
    PutHeroAt(Mark("Scarecrow") - hero->transform.Right() * 5);
    hero->pc->WeaponSlash();
    Run(1);
    EXPECT_EQ(Hits(), 0);
    Take(SketchbookDrawingType::Pickaxe);
    hero->pc->WeaponStab();
    EXPECT_EQ(Hits(), 0) << "not before the swing lands";
    Run(1);
    EXPECT_EQ(Hits(), 1);
}

TEST_F(Walking, HeroAndCameraGlideWhateverTheFramesTake) {
    Open();
    // Sets the walk directly instead of tapping. At this speed 100 units take over 4 seconds,
    // longer than the test runs, so he does not slow down to arrive while frames are measured.
    hero->pc->walking = hero->SetWalkTarget(Beside(-100), nullptr, false);
    Run(1);
    for (int frame = 0; frame < 100; frame++) {
        // Sixty even frames, then long and short ones in turn. At 21.6 units a second these are
        // steps of 0.36, 0.48 and 0.15, so movement tied to the frame count would fail.
        float seconds = frame < 60 ? 1 / 60.0f : frame % 2 ? 1 / 45.0f : 1 / 144.0f;
        Vector3 before = hero->transform.Position();
        // Taken before the step, since the camera moves as well. Both must advance together for
        // the hero to stay within a pixel of the same spot.
        Vector2 seenBefore = OnScreen(before);
        loop->Step(seconds);
        Vector3 now = hero->transform.Position();
        ASSERT_NEAR(Distance(before, now), 21.6f * seconds, 0.03f) << frame;
        ASSERT_LT(Distance(OnScreen(now), seenBefore), 1) << "pixels on the screen, in frame " << frame;
    }
}

TEST_F(Walking, ScriptedMovesEndOnTheirFeetAndGiveControlBack) {
    Open();
    struct Move {
        std::function<void(Vector3)> begin;
        int damage;
    };
    Vector3 between = Beside(-8);
    for (const Move& move :
         std::vector<Move>{{[&](Vector3 to) { hero->PM_JumpToPoint(to, 1); }, 0},
                           {[&](Vector3 to) { hero->PM_MoveToPoint(to, 1); }, 0},
                           {[&](Vector3 to) { hero->PM_JumpToLedge(between, to, 0.5f); }, 0},
                           {[&](Vector3 to) { hero->PM_ClimbVines(between + Vector3::Up * 8, to, true); }, 0},
                           {[&](Vector3 to) { hero->PM_JumpToMushroom(to, 1); }, 5}}) {
        PutHeroAt(Mark("Spawn"));
        Vector3 to = Beside(-20);
        move.begin(to);
        Run(0.3f);
        EXPECT_FALSE(hero->playerInControl);
        ASSERT_TRUE(RunUntil([this] { return hero->playerInControl.Get(); }));
        EXPECT_LT(Distance(Feet(), to), 0.3f);
        EXPECT_EQ(hero->health, 30 - move.damage);
    }
}

TEST_F(Walking, AVineCarriesItAndOneReleaseUndoesBothGrabs) {
    Open(R"({ "name": "Vine", "at": "Spawn", "position": [0, 12, 0] })");
    auto vine = Find::ByName("Vine");
    hero->PM_AttachToSwingingVine(vine);
    // The second grab must not store the camera's vine value of 0.25 as the one to return to, or
    // the single release below would leave it there instead of restoring 0.75.
    hero->PM_AttachToSwingingVine(vine);
    vine->transform.Rotate({0, 0, 30});
    Run(1);
    EXPECT_FLOAT_EQ(MainCamera::instance->posLerpPerc, 0.25f);
    hero->PM_JumpFromVine(nullptr);
    Run(2);
    EXPECT_TRUE(hero->playerInControl);
    EXPECT_FLOAT_EQ(MainCamera::instance->posLerpPerc, 0.75f);
    // The vine was turned by 30 degrees with the hero on it, so he has to be set upright again as
    // he lands.
    EXPECT_LT(Angle(hero->transform.Up(), Vector3::Up), 0.5f);
    EXPECT_NEAR(Feet().y, 0, 0.3f);
}
