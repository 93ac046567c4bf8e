/*
 * Opens the tree boss from its template inside a hero level and calls its methods directly, then
 * checks the count of attacks behind the shield, the damage the attacks do, the pencil events that
 * undo them, the reach of the bowed head and the kill statistic. A second fixture puts a fire beam
 * on a bare object, fires it in SetUp and lets a change of treeState start the sweep. Simulated
 * time passes through Run, Step and RunUntil, so what a check sees depends on the seconds run
 * before it.
 */
#include "game/creatures/bosses/tree/Zedivuzurur.h"

#include "engine/animation/Skeleton.h"
#include "engine/machines/StateMachine.h"
#include "game/creatures/bosses/tree/GuardianTreeFireBeam.h"
#include "game/drawing/DrawingManager.h"
#include "game/pencils/things/Interactable.h"
#include "game/progress/StatManager.h"
#include "tests/support/HeroLevel.h"

// The tests lead the fight in place of the level's machine.
class GardenFight : public HeroLevel {
public:
    using State = Zedivuzurur::TreeState;
    Ref<Zedivuzurur> tree;

    void SetUp() override {
        HeroLevel::SetUp();
        Open(
            R"({ "template": "Creatures/Zedivuzurur/Zedivuzurur", "at": "Spawn", "position": [19, 0, 16] })");
        tree = Find::First<Zedivuzurur>();
    }
};

TEST_F(GardenFight, TheLevelSaysHowManyAttacksHoldTheShield) {
    tree->BeginBattle();
    tree->InitializeAttackSequence();
    EXPECT_EQ(tree->activeAttacks, 0);
    // InitializeAttackSequence leaves the count at 0, so the test sets it. With 2, the first
    // negation leaves the tree Attacking and the second stuns it and moves it on to phase 2.
    tree->activeAttacks = 2;
    tree->AttackNegated();
    EXPECT_EQ(tree->treeState.Get(), State::Attacking);
    tree->AttackNegated();
    // A repeated BeginBattle must change nothing, or the stun just won would be lost.
    tree->BeginBattle();  // again
    EXPECT_EQ(tree->treeState.Get(), State::Stunned);
    // No time has run since the stun, and displayState still holds the earlier state while
    // treeState has already moved on.
    EXPECT_EQ(tree->displayState, State::Attacking);
    EXPECT_EQ(tree->phase, 2);
    tree->AttackNegated();
    EXPECT_EQ(tree->phase, 3) << "without a count, each one drops it";
}

TEST_F(GardenFight, EveryAttackHurtsAHeroWhoStandsStill) {
    for (const char* name : {"Snapdragon", "Shears", "Puffball", "Ink rain", "Fire breath"}) {
        int health = hero->health;
        auto attack = tree->object.FindChild(name);
        attack->SetActive(true);
        // The lambda copies health, so the hero is compared with his value from before this
        // attack.
        EXPECT_TRUE(RunUntil([=, this] { return hero->health < health; }, 15)) << name;
        attack->SetActive(false);
        // The attack is off for seven seconds before the hero is healed, so a late hit falls into
        // this round and not into the health read for the next one.
        Run(7);
        hero->GainHealth(100);
    }
}

TEST_F(GardenFight, EachAttackIsUndoneByItsOwnPencil) {
    tree->BeginBattle();
    tree->activeAttacks = 4;
    for (auto [name, event] : {std::pair{"Snapdragon", "EggInteractionEvent"},
                               {"Shears", "LodestoneInteractionEvent"},
                               {"Puffball", "BubbleInteractionEvent"},
                               {"Fire breath", "IceInteractionEvent"}}) {
        int before = tree->activeAttacks;
        auto attack = tree->object.FindChild(name);
        attack->SetActive(true);
        Run(1);
        // The event goes out twice in a row, yet the count may fall by just one: 4 becomes 3 after
        // the first attack, not 2.
        for (int stroke = 0; stroke < 2; stroke++) attack->GetComponent<StateMachine>()->SendEvent(event);
        Run(3);
        EXPECT_FALSE(attack->IsActiveSelf()) << name;
        EXPECT_EQ(tree->activeAttacks, before - 1) << name;
    }
}

TEST_F(GardenFight, ASwingHitsTheBowedHeadFromEverySide) {
    auto head = tree->object.FindChild("Bowed head");
    auto touch = head->GetComponentInChildren<Interactable>(true);
    head->SetActive(true);
    // These are offsets in the tree's own space, turned into world places by PointToWorld: one
    // straight ahead at z -10 and two mirrored pairs at the sides.
    for (Vector3 beside : {Vector3(0, 0, -10), {-13, 0, -8}, {-14, 0, 3}, {13, 0, -8}, {14, 0, 3}}) {
        PutHeroAt(Mark("Spawn"));
        // The flag has to clear at Spawn first, or the presence left from the previous place would
        // pass the next check.
        ASSERT_TRUE(RunUntil([&] { return !touch->playerIsPresent; }, 1));
        PutHeroAt(tree->transform.PointToWorld(beside));
        EXPECT_TRUE(RunUntil([&] { return touch->playerIsPresent; }, 1)) << beside.x << ", " << beside.z;
    }
}

