/*
 * Sets the dragon's states by hand and checks what it does in them, with the state machines of the
 * arena and the dragon switched off. Attacking announces an action, leaves a window in which the
 * right drawing disrupts it, and then carries it out. Morphed shows breakable parts, and breaking
 * one costs the dragon health, while one left standing brings on the scourge. Health also decides
 * where the beam is fired from. Most tests reach their action through Announces, which shortens
 * the dragon's timings for the rest of the test. The last test deals with the waves that Zarp
 * summons.
 */
#include "game/creatures/bosses/zarp/ZarpDragon.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/core/Scene.h"
#include "game/creatures/bosses/zarp/Zarp.h"
#include "game/pencils/things/Health.h"
#include "tests/support/HeroLevel.h"

namespace {
// The last arena around the hero, without the machines that stage the fight.
struct LastFight : HeroLevel {
    using State = ZarpDragon::ZarpDragonState;
    using Action = ZarpDragon::Action;

    LastFight() {
        Open(R"({ "template": "Levels/Inkpot/Arena", "at": "Spawn", "StateMachine": { "enabled": false },
                  "changes": { "Dragon": { "active": true, "position": [-18, 0, 34], "StateMachine": { "enabled": false } },
                               "Tail": { "active": true, "position": [48, 0, 28] } } })");
        dragon = Find::ByName("Dragon")->GetComponent<ZarpDragon>();
        hero->DebugInvincible = true;
    }
    bool Reaches(State state, float seconds = 30) {
        return RunUntil([&] { return dragon->CurrentState() == state; }, seconds);
    }
    // Returns while the action is announced but not yet carried out, which leaves the caller up to
    // 0.3 seconds of the window. The wait is long because the wanted action may come only after
    // several others.
    bool Announces(Action action) {
        dragon->attackPrepTime = 0.3f;
        dragon->debrisSummonInterval = dragon->flameGrenadeInterval = dragon->lightningFollowInterval = 0.1f;
        dragon->areaFreezeExpandTime = 0.5f;
        dragon->zarpDragonState = State::Attacking;
        return RunUntil(
            [&] { return dragon->CurrentState() == State::Attacking && dragon->AnnouncedAction() == action; },
            200);
    }
    std::vector<Ref<SceneObject>> ShownParts() const {
        auto parts = dragon->dragonBreakables;
        // Parts that are hidden or have less than 1 health left are dropped from this copy; the
        // dragon's own list stays as it is. The lambda's parameter is generic, so the word
        // template is needed for the angle bracket to be read as a template argument.
        std::erase_if(parts, [](auto& part) {
            return !part->IsActive() || part->template GetComponent<Health>()->health.Get() < 1;
        });
        return parts;
    }
    static bool StandsAt(const SceneObject& body, const Ref<SceneObject>& station) {
        return Distance(body.transform.Position(), station->transform.Position()) < 0.1f;
    }

    Ref<ZarpDragon> dragon;
};
}  // namespace

TEST_F(LastFight, EveryActionComesAndEndsAndAttacksAlternateWithSummons) {
    ASSERT_TRUE(Announces(Action::DebrisSummon));
    // Starting with the announced action makes back() valid at the first check and gives the loop
    // below a predecessor at index 1.
    std::vector<Action> turns{Action::DebrisSummon};
    std::set<std::string> seen;
    auto hasShownAll = [&] {
        if (dragon->CurrentAction() != turns.back()) turns.push_back(dragon->CurrentAction());
        for (auto name : {"Flame grenade", "Lightning strike", "Paper ball", "Falling crayon", "Ice mirror",
                          "Thorny bush"})
            if (!seen.contains(name) && Find::ByName(name)) seen.insert(name);
        // The frost is not looked up by name; it counts as seen once its object has grown past 40.
        if (dragon->areaFreezeObj->transform.LocalScale().x > 40) seen.insert("Frost");
        return seen.size() == 7 && std::set(turns.begin(), turns.end()).size() == 7;
    };
    ASSERT_TRUE(RunUntil(hasShownAll, 300));

    // Relies on the order of the enum, in which the summons start at DebrisSummon.
    auto summons = [](Action action) { return action >= Action::DebrisSummon; };
    for (size_t i = 1; i < turns.size(); i++) {
        // This holds both ways: an ice mirror comes right after debris and nowhere else, and
        // nothing else may follow debris.
        EXPECT_EQ(turns[i] == Action::IceMirrorSummon, turns[i - 1] == Action::DebrisSummon);
        EXPECT_TRUE(turns[i] == Action::IceMirrorSummon || summons(turns[i]) != summons(turns[i - 1]));
    }
}

