/*
 * Tests the giant salamander in his crater, set on the playground with the hero in its middle.
 * SetUp starts the fight, and the tests steer him mainly through two values: his heat, which sets
 * his speed, look and armour, and his health, whose fall brings on floods and new phases. Makes
 * and Plays wait for an attack or an animation, while Vent and Lava read the state of the crater.
 * FloodAt takes him into his next phase, so the test of the third phase calls it twice.
 */
#include "game/creatures/bosses/salamander/GiantSalamander.h"

#include <climits>
#include <set>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/ContactStreams.h"
#include "engine/terrain/TerrainMap.h"
#include "game/drawing/DrawingManager.h"
#include "game/pencils/things/Health.h"
#include "tests/support/HeroLevel.h"

// The crater lies on the playground, without the machines that stage the fight. The hero stands in its
// middle.
class SalamanderFight : public HeroLevel {
public:
    using State = GiantSalamander::SalamanderState;
    using Heat = GiantSalamander::HeatState;
    using Attack = GiantSalamander::Attack;
    Ref<GiantSalamander> boss;

    void SetUp() override {
        HeroLevel::SetUp();
        Open();
        PutHeroAt(Middle());
        // Enough health to outlast many hits, so that the tests can count what he loses.
        hero->maxHealth = 1000;
        hero->health = 1000;
        auto crater = Resources::Load<Template>("Levels/Volcano/Crater")
                          ->Instantiate(Middle(), Quaternion::Euler(0, 50, 0));
        crater->GetComponent<StateMachine>()->SetEnabled(false);
        // The boss begins inactive, so the search has to include inactive objects before he can be
        // switched on.
        boss = crater->GetComponentInChildren<GiantSalamander>(true);
        boss->object.SetActive(true);
        boss->victoryFSM->SetEnabled(false);
        Run(0.1f);
    }
    Vector3 Middle() const { return Mark("Spawn") + TerrainMap::ToWorld({0, -8}); }
    // Writes his health directly and so passes by his armour, which would stop an ordinary blow
    // while he is on fire. The change still sets off floods, phases and death.
    void LeaveHealth(int left) { boss->health->health = left; }
    bool Makes(Attack attack, float seconds = 40) {
        return RunUntil([=, this] { return boss->CurrentAttack() == attack; }, seconds);
    }
    bool Plays(const std::string& animation, float seconds = 10) {
        return RunUntil([=, this] { return Playing(0) == animation; }, seconds);
    }
    std::string Playing(int track) const {
        auto found = boss->skeletonAnimation->FindTrack(track);
        return found ? found->animation : "";
    }
    float Lava() const { return boss->lavaFloodObj->transform.Position().y; }
    std::string Vent() const { return boss->bossSpouts[0]->State(); }

    // Through a flood and its charge, into a roll that leaves him on his perch.
    void FloodAt(int health) {
        boss->maxAttackSpeed = 15;
        // One grade below full he is no longer on fire, but still as fast.
        boss->PM_RemoveHeat(1);
        LeaveHealth(health);
        PutHeroAt(Middle());
        ASSERT_TRUE(Makes(Attack::Charge));
        ASSERT_TRUE(Makes(Attack::Roll));
        // Without speed he cannot roll away from the perch.
        boss->curAttackSpeed = 0;
    }
};