TEST_F(GardenFight, AHeadThatBowsAgainDoesNotThinkTheHeroIsStillThere) {
    auto head = tree->object.FindChild("Bowed head");
    auto touch = head->GetComponentInChildren<Interactable>(true);
    head->SetActive(true);
    PutHeroAt(tree->transform.Position() - tree->transform.Forward() * 7);
    ASSERT_TRUE(RunUntil([&] { return touch->playerIsPresent; }, 1));
    head->SetActive(false);
    PutHeroAt(Mark("Spawn"));
    // The hero leaves while the head is off. The check below follows the switch-on without a step
    // between, so the old presence must be gone by then.
    Run(0.2f);
    head->SetActive(true);
    EXPECT_FALSE(touch->playerIsPresent) << "or no tap would send the hero to it";
}

TEST_F(GardenFight, ItsDeathCountsAsAGuardianTrees) {
    tree->TreeDead();
    EXPECT_EQ(tree->deathSource, "Boss_GuardianTree");
    EXPECT_EQ(
        StatManager::Instance().GetCreatureKilledCountByCreatureID(CreatureID::GuardianTree, ToolType::None),
        1);
}

class FireBeamSweep : public HeroLevel {
public:
    Ref<GuardianTreeFireBeam> fire;
    Ref<SceneObject> beam;

    void SetUp() override {
        HeroLevel::SetUp();
        Open(R"({ "name": "Mouth", "at": "Spawn", "position": [0, 5, 8],
                  "GuardianTreeFireBeam": { "fireSpawnPosition": ".", "fireBeamPrefab": "Creatures/Zedivuzurur/Beam" } })");
        fire = Find::First<GuardianTreeFireBeam>();
        fire->Initialize();
        fire->FireBeam();
        // The beam hangs under the mouth itself, as fireSpawnPosition is \".\", and it must exist
        // as soon as FireBeam returns.
        beam = fire->object.Children().at(0);
    }
    // The beam is two units long at scale 1, so the scale is doubled: a scale of 1 gives the
    // length 2 expected before an attack.
    float Length() const { return 2 * beam->transform.LocalScale().z; }
    // Passing through Idle makes Attacking a change of state even when the beam is already
    // attacking, which the second call in the sweep test needs.
    void Attack() {
        fire->treeState = TreeBoss::TreeState::Idle;
        fire->treeState = TreeBoss::TreeState::Attacking;
    }
};

TEST_F(FireBeamSweep, ItGoesFromLeftToRightAndBackAndEndsOnTheGround) {
    Run(1);
    EXPECT_EQ(Length(), 2) << "not before the attack";
    Attack();
    // The beam turns 36 degrees a second, so 2.5 seconds make 90: ahead, right, ahead again and
    // left after 10 seconds.
    for (Vector3 aim : {Vector3(0, -0.5f, -1), {1, -0.5f, 0}, {0, -0.5f, -1}, {-1, -0.5f, 0}}) {
        Run(2.5f);
        EXPECT_LT(Distance(fire->facingDirection, aim), 0.05f);
        Vector3 end = beam->transform.Position() + beam->transform.Forward() * Length();
        // The mouth is 5 up and the aim falls 0.5 for one unit forward, so ten times the aim meets
        // the ground.
        EXPECT_LT(Distance(end, fire->transform.Position() + aim * 10), 0.7f);
    }
    Run(2);
    Attack();
    Run(1);
    EXPECT_NEAR(fire->facingAngle, 36, 2) << "a further attack begins at the left";
}

TEST_F(FireBeamSweep, ItSetsTheHeroOnFireAsItPasses) {
    int health = hero->health;
    Attack();
    Run(1);
    EXPECT_EQ(hero->health, health);
    // The beam is at 36 degrees after one second and points straight ahead at 2.5, inside this
    // window of two more seconds.
    ASSERT_TRUE(RunUntil([=, this] { return hero->health < health; }, 2));
    EXPECT_EQ(hero->health, health - 5);
    EXPECT_EQ(hero->CurrentDamageSource(), DamageSource::Fire);
    EXPECT_EQ(fire->deathSource, "Obstacle_TreeBoss");
}

TEST_F(FireBeamSweep, ItHoldsStillWhileTheHeroDrawsAndDoesNotBurnHim) {
    Attack();
    Run(1);
    ASSERT_TRUE(DrawingManager::instance->StartWorldDrawing(DrawingType::Ice));
    Step();
    // The hero is put at the far end of the halted beam, so the later burn within 0.3 seconds
    // shows that the drawing alone had spared him.
    PutHeroAt(beam->transform.Position() + beam->transform.Forward() * Length());
    int health = hero->health;
    float angle = fire->facingAngle;
    Run(3);
    EXPECT_EQ(hero->health, health);
    EXPECT_EQ(fire->facingAngle, angle);
    DrawingManager::instance->CancelCurrentDrawing();
    EXPECT_TRUE(RunUntil([=, this] { return hero->health < health; }, 0.3f));
}

TEST_F(FireBeamSweep, ItKeepsItsLengthWithNoGroundInReachAndGoesOutWithItsComponent) {
    Attack();
    Run(0.5f);
    float length = Length();
    // At 200 up there is no ground to measure against, and the beam has to keep its last length.
    fire->transform.SetPosition(fire->transform.Position() + Vector3::Up * 200);
    Run(1);
    EXPECT_EQ(Length(), length);
    fire->Destroy();
    Run(0.1f);
    EXPECT_FALSE(beam);
}