TEST_F(LastFight, OnlyTheRightPencilDisruptsAndOnlyInTheWindow) {
    dragon->disruptedTime = 1;
    for (auto [action, pencil] : {std::pair{Action::FlameGrenade, DrawingType::Rain},
                                  {Action::AreaFreeze, DrawingType::Fire},
                                  {Action::LightningFollow, DrawingType::Lodestone}}) {
        ASSERT_TRUE(Announces(action));
        // The wrong drawing inside the window must do nothing, which the state checked a few lines
        // below confirms.
        dragon->PM_HitWithDrawing(DrawingType::Wind);
        // The preparation takes 0.3 seconds, so within 0.4 the window has closed and the right
        // drawing comes too late.
        ASSERT_TRUE(RunUntil([&] { return dragon->AnnouncedAction() == Action::None; }, 0.4f));
        dragon->PM_HitWithDrawing(pencil);
        // With nothing to be hurt by, the vulnerability is None too; a drawing of kind None must
        // not pass for a match.
        dragon->PM_HitWithDrawing(DrawingType::None);
        EXPECT_EQ(dragon->CurrentState(), State::Attacking);

        ASSERT_TRUE(Announces(action));
        dragon->PM_HitWithDrawing(pencil);
        EXPECT_NE(dragon->CurrentState(), State::Attacking);
        EXPECT_EQ(dragon->CurrentVulnerability(), DrawingType::None);
        EXPECT_EQ(dragon->CurrentAction(), Action::None);
        EXPECT_TRUE(Reaches(State::Attacking));
    }
}

TEST_F(LastFight, TheFrostHurtsOnceAndSparesAWarmHero) {
    // The other sources of damage are turned off, so a change in health can come only from the
    // frost.
    dragon->flameGrenadeDamage = dragon->lightningStrikeDamage = dragon->debrisDamage = 0;
    dragon->flameGrenadePrefab = dragon->lightningStrikePrefab = nullptr;
    dragon->summonGrid = nullptr;
    dragon->freezeSphereActiveRadius = 60;
    hero->DebugInvincible = false;
    int health = hero->health;
    for (bool warm : {true, false}) {
        ASSERT_TRUE(Announces(Action::AreaFreeze));
        hero->InHeatZone = warm;
        // The action already counts as current while it is announced, so this waits for its end
        // and not for its start.
        ASSERT_TRUE(RunUntil([&] { return dragon->CurrentAction() != Action::AreaFreeze; }));
        EXPECT_EQ(hero->health, warm ? health : health - dragon->areaFreezeDamage);
    }
}

TEST_F(LastFight, EachPartCostsAThousandOnceHoweverOftenItWasShown) {
    for (int left = 4000; left >= 0; left -= 1000) {
        // Morphed is entered three times, with Idle in between so that it is entered anew. If
        // every entry added its own reaction to a broken part, one part would cost 3000.
        for (int morph = 0; morph < 3; morph++) {
            dragon->zarpDragonState = State::Idle;
            dragon->zarpDragonState = State::Morphed;
        }
        ASSERT_FALSE(ShownParts().empty());
        // The part is kept, since ShownParts leaves it out once it is broken, and the second blow
        // has to land on the same one.
        auto part = ShownParts().front()->GetComponent<Health>();
        for (int blow = 0; blow < 2; blow++) {
            part->Hurt(5);
            Run(0.1f);
        }
        EXPECT_EQ(dragon->health->health.Get(), left);
        EXPECT_TRUE(Reaches(State::Disrupted));
    }
    // At health 0 no scourge may follow, even after the time for which the parts are shown has
    // passed.
    dragon->Stop();
    dragon->zarpDragonState = State::Morphed;
    EXPECT_FALSE(Reaches(State::ScourgeAttack, dragon->morphedTime + 1));
}

