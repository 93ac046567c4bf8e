/*
 * Plays the fight against the slime, which hangs from its tendrils, falls when they are struck,
 * and is hurt by a storm while it lies in the water. SetUp disables the machine that would run the
 * fight, so the tests call BeginBattle and ResumeBoss themselves. Draw delivers a drawing straight
 * to a contact stream, Holding tells which tendrils are out, and Drop strikes them all to bring
 * the slime down. Several tests empty the landing points first, so that oozes do not interfere.
 */
#include <set>

#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/ContactStreams.h"
#include "engine/terrain/TerrainMap.h"
#include "game/audio/MusicController.h"
#include "game/creatures/Creature.h"
#include "game/creatures/CreatureManager.h"
#include "game/creatures/bosses/InkBall.h"
#include "game/creatures/bosses/slime/AbominationHead.h"
#include "game/creatures/bosses/slime/AbominationTendrils.h"
#include "game/gameplay_ui/hud/HealthBar.h"
#include "game/pencils/PencilEffect.h"
#include "game/pencils/WorldDrawing.h"
#include "tests/support/HeroLevel.h"

// The slime lurks up the screen from the hero, without the machine that stages its fight.
class SlimeFight : public HeroLevel {
public:
    using State = AbominationHead::AbominationState;
    Ref<SceneObject> slime;
    Ref<AbominationHead> head;

    void SetUp() override {
        HeroLevel::SetUp();
        Open(R"({ "template": "Prefabs/Music", "active": true, "changes": {
            "Level": { "EventEmitter": { "event": "event:/Music/Level_2_Music/Regular" } },
            "Boss": { "EventEmitter": { "event": "event:/Music/Level_2_Music/Boss" } } } })");
        slime = Resources::Load<Template>("Creatures/Slime/Slime")
                    ->Instantiate(Before(0, 0), Quaternion::Euler(0, 50, 0));
        slime->GetComponent<StateMachine>()->SetEnabled(false);
        head = slime->GetComponentInChildren<AbominationHead>();
        PutHeroAt(Before(0, 40));
        Run(0.1f);
    }
    // Distances are map units from the slime. A larger second value lowers the map's second
    // coordinate: the slime is at {30, 30}, the hero at Before(0, 40) is at {30, -10}.
    Vector3 Before(float right, float nearer) const {
        return Mark("Spawn") + TerrainMap::ToWorld({30 + right, 30 - nearer});
    }
    bool Becomes(State state, float seconds = 3) {
        return RunUntil([=, this] { return head->CurrentState() == state; }, seconds);
    }
    void Draw(DrawingType type, const SceneObject& on, bool isActive = true) {
        auto drawn = SceneObject::Create("Drawing");
        // The object stays inactive, so the contact comes from the direct call below. Whether the
        // drawing counts as active is a separate flag, drawingActive.
        drawn->SetActive(false);
        auto collider = drawn->AddComponent<BoxCollider>();
        auto effect = drawn->AddComponent<PencilEffect>();
        effect->effectType = type;
        effect->worldDrawing = drawn->AddComponent<WorldDrawing>();
        effect->worldDrawing->drawingActive = isActive;
        on.GetComponent<ContactStreams>()->OnTriggerEnter(*collider);
    }
    std::vector<Ref<AbominationTendrilSuspending>> Holding() const {
        // This is a copy, so erasing from it leaves the slime's own list alone.
        auto tendrils = head->suspendingTendrils;
        std::erase_if(tendrils, [](auto& one) { return !one->particleObj->IsActiveSelf(); });
        return tendrils;
    }
    void Drop() {
        for (auto& tendril : Holding()) Draw(DrawingType::Wind, tendril->object);
        // A failed ASSERT in a helper returns only from the helper; the calling test goes on.
        ASSERT_TRUE(Becomes(State::Fallen));
    }
    std::vector<Ref<Creature>> Oozes() const { return CreatureManager::Instance()->Creatures(); }
    void WithoutOozes() { head->oozeLaunchPoints.clear(); }
};

