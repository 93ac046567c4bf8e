/*
 * Tests the giant hamster on the open playground, with hero, boss and props set at chosen
 * distances along one line. Meet prepares him and must come first; after that a test either lets
 * him choose his attacks or gives him a state through Order, and waits with Becomes. The tests
 * cover his attacks, what stands in his way, what pencils and the wheel do to him, and his defeat.
 * Most of them work by time, checking shortly before and shortly after a change is due.
 */
#include "game/creatures/bosses/hamster/GiantHamster.h"

#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/terrain/TerrainMap.h"
#include "game/audio/MusicController.h"
#include "game/creatures/CreatureManager.h"
#include "game/level/collectibles/RewardSpawner.h"
#include "game/pencils/things/Health.h"
#include "game/progress/StatManager.h"
#include "tests/support/HeroLevel.h"

// The hamster stands to the right of the hero, without the machine that stages his fight.
class HamsterFight : public HeroLevel {
public:
    using State = GiantHamster::HamsterState;
    Ref<GiantHamster> hamster;

    void Meet(float distance) {
        // MusicPhase reads a parameter of the music that is playing, so the level needs both
        // tracks.
        Open(R"({ "template": "Prefabs/Music", "active": true, "changes": {
            "Level": { "EventEmitter": { "event": "event:/Music/Level_1_Music/Regular" } },
            "Boss": { "EventEmitter": { "event": "event:/Music/Level_1_Music/Boss" } } } })");
        hamster = Place("Creatures/GiantHamster/GiantHamster", distance)->GetComponent<GiantHamster>();
        hamster->creatureFSM->SetEnabled(false);
        hamster->arenaCentre = SceneObject::Create("Arena");
        hamster->arenaCentre->transform.SetPosition(Beside(30));
        // Without speed he does not walk up to the hero, so the distance a test asks for holds
        // until he attacks.
        hamster->moveSpeed = 0;
        Run(0.1f);
    }
    Vector3 Beside(float right) const { return Mark("Spawn") + TerrainMap::ToWorld({right, -8}); }
    Ref<SceneObject> Place(const char* what, float right) {
        // Each call also puts the hero back at the start of the line, even when only a prop is
        // placed.
        PutHeroAt(Beside(0));
        return Resources::Load<Template>(what)->Instantiate(Beside(right), Quaternion::Euler(0, 50, 0));
    }
    bool Becomes(State state, float seconds = 10) {
        return RunUntil([=, this] { return hamster->CurrentState() == state; }, seconds);
    }
    void Order(State state) { hamster->ChangeBehaviorFromPlayMaker(state, false); }
    void Strike(float power = 2) { hamster->health->Hurt(power, {Health::AttributeType::Pickaxe}); }
    int HealthLeft() const { return hamster->health->health; }
    // Reads track 1 without a check, so something must be playing on it.
    std::string Playing() const { return hamster->skeletonAnimation->FindTrack(1)->animation; }
    float MusicPhase() const { return MusicController::Instance()->CurrentInstance().Parameter("Phase"); }
};

TEST_F(HamsterFight, HeNoticesTheHeroThenSpitsAndChargesInTurn) {
    Meet(40);
    // The hero is 40 away: outside a range of 35, but inside the 50 set below.
    hamster->noticeRange = 35;
    EXPECT_FALSE(Becomes(State::Alert, 1));

    hamster->noticeRange = 50;
    int health = hero->health;
    ASSERT_TRUE(Becomes(State::CorruptionAttack));
    ASSERT_TRUE(Becomes(State::ChargeAttack));
    EXPECT_EQ(hero->health, health - 2) << "the ink has hit a hero who stood still";

    Run(1.8f);
    EXPECT_TRUE(hamster->chargeWarning->IsActiveSelf());
    // After 1.8 seconds he still stands at his place with the warning shown; the run itself comes
    // later.
    EXPECT_LT(Distance(hamster->transform.Position(), Beside(40)), 1);
    ASSERT_TRUE(Becomes(State::Alert));
    EXPECT_FALSE(hamster->chargeWarning->IsActiveSelf());
    // The ink cost 2 and the charge 4.
    EXPECT_EQ(hero->health, health - 2 - 4);
}

TEST_F(HamsterFight, WhoeverStepsAsideInTimeIsMissed) {
    Meet(40);
    int health = hero->health;
    // The times reach just past the moment he takes aim. If the hero stepped aside sooner, the
    // attack could still follow him.
    for (auto [attack, untilAimed] :
         {std::pair{State::CorruptionAttack, 0.7f}, {State::ChargeAttack, 2.1f}}) {
        PutHeroAt(Beside(0));
        Order(attack);
        Run(untilAimed);
        PutHeroAt(Beside(0) + TerrainMap::ToWorld({0, 14}));
        ASSERT_TRUE(Becomes(State::Alert));
        EXPECT_EQ(hero->health, health);
    }
}