TEST_F(LastFight, APartLeftStandingBringsTheScourgeFromTheFirstStation) {
    dragon->health->health = 3000;
    // The beam may move the dragon to another station first, so the scourge has to bring it back
    // to dragonPositionA.
    dragon->zarpDragonState = State::BeamAttack;
    ASSERT_TRUE(Reaches(State::BeamAttack));
    dragon->morphedTime = 0.5f;
    dragon->zarpDragonState = State::Morphed;

    ASSERT_TRUE(RunUntil([&] { return dragon->attackTarget->IsActive(); }, 60));
    EXPECT_TRUE(StandsAt(dragon->object, dragon->dragonPositionA));
    Vector3 start = dragon->attackTarget->transform.Position();
    // Stops just short of the end, while the target is still out and close to the end of its
    // sweep.
    Run(dragon->scourgeAttackTime - 0.1f);
    Vector3 end = dragon->attackTarget->transform.Position();
    const Transform& mouth = dragon->mouthSpot->transform;
    EXPECT_GT(Distance(start, end), 40);
    // For unit vectors 0.99 allows about 8 degrees between the mouth's direction and the target.
    EXPECT_GT(Dot(mouth.Forward(), (end - mouth.Position()).Normalized()), 0.99f);
    EXPECT_TRUE(Reaches(State::Attacking));
}

TEST_F(LastFight, HealthChoosesTheStationsOfTheBeamAndTheTail) {
    struct Case {
        int health;
        Ref<SceneObject> station, tail;
    };
    // The values lie on both sides of the limits: 4000 gives station A and 3999 B, 2000 gives A
    // and 1999 B. Ending with 4000 shows that only the present health counts, not what came
    // before.
    for (auto& [health, station, tail] : {Case{3999, dragon->dragonPositionB, dragon->dragonTailPosition2},
                                          Case{1999, dragon->dragonPositionB, dragon->dragonTailPosition4B},
                                          Case{2000, dragon->dragonPositionA, dragon->dragonTailPosition3},
                                          Case{1000, dragon->dragonPositionA, dragon->dragonTailPosition4A},
                                          Case{4000, dragon->dragonPositionA, dragon->dragonTailPosition1}}) {
        dragon->health->health = health;
        // Leaving for Idle makes the next line a real change of state, so the stations are chosen
        // again.
        dragon->zarpDragonState = State::Idle;
        dragon->zarpDragonState = State::BeamAttack;
        Run(2.5f);
        EXPECT_EQ(dragon->CurrentState(), State::BeamAttack) << health;
        EXPECT_TRUE(StandsAt(dragon->object, station)) << health;
        EXPECT_TRUE(StandsAt(*dragon->tailObj, tail)) << health;
    }
}

TEST_F(LastFight, NothingComesOfAStoppedDragon) {
    ASSERT_TRUE(Announces(Action::DebrisSummon));
    // Just past the 0.3 seconds of preparation, so the dragon is stopped after the action has
    // begun.
    Run(0.32f);
    dragon->Stop();
    // The condition is true if anything stirs, so Stop has to work at once and hold for the whole
    // 3 seconds.
    EXPECT_FALSE(RunUntil(
        [&] { return dragon->CurrentState() != State::Idle || dragon->CurrentAction() != Action::None; }, 3));
}

TEST_F(HeroLevel, ZarpSummonsEachWaveOnce) {
    Open(R"({ "name": "Zarp", "at": "Spawn", "position": [40, 0, 0], "Zarp": { "spawnPos": ".", "waves": [
              { "wave": [{ "objToSpawn": "Creatures/Hazards/Ring", "numToSpawn": 2 }] },
              { "wave": [{ "objToSpawn": "Creatures/Hazards/Ring", "numToSpawn": 1 }] }] } })");
    auto zarp = Find::ByName("Zarp")->GetComponent<Zarp>();
    auto rings = [&] {
        return std::ranges::count_if(zarp->object.GetScene()->roots,
                                     [](auto& one) { return one->name == "Ring"; });
    };
    // Two rings, then one more, then none: a call after the last wave adds nothing and currentWave
    // stays at 2.
    for (int expected : {2, 3, 3}) {
        zarp->SpawnWave();
        EXPECT_EQ(rings(), expected);
    }
    EXPECT_EQ(zarp->currentWave, 2);
}