TEST_F(SlimeFight, EachPhaseHasOneMoreTendrilAndItsOwnOozesAndTheFourthStormEndsIt) {
    hero->DebugInvincible = true;
    auto reward = SceneObject::Create("Reward");
    reward->SetActive(false);
    head->dropPencils = {reward};
    MusicController::Instance()->PlayBossMusic(false);
    head->BeginBattle();
    head->ResumeBoss();
    // Kept because WithoutOozes empties the list in each phase but the last, and the next phase
    // needs the points back.
    auto landingPoints = head->oozeLaunchPoints;
    size_t phase = 0;
    for (CreatureID kind : {CreatureID::GreenBabyPuddyOoze, CreatureID::GreenPuddyOoze,
                            CreatureID::PinkPuddyOoze, CreatureID::PurplePuddyOoze}) {
        SCOPED_TRACE(++phase);
        head->oozeLaunchPoints = landingPoints;
        Run(20);
        // The battle is already running, so this call must not start it over.
        head->BeginBattle();
        ASSERT_EQ(Oozes().size(), 3u);
        EXPECT_EQ(Oozes()[0]->creatureID, kind);
        EXPECT_FALSE(Oozes()[0]->playMakerOverride);
        // The bar loses a quarter with each phase: (5 - 1) / 4 is full in the first, (5 - 4) / 4
        // is one quarter in the last.
        EXPECT_FLOAT_EQ(head->healthBar->scaleBar->transform.LocalScale().x, (5 - phase) / 4.0f);
        if (phase < AbominationHead::PHASES) {  // it has to count them anew, or they hold the next kind back
            WithoutOozes();
            for (auto& ooze : Oozes()) ooze->object.Destroy();
            Run(3);
        }
        auto holding = Holding();
        ASSERT_EQ(holding.size(), phase);
        for (auto& tendril : holding) {
            // Checked before every strike, so the slime has to hang on until the last of its
            // tendrils is hit.
            EXPECT_EQ(head->CurrentState(), State::Suspended);
            Draw(DrawingType::Wind, tendril->object);
        }
        ASSERT_TRUE(Becomes(State::Fallen));
        Draw(DrawingType::Storm, head->object);
        // A second storm in the same fall must not count, or the next pass would find the slime a
        // phase too far.
        Draw(DrawingType::Storm, head->object);
        Run(1.1f);
    }
    EXPECT_FALSE(reward->IsActiveSelf());
    ASSERT_TRUE(Becomes(State::Dead, 2.1f));
    EXPECT_TRUE(reward->IsActiveSelf());
    EXPECT_EQ(MusicController::Instance()->CurrentInstance().Parameter("Phase"), 5);
    EXPECT_TRUE(RunUntil([this] { return Oozes().empty(); }, 4));
}

TEST_F(SlimeFight, OnlyTheRightDrawingAtTheRightTimeCountsAndWithoutAStormItRisesAgain) {
    WithoutOozes();
    head->BeginBattle();
    Run(3.5f);
    auto tendril = Holding().at(0);
    Draw(DrawingType::Wind, tendril->object);  // it is still growing
    Run(1);
    // Three drawings that must do nothing: the wrong type, a wind that is not active, and a storm
    // on the head while it still hangs.
    Draw(DrawingType::Fire, tendril->object);
    Draw(DrawingType::Wind, tendril->object, false);
    Draw(DrawingType::Storm, head->object);
    EXPECT_EQ(head->CurrentState(), State::Suspended);

    // A storm on a tendril fells it just as wind does.
    Draw(DrawingType::Storm, tendril->object);
    ASSERT_TRUE(Becomes(State::Fallen));
    EXPECT_FALSE(head->GetLastTendrilGrabTransform());
    Draw(DrawingType::Storm, head->object);  // the level has not let it go on
    EXPECT_FALSE(Becomes(State::Suspending, 10));
    head->ResumeBoss();
    Run(0.1f);
    Draw(DrawingType::Wind, head->object);
    // With the 0.1 seconds above, the slime rises between 6.8 and 7.3 seconds after it was let go.
    // The phase stays 1, as the storm that came too early did not count.
    EXPECT_FALSE(Becomes(State::Suspending, 6.7f));
    EXPECT_TRUE(Becomes(State::Suspending, 0.5f));
    EXPECT_EQ(head->phase, 1);
    EXPECT_EQ(head->GetLastTendrilGrabTransform(), tendril->anchorObj);
    ASSERT_TRUE(Becomes(State::Suspended));
    Drop();
}

TEST_F(SlimeFight, AStormAtTheLastMomentKeepsItInTheWaterWhileItIsShocked) {
    WithoutOozes();
    head->BeginBattle();
    head->ResumeBoss();
    Run(4.5f);
    Drop();
    // Just short of the 6.8 seconds it is known to stay down. The storm then holds it there for
    // about one more second, where it would otherwise have risen almost at once.
    Run(6.6f);
    Draw(DrawingType::Storm, head->object);
    EXPECT_EQ(head->phase, 2);
    EXPECT_FALSE(Becomes(State::Suspending, 0.9f));
    EXPECT_TRUE(Becomes(State::Suspending, 0.2f));
}

TEST_F(SlimeFight, WindThatCameBeforeTheBattleSparesNobodyItsFirstPhase) {
    WithoutOozes();
    // These strikes come before the battle and must not be remembered, or the slime would fall
    // without anyone touching its tendrils.
    for (auto& tendril : head->suspendingTendrils) Draw(DrawingType::Wind, tendril->object);
    Run(1);
    head->BeginBattle();
    head->ResumeBoss();
    EXPECT_FALSE(Becomes(State::Falling, 5));
    Drop();
    EXPECT_TRUE(Becomes(State::Suspending, 8)) << "it rises again";
}