TEST_F(HamsterFight, AfterABiteHeRunsToTheOtherSideOfTheArena) {
    Meet(8);
    int health = hero->health;
    Order(State::Alert);
    ASSERT_TRUE(Becomes(State::MoveAway, 1));
    EXPECT_EQ(hero->health, health - 2);
    ASSERT_TRUE(Becomes(State::Alert, 4));
    // He started at 8, to the left of the centre at 30, and must end within 4 of 57, well to its
    // right.
    EXPECT_LT(Distance(hamster->transform.Position(), Beside(57)), 4);
}

TEST_F(HamsterFight, ARetreatEndsAlsoWhereThereIsNowhereToRun) {
    // Only 2.5 from the arena's centre, so his retreat has hardly any way to go and must end all
    // the same.
    Meet(32.5f);
    Order(State::MoveAway);
    EXPECT_TRUE(Becomes(State::Alert, 4));
}

TEST_F(HamsterFight, AStoneStopsHisChargeAndSpoilsHisBite) {
    Meet(40);
    auto stone = Place("Levels/Mill/Stone", 22);
    // Moved slightly off the line, so he need not hit it squarely to be stopped.
    stone->transform.Translate(TerrainMap::ToWorld({0, -2}));
    int health = hero->health;
    Order(State::ChargeAttack);
    ASSERT_TRUE(RunUntil([this] { return Playing() == "ChargeEnd"; }, 3));
    EXPECT_TRUE(stone->GetComponentInChildren<RewardSpawner>()->IsSpawned());

    Order(State::BiteAttack);
    EXPECT_EQ(hero->health, health);
}

TEST_F(HamsterFight, AGoatInHisWayIsHurt) {
    Meet(40);
    auto goat = Place("Levels/Mill/Goat", 22)->GetComponent<Creature>();
    Order(State::ChargeAttack);
    ASSERT_TRUE(Becomes(State::Alert, 4));
    EXPECT_LE(goat->health->health, goat->health->maxHealth - 20);
    EXPECT_EQ(goat->behaviorState.Get(), Creature::BehaviorState::Stunned);
}

TEST_F(HamsterFight, OnlyASpinningWheelTakesHimIn) {
    Meet(50);
    auto wheel = Place("Levels/Mill/Wheel", 24);
    hamster->wheelOffPoint = hamster->arenaCentre;
    Order(State::ChargeAttack);
    EXPECT_TRUE(Becomes(State::Alert, 4));

    // The first charge carried him past the wheel, so he goes back to run at it again from the
    // same place.
    hamster->ReturnHomePosition();
    wheel->GetComponent<StateMachine>()->SendEvent("Spin");
    Order(State::ChargeAttack);
    EXPECT_TRUE(Becomes(State::InWheel, 4));
}

TEST_F(HamsterFight, WhatIsLeftOfAnAttackDoesNotPullHimOutOfTheWheel) {
    Meet(8);
    hamster->wheelOffPoint = hamster->arenaCentre;
    hamster->StunEffect();
    // The stun and the bite both leave something to come later. The 6 seconds below let it fall
    // due while he is in the wheel, where it must not change his state.
    Order(State::BiteAttack);
    hamster->SetHamsterInWheel();
    Run(6);
    EXPECT_EQ(hamster->CurrentState(), State::InWheel);
    // SetHamsterInWheel brought him to wheelOffPoint, which is the arena's centre at 30.
    EXPECT_LT(Distance(hamster->transform.Position(), Beside(30)), 1);

    hamster->GetOffFromWheel();
    EXPECT_TRUE(Becomes(State::Idle, 2.1f));

    hamster->SetHamsterInWheel();
    Run(0.1f);
    hamster->GetOffFromWheel();
    // He would turn Idle about 2 seconds after leaving the wheel. Taking control just before that
    // must call it off.
    Run(1.9f);
    hamster->TakeControl();  // as the level does, where he is dazed
    EXPECT_FALSE(Becomes(State::Idle, 1));
}

TEST_F(HamsterFight, PencilsAndCutscenesHoldHimForAWhile) {
    Meet(40);
    // Each effect is checked 0.2 seconds before its end and again up to 0.2 after it, so a hold of
    // 4 seconds must end between 3.8 and 4.2.
    for (auto [effect, seconds] : {std::pair{&Creature::StormInteraction, 4.0f},
                                   {&Creature::LifeInteraction, 4.0f},
                                   {&Creature::IceInteraction, 5.0f}}) {
        ((*hamster).*effect)();
        EXPECT_FALSE(Becomes(State::Idle, seconds - 0.2f));
        EXPECT_TRUE(Becomes(State::Idle, 0.4f));
        EXPECT_FALSE(hamster->playMakerOverride);
        EXPECT_TRUE(hamster->skeletonAnimation->object.IsActiveSelf());
    }

    Order(State::ChargeAttack);
    // He is stopped before he starts to run; 6 seconds would otherwise be enough to finish the
    // charge.
    CreatureManager::Instance()->StopCreatures();
    Run(6);
    EXPECT_LT(Distance(hamster->transform.Position(), Beside(40)), 1);
    EXPECT_FALSE(hamster->chargeWarning->IsActiveSelf());
    CreatureManager::Instance()->ResumeCreatures();
    EXPECT_EQ(hamster->CurrentState(), State::Idle);
}