TEST_F(SalamanderFight, HisHeatIsHisSpeedHisLookAndHisArmour) {
    struct Case {
        int removed;
        Heat heat;
        const char* look;
        float speed, pace;
        int wound;
    };
    // The removals add up from row to row: from a full 11 they leave 11, 10, 4 and 0. At 4 he
    // keeps 0.4 of his speed of 15, which is 6. INT_MAX must stop at 0.
    for (auto one :
         {Case{0, Heat::OnFire, "SuperHot", 15, 1, 0}, Case{1, Heat::Hot, "SuperHot", 15, 1, 10},
          Case{6, Heat::Cool, "CooledDown", 6, 0.4f, 10}, Case{INT_MAX, Heat::Cold, "Cold", 0, 0.1f, 10}}) {
        boss->PM_RemoveHeat(one.removed);
        int health = boss->health->health;
        boss->health->Hurt(10, {});
        EXPECT_EQ(boss->heatState.Get(), one.heat);
        EXPECT_EQ(Playing(2), one.look);
        EXPECT_EQ(Playing(3), one.heat == Heat::OnFire ? "Flames" : "");
        EXPECT_FLOAT_EQ(boss->curAttackSpeed, one.speed);
        EXPECT_FLOAT_EQ(boss->skeletonAnimation->timeScale, one.pace);
        EXPECT_EQ(health - boss->health->health, one.wound);
    }
    Run(2.1f);
    // Coldness first slows him to a tenth and then, about 2 seconds later, stops him altogether.
    EXPECT_EQ(boss->skeletonAnimation->timeScale, 0);
    EXPECT_EQ(hero->health, 1000) << "a cold charge does no harm";
    Run(10);
    EXPECT_EQ(boss->heatGrade.Get(), 0) << "while there is time to strike him";
    EXPECT_TRUE(RunUntil([this] { return boss->heatGrade.Get() > 0; }, 15));
    EXPECT_GT(boss->skeletonAnimation->timeScale, 0);
    EXPECT_EQ(hero->health, 1000);
    // His heat is above 0 here, so a plain sum would overflow an int; it has to end at the maximum
    // of 11.
    boss->PM_AddHeat(INT_MAX);
    EXPECT_EQ(boss->heatGrade.Get(), 11);
}

TEST_F(SalamanderFight, HeChargesOnceThenRollsAndPausesInTurn) {
    // A second call must not start the fight over or add another charge.
    boss->BeginBattle();  // again
    ASSERT_EQ(boss->CurrentAttack(), Attack::Charge);
    ASSERT_TRUE(Makes(Attack::Roll, 3));
    EXPECT_EQ(hero->health, 1000 - boss->chargeAttackDamage);

    PutHeroAt(Middle() + TerrainMap::ToWorld({12, 0}));
    ASSERT_TRUE(Plays("FastRoll"));
    // The roar that ends a roll must not come before two pause intervals have passed; 0.2 is taken
    // off for tolerance.
    EXPECT_FALSE(Plays("Roar", 2 * boss->attackPauseTimeInterval - 0.2f));
    EXPECT_LE(hero->health, 1000 - boss->chargeAttackDamage - boss->rollAttackDamage);
    ASSERT_TRUE(Plays("Idle", 2.5f));
    EXPECT_EQ(Playing(1), "");
    Vector3 resting = boss->transform.Position();
    ASSERT_TRUE(Plays("FastRoll"));
    // He rolls on from where he rested, without a jump to some other starting place.
    EXPECT_LT(Distance(boss->transform.Position(), resting), 1);
    EXPECT_FALSE(RunUntil([this] { return boss->CurrentAttack() != Attack::Roll; }, 31));
}

TEST_F(SalamanderFight, AChargeThatMissesEndsAtTheWall) {
    // The rim is moved close to the middle and the hero stands 11 to the side, so the charge meets
    // the wall and not him.
    Find::ByName("Rim")->transform.SetPosition(Middle() + TerrainMap::ToWorld({0, -6}));
    PutHeroAt(Middle() + TerrainMap::ToWorld({11, 0}));
    ASSERT_TRUE(Makes(Attack::Roll, 6));
    EXPECT_EQ(hero->health, 1000);
}

TEST_F(SalamanderFight, FrozenInMidChargeHeStandsStillAndGoesOnWhenHeThaws) {
    ASSERT_EQ(boss->CurrentAttack(), Attack::Charge);
    boss->PM_RemoveHeat(GiantSalamander::MAX_HEAT);
    Vector3 frozen = boss->transform.Position();
    Run(1);
    // He may slide a little while he slows down, hence 2 and not 0.
    EXPECT_LT(Distance(boss->transform.Position(), frozen), 2);
    boss->PM_AddHeat(GiantSalamander::MAX_HEAT);
    EXPECT_TRUE(Makes(Attack::Roll, 6));
}