TEST_F(SlimeFight, ItsOozesAreWashedAwayAndAStormThatRagesAlreadyStrikesWhenItIsLetGo) {
    head->BeginBattle();
    Run(6);
    ASSERT_FALSE(Oozes().empty());
    Drop();
    head->WashOozesAway();
    EXPECT_TRUE(RunUntil([this] { return Oozes().empty(); }, 4));

    auto storm = SceneObject::Create("Storm");
    auto effect = storm->AddComponent<PencilEffect>();
    effect->effectType = DrawingType::Storm;
    effect->worldDrawing = SceneObject::Create("Drawing")->AddComponent<WorldDrawing>();
    effect->worldDrawing->object.SetActive(false);
    effect->worldDrawing->drawingActive = true;
    storm->transform.SetPosition(head->transform.Position());
    // Unlike the drawings made by Draw, this storm is a real trigger that lies over the head. It
    // is there before ResumeBoss, so no new contact can announce it afterwards.
    storm->AddComponent<SphereCollider>()->SetTrigger(true);
    Run(1);
    EXPECT_EQ(head->phase, 1);
    head->ResumeBoss();
    Run(0.2f);
    EXPECT_EQ(head->phase, 2);
}

TEST_F(SlimeFight, OozesRunOutWithTheLandingPoints) {
    // Two points allow two oozes, where a full list gives three.
    head->oozeLaunchPoints.resize(2);
    head->BeginBattle();
    Run(4);
    EXPECT_EQ(Oozes().size(), 2u);
}

TEST_F(SlimeFight, AnArmHurtsWhoeverItSweepsOverUnlessTheSwipeIsCancelled) {
    for (bool isRight : {false, true}) {
        auto arm = head->attackingTendrils[isRight];
        // Taken before the first swipe, so that every swipe, finished or cancelled, is measured
        // against the same rest.
        Quaternion atRest = arm->transform.Rotation();
        for (bool isCancelled : {true, false}) {
            PutHeroAt(Before(isRight ? 16 : -16, 24));
            int health = hero->health;
            arm->Swipe(isRight);
            Run(1.4f);
            // The cancel comes 1.4 seconds in, before the arm has reached the hero, so he must
            // lose nothing; a full swipe costs him 5.
            if (isCancelled) arm->CancelSwipe();
            Run(4);
            EXPECT_EQ(health - hero->health, isCancelled ? 0 : 5);
            EXPECT_FALSE(arm->IsSwiping());
            EXPECT_LT(Distance(arm->transform.Right(), atRest * Vector3::Right), 0.01f);
        }
    }
}

TEST_F(SlimeFight, ItSwipesWithBothArmsAndSpraysOrSpitsAtWhoeverComesNear) {
    WithoutOozes();
    hero->DebugInvincible = true;
    head->BeginBattle();
    std::set<std::string> seen;
    // Notes each attack that is under way and tells whether all four have been seen. It serves
    // both as the condition to wait for and as the end of the loop.
    auto look = [&] {
        if (head->attackingTendrils[0]->IsSwiping()) seen.insert("left");
        if (head->attackingTendrils[1]->IsSwiping()) seen.insert("right");
        if (head->slimeSprayCone->IsActiveSelf()) seen.insert("spray");
        if (Find::First<InkBall>()) seen.insert("ink");
        return seen.size() == 4;
    };
    // The hero comes and goes, at 20 and 40 units in turn, up to 3 seconds each. That gives the
    // slime at most 180 seconds to show everything.
    for (int visit = 0; visit < 60 && !look(); visit++) {
        PutHeroAt(Before(0, visit % 2 ? 40 : 20));
        RunUntil(look, 3);
    }
    EXPECT_EQ(seen, (std::set<std::string>{"ink", "left", "right", "spray"}));
}

TEST_F(SlimeFight, ASprayHurtsOnceAndOneThatMissedLeavesNoPoisonBehind) {
    WithoutOozes();
    head->corruptionAttackPrefab = nullptr;
    head->BeginBattle();
    auto cone = head->slimeSprayCone;
    auto spraysAtHeroFrom = [&](float distance) {
        PutHeroAt(Before(0, distance));
        Run(0.2f);
        return RunUntil(
            [&] {
                // Reports the hero to the attack trigger on each check, so that the slime sprays
                // even when he stands 42 units away, beyond its reach.
                head->slimeAttackTrigger->OnTriggerEnter(*hero->myCollider);
                return cone->IsActiveSelf();
            },
            300);
    };
    int health = hero->health;
    ASSERT_TRUE(spraysAtHeroFrom(42));
    Run(1);
    // The spray has missed and a second has passed, so touching its cone now must not hurt.
    cone->GetComponent<ContactStreams>()->OnTriggerEnter(*hero->myCollider);
    EXPECT_EQ(hero->health, health);

    // With the arms unable to hit, any loss below comes from the spray. Exactly 5 points means
    // that it struck once.
    for (auto& arm : head->attackingTendrils) arm->triggerTrigger->object.SetActive(false);
    ASSERT_TRUE(spraysAtHeroFrom(20));
    Run(0.4f);
    EXPECT_EQ(hero->health, health - 5);
}