TEST_F(HamsterFight, AStunThatRunsOutInIceDoesNotFreeHim) {
    Meet(40);
    hamster->StunEffect();
    Run(3);
    hamster->IceInteraction();
    // The stun would end first, but the ice holds for its full 5 seconds from when it was laid, so
    // he is free about 8 seconds after the stun began.
    EXPECT_FALSE(Becomes(State::Idle, 4.8f));
    EXPECT_TRUE(Becomes(State::Idle, 0.4f));
}

TEST_F(HamsterFight, ABurningLogSingesHisInkOffForAWhile) {
    Meet(45);
    // Meet switched this machine off; here it has to be on to take the Wake event.
    hamster->creatureFSM->SetEnabled(true);
    Place("Levels/Mill/Log", 22)->GetComponent<StateMachine>()->SendEvent("FireInteractionEvent");
    hamster->creatureFSM->SendEvent("Wake");
    Order(State::ChargeAttack);
    ASSERT_TRUE(Becomes(State::Flee, 5));
    EXPECT_EQ(hamster->skeletonAnimation->Skin(), "Normal");

    ASSERT_TRUE(Becomes(State::Alert, 11));
    EXPECT_EQ(hamster->skeletonAnimation->Skin(), "corrupted");
    EXPECT_LT(HealthLeft(), hamster->health->maxHealth);
    EXPECT_FALSE(hamster->InEnviroFireVolume.Get());
}

TEST_F(HamsterFight, ThePickaxeBitesOnlyIntoCleanFurAndTheMusicFollows) {
    Meet(40);
    Order(State::Alert);
    Strike();
    // His skin is still the corrupted one, so the blow takes nothing from his 450.
    EXPECT_EQ(HealthLeft(), 450);
    EXPECT_FALSE(hamster->skeletonAnimation->FindTrack(0));

    hamster->SetSkin("Normal");
    // Each blow takes 50. The music moves on at 300, 200 and 100, so 400 and 350 are still phase
    // 0, 300 and 250 phase 1, 200 and 150 phase 2, and 100 phase 3.
    for (int phase : {0, 0, 1, 1, 2, 2, 3}) {
        Strike();
        EXPECT_EQ(MusicPhase(), phase) << "at " << HealthLeft();
    }
    EXPECT_EQ(HealthLeft(), 450 - 7 * 50);
    // Track 0 shows the blow and must be empty again within a second.
    EXPECT_TRUE(hamster->skeletonAnimation->FindTrack(0));
    Run(1);
    EXPECT_FALSE(hamster->skeletonAnimation->FindTrack(0));
}

TEST_F(HamsterFight, BeatenHePaysOnceLiesStillAndIsTame) {
    Meet(40);
    Order(State::Alert);
    hamster->SetSkin("Normal");
    Strike(2000);
    ASSERT_TRUE(Becomes(State::Dying, 0.1f));
    EXPECT_EQ(MusicPhase(), 4);

    // An order given while he is dying must change nothing.
    Order(State::ChargeAttack);
    Run(4);
    EXPECT_EQ(Playing(), "Defeated");
    EXPECT_TRUE(hamster->rewardSpawner->IsSpawned());
    int kills = 0;
    for (auto& counter : StatManager::Instance().Stats().creatureStats)
        if (counter.actionType == PlayerActionType::Kill) kills += counter.stat;
    EXPECT_EQ(kills, 1);

    Run(1.5f);
    EXPECT_EQ(Playing(), "Idle");
    EXPECT_EQ(hamster->skeletonAnimation->Skin(), "Normal");
    int health = hero->health;
    // With a wide notice range and his speed restored he could reach the hero, so only his
    // tameness keeps the hero unhurt.
    hamster->noticeRange = 50;
    hamster->moveSpeed = 20;
    Run(10);
    EXPECT_EQ(hero->health, health);
}

TEST_F(HamsterFight, BeatenInABlockOfIceHeThawsAndPays) {
    Meet(40);
    // Killed while frozen: the ice must neither hold up his reward nor stay behind.
    hamster->IceInteraction();
    Run(0.5f);
    hamster->SetSkin("Normal");
    Strike(2000);
    Run(4);
    EXPECT_TRUE(hamster->rewardSpawner->IsSpawned());
    EXPECT_FALSE(Find::ByName("Ice block"));
}

TEST_F(HamsterFight, RetiredHeAnswersToNothing) {
    Meet(40);
    hamster->HamsterDied();
    Strike();
    Order(State::ChargeAttack);
    Run(3);
    // A retired hamster takes no harm and ignores the charge he is ordered to make.
    EXPECT_EQ(HealthLeft(), hamster->health->maxHealth);
    EXPECT_EQ(Playing(), "Idle");
}
