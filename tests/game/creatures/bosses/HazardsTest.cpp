/*
 * Tries the hazards that bosses share, namely grenades, shots, strikes, summons on a grid and a
 * dive, against a hero in an otherwise plain level. Each test opens its level first, since Feet
 * and Mouth depend on where the hero stands. Kind loads a hazard's template, the shared blow says
 * what a hit costs, and the tests then let time run and compare health and the objects found by
 * name.
 */
#include "game/creatures/bosses/Hazards.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/core/Template.h"
#include "engine/data/Resource.h"
#include "game/creatures/bosses/BossMoves.h"
#include "game/creatures/bosses/SummonGrid.h"
#include "tests/support/HeroLevel.h"

namespace {
struct BossHazards : HeroLevel {
    static std::shared_ptr<Template> Kind(const std::string& name) {
        return Resources::Load<Template>("Creatures/Hazards/" + name);
    }
    // 25 units to the side and 12 above the feet, which is near enough to be aimed from; the
    // muzzle 100 units away is not.
    Vector3 Mouth() const { return Feet() + Vector3(25, 12, 0); }

    Hazards::Blow blow{4, DamageSource::Generic, "Boss_Test"};
};
}  // namespace

TEST_F(BossHazards, AGrenadeHurtsWhoStaysOnItsRingAndBurstsBesideWhoLeaves) {
    Open();
    int health = hero->health;
    Hazards::Grenade grenade{Kind("FlameGrenade"), blow, Kind("Explosion")};

    Hazards::Throw(grenade, Mouth());
    Run(1);
    EXPECT_LT(Distance(Find::ByName("Ring")->transform.Position(), Feet()), 3);
    ASSERT_TRUE(RunUntil([] { return bool(Find::ByName("Explosion")); }, 1.2f));
    EXPECT_EQ(hero->health, health - 4);

    // The first Explosion has to be gone, or the second wait would end on it at once.
    Run(3);
    Hazards::Throw(grenade, Mouth());
    // He moves after the throw, so the grenade still goes for the old place. His health stays at
    // the value left by the first hit.
    PutHeroAt(Feet() + Vector3(0, 0, 10));
    ASSERT_TRUE(RunUntil([] { return bool(Find::ByName("Explosion")); }, 2.2f));
    Step();
    EXPECT_FALSE(Find::ByName("Flame grenade"));
    EXPECT_EQ(hero->health, health - 4);
}

TEST_F(BossHazards, NothingIsAimedAtAHeroWhoIsFarAway) {
    Open();
    auto muzzle = SceneObject::Create("Muzzle");
    muzzle->transform.SetPosition(Feet() + Vector3(100, 12, 0));
    Hazards::Throw({Kind("FreezeGrenade"), blow}, muzzle->transform.Position());
    Hazards::Shoot({Kind("IceShot"), blow}, *muzzle, {});
    EXPECT_FALSE(Find::ByName("Freeze grenade"));
    EXPECT_FALSE(Find::ByName("Ice shot"));
}

TEST_F(BossHazards, WarmthSparesTheHeroFromIceOnlyWhereTheBlowSaysSo) {
    Open();
    int health = hero->health;
    hero->InHeatZone = true;
    auto muzzle = SceneObject::Create("Muzzle");
    muzzle->transform.SetPosition(Mouth());

    // The sparing round comes first, so the untouched health serves as the baseline for both
    // rounds.
    for (bool spares : {true, false}) {
        blow.sparesTheWarm = spares;
        Hazards::Shoot({Kind("IceShot"), blow, Kind("IceBurst")}, *muzzle, {});
        ASSERT_TRUE(RunUntil([] { return bool(Find::ByName("Ice burst")); }, 2));
        EXPECT_EQ(hero->health, spares ? health : health - 4);
        // Gives the burst time to vanish, because the next round waits for an object of the same
        // name.
        Run(1.5f);
    }
}

TEST_F(BossHazards, AStrikeWarnsForHalfItsLife) {
    Open();
    int health = hero->health;
    auto strike = Kind("Strike")->Instantiate(hero->transform.Position());
    Hazards::Strike(strike, blow, 1, Hazards::Hurts::WhileInside);

    // With a life of 1 second the blow may fall from 0.5 on: nothing at 0.4, one hit of 4 by 0.7,
    // and the strike is gone by 1.1.
    Run(0.4f);
    EXPECT_EQ(hero->health, health);
    Run(0.3f);
    EXPECT_EQ(hero->health, health - 4);
    Run(0.4f);
    EXPECT_FALSE(strike);
}

TEST_F(BossHazards, ABatchOfSummonsHasACellForEachUntilTheGridIsFull) {
    Open(
        R"({ "name": "Grid", "position": [100, 50, 100], "BoxCollider": { "size": [30, 4, 30], "isTrigger": true },
              "SummonGrid": { "widthSubdivisions": 3, "depthSubdivisions": 3 } })");
    auto grid = Find::First<SummonGrid>();

    for (int batch = 0; batch < 2; batch++) {
        std::set<std::pair<long, long>> cells;
        // Twelve are asked for but 3 x 3 cells give nine. The box spans 85 to 115, so cells are 10
        // wide and are named by their lower corner, 85 to 105; the height 48 is the bottom of the
        // box, 50 - 4 / 2. The second batch finds the cells free again.
        for (auto& one : grid->SpawnObjectOnGrid(Kind("Ring"), 12)) {
            Vector3 place = one->transform.Position();
            EXPECT_FLOAT_EQ(place.y, 48);
            EXPECT_TRUE(cells.insert({std::lround(place.x), std::lround(place.z)}).second);
        }
        ASSERT_EQ(cells.size(), 9u);
        EXPECT_EQ(*cells.begin(), std::pair(85L, 85L));
        EXPECT_EQ(*cells.rbegin(), std::pair(105L, 105L));
    }
}

TEST_F(BossHazards, ADiveGoesDownHereAndComesUpThere) {
    Open();
    auto diver = SceneObject::Create("Diver");
    bool arrived = false;
    BossMoves::Dive(diver, {40, 0, 0}, 1).OnDone([&] { arrived = true; });

    // Just before the first second ends it is deep below its starting point and has not moved
    // sideways; the change of place happens out of sight.
    Run(0.95f);
    EXPECT_EQ(diver->transform.Position().x, 0);
    EXPECT_LT(diver->transform.Position().y, -25);
    Run(1.2f);
    EXPECT_TRUE(arrived);
    EXPECT_LT(Distance(diver->transform.Position(), {40, 0, 0}), 0.01f);
}