TEST_F(SalamanderFight, AChargeAlsoEndsOnAHeroWhoLeansOnHimAlready) {
    // The lower health sets off a flood, and a new charge follows it.
    LeaveHealth(1000);
    ASSERT_TRUE(RunUntil([this] { return boss->CurrentState() == State::Active; }));
    Vector3 inwards = (Middle() - boss->transform.Position()).Normalized();
    EXPECT_TRUE(RunUntil([&] {
        if (boss->CurrentAttack() == Attack::None)
            PutHeroAt(boss->transform.Position() + Vector3{inwards.x, 0, inwards.z} * 4);
        hero->health = 1000;  // the lava is no matter here
        return boss->CurrentAttack() == Attack::Roll;
    }));
}

TEST_F(SalamanderFight, ATapBesideHimWhenHeIsFrozenLeadsThereAndOneOnHimStrikes) {
    boss->PM_RemoveHeat(GiantSalamander::MAX_HEAT);
    ASSERT_TRUE(DrawingManager::instance->EquipTool(ToolType::Pickaxe));
    Run(2.5f);
    // A point 7 in front of his feet: close to him, yet a tap there must mean the ground.
    Vector3 foot = boss->transform.Position(), before = foot + TerrainMap::ToWorld({0, -7});
    int whole = boss->health->health.Get();
    PutHeroAt(foot + TerrainMap::ToWorld({-16, -7}));
    Tap(before);
    Run(2);
    EXPECT_EQ(boss->health->health.Get(), whole);
    EXPECT_LT(Distance(Feet(), before), 3);
    Tap(foot + Vector3::Up * 6);
    EXPECT_TRUE(RunUntil([&] { return boss->health->health.Get() < whole; }, 3));
}

// Else each blow of a pickaxe with ember ink would. Who draws fire in vain is teased if nothing answers it.
TEST_F(SalamanderFight, FireWarmsHimButDoesNotThawHim) {
    boss->victoryFSM->SetEnabled(true);
    // Fire adds 2 grades: 5 becomes 7, while 10 stops at the maximum of 11. A full 11 and a frozen
    // 0 stay as they are, and then the machine must not answer the event at all.
    for (auto [heat, warmed] : {std::pair{11, 11}, {10, 11}, {5, 7}, {0, 0}}) {
        // Emptied first, so that the heat added next is the exact grade.
        boss->PM_RemoveHeat(GiantSalamander::MAX_HEAT);
        boss->PM_AddHeat(heat);
        EXPECT_EQ(boss->victoryFSM->Answers("FireInteractionEvent"), warmed > heat) << heat;
        boss->victoryFSM->SendEvent("FireInteractionEvent");
        EXPECT_EQ(boss->heatGrade.Get(), warmed);
    }
}

TEST_F(SalamanderFight, AFloodEndsTheRollRekindlesHimAndBurnsWhoStandsByAVent) {
    ASSERT_TRUE(Plays("FastRoll"));
    boss->PM_RemoveHeat(5);
    // A single great loss of health must bring on one phase, not several.
    LeaveHealth(400);
    EXPECT_EQ(boss->phase, 2) << "one flood for one blow";
    EXPECT_EQ(Vent(), "Off");
    EXPECT_EQ(boss->availableSpoutNames.back(), "Miasma");
    PutHeroAt(Middle() + TerrainMap::ToWorld({2, -4}));
    hero->health = 1000;

    ASSERT_TRUE(RunUntil([this] { return boss->CurrentState() == State::Active; }));
    EXPECT_FLOAT_EQ(Lava(), boss->lavaFloodActiveY);
    EXPECT_EQ(Vent(), "Steam");
    EXPECT_EQ(boss->heatState.Get(), Heat::OnFire);
    EXPECT_LT(Distance(boss->transform.Position(), boss->flameStreamSpot->transform.Position()), 1);
    Run(0.5f);
    EXPECT_EQ(hero->health, 1000);
    // Beside a vent the hero is burned within half a second, while the spot before was out of its
    // reach.
    PutHeroAt(Middle() + TerrainMap::ToWorld({20, -8}));
    Run(0.5f);
    EXPECT_LT(hero->health, 1000);

    // The second comes while the first is still up: no charge may come between them.
    LeaveHealth(399);
    EXPECT_EQ(Vent(), "Miasma");
    PutHeroAt(Middle());
    ASSERT_TRUE(Makes(Attack::Charge));
    EXPECT_EQ(boss->CurrentState(), State::Active);
    EXPECT_EQ(Vent(), "Water");
    EXPECT_FLOAT_EQ(Lava(), boss->lavaFloodRestY);
    LeaveHealth(5);
    // There are only two floods, so nearly killing him brings no further phase.
    EXPECT_EQ(boss->phase, 3);
}

TEST_F(SalamanderFight, InTheSecondPhaseARollIsFollowedByAFlameThatSweepsTheMiddleUntilHeFreezes) {
    FloodAt(1000);
    ASSERT_TRUE(Makes(Attack::FlameStream)) << "his pauses leave the roll its end";
    // He freezes before his flame has begun and is warmed again 3 seconds later; the attack must
    // still come.
    boss->PM_RemoveHeat(11);  // which must not freeze him for good
    Run(3);
    boss->PM_AddHeat(11);
    PutHeroAt(Middle() + TerrainMap::ToWorld({0, -8}));
    ASSERT_TRUE(RunUntil([this] { return boss->flameStreamObj->IsActiveSelf(); }));
    EXPECT_EQ(Vent(), "Water");
    // He moves at a fifth of his pace while he breathes fire.
    EXPECT_FLOAT_EQ(boss->skeletonAnimation->timeScale, 0.2f);
    int unhurt = hero->health;
    EXPECT_TRUE(RunUntil([=, this] { return hero->health <= unhurt - boss->flameStreamDamage; }, 9));
    EXPECT_TRUE(boss->flameStreamObj->IsActiveSelf());
    // Taking all his heat puts out the flame early, and he goes on to roll.
    boss->PM_RemoveHeat(11);
    Run(0.1f);
    EXPECT_FALSE(boss->flameStreamObj->IsActiveSelf());
    EXPECT_TRUE(Makes(Attack::Roll, 10));
}

TEST_F(SalamanderFight, InTheThirdPhaseHeAlsoThrowsVolleysOfGrenades) {
    FloodAt(1000);
    FloodAt(500);
    hero->DebugInvincible = true;
    // Which attack follows a roll can vary, so the wait is long; the hero is invincible to live
    // through it.
    ASSERT_TRUE(Makes(Attack::FlameGrenades, 600));
    // A set, because the same grenade is seen again on later checks and must count once.
    std::set<Ref<SceneObject>> thrown;
    auto count = [&] {
        for (auto& one : Find::All<ContactStreams>())
            if (one->object.name == "Flame grenade") thrown.insert(&one->object);
        // The volley is over when he rolls again, which ends the wait.
        return boss->CurrentAttack() == Attack::Roll;
    };
    ASSERT_TRUE(RunUntil(count));
    EXPECT_GE(thrown.size(), 3u);
    EXPECT_LE(thrown.size(), 5u);
}

TEST_F(SalamanderFight, ADeathInMidFloodStopsItAndBeginsTheVictory) {
    boss->victoryFSM->SetEnabled(true);
    LeaveHealth(900);
    // The lava has risen by 2, so the flood is under way when he dies.
    ASSERT_TRUE(RunUntil([this] { return Lava() > boss->lavaFloodRestY + 2; }));
    LeaveHealth(0);
    EXPECT_EQ(boss->skeletonAnimation->timeScale, 0);
    // Stops 0.1 seconds short of the dying time, to show that the victory waits for it.
    Run(boss->dyingTimeInterval - 0.1f);
    EXPECT_NE(boss->victoryFSM->State(), "Cured");
    EXPECT_FALSE(Makes(Attack::Charge, 25));
    EXPECT_EQ(boss->victoryFSM->State(), "Cured");
    EXPECT_EQ(boss->CurrentState(), State::Dying);
    EXPECT_EQ(Vent(), "Off");
    // The lava must sink back even though he died while it was rising.
    EXPECT_FLOAT_EQ(Lava(), boss->lavaFloodRestY);
}
