/*
 * Checks what spawners, chests, traps, machines and pickups pay out, and that it reaches the
 * player once. Tests of the drop table write their own with SetDrops, let a spawner at Rink pay,
 * and may take the ink off the floor with TakeInkAway, which returns the amounts. The table is
 * shared through DropsManager, so it has to be set before SpawnItems is called. Calling Open again
 * without ending the stage first stands for a game that was killed, and shows what had been kept
 * by then.
 */
#include <gmock/gmock.h>

#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/core/Time.h"
#include "engine/machines/StateMachine.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/audio/FMODController.h"
#include "game/backend/DropsManager.h"
#include "game/creatures/Creature.h"
#include "game/level/collectibles/Chest.h"
#include "game/level/collectibles/CollectCounters.h"
#include "game/level/collectibles/Pickup.h"
#include "game/level/collectibles/RewardSpawner.h"
#include "game/pencils/things/StatInteractables.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/progress/LevelStateManager.h"
#include "game/progress/StatManager.h"
#include "tests/support/HeroLevel.h"

namespace {
class Rewards : public HeroLevel {
public:
    static void SetDrops(std::vector<DropsData> table) {
        DropsManager::Instance().dropDataList =
            std::make_shared<const std::vector<DropsData>>(std::move(table));
    }
    // So far from the hero that nothing flies to it.
    Ref<RewardSpawner> NewSpawner(const char* name) {
        auto object = SceneObject::Create(name);
        object->transform.SetPosition(Mark("Rink"));
        return object->AddComponent<RewardSpawner>();
    }
    static std::vector<int> TakeInkAway() {
        std::vector<int> amounts;
        for (auto& ink : Find::All<InkPickup>()) {
            amounts.push_back(ink->inkAmt);
            // Destroyed at once, so that the next call finds just what was spawned since.
            ink->object.DestroyNow();
        }
        return amounts;
    }
    static int Balance(CurrencyType type) { return PlayerData::Instance().currencyManager->Balance(type); }
    Ref<Pickup> Drop(const char* kind, Vector3 place) {
        return Resources::Load<Template>(Format("Pickups/{0}", kind))
            ->Instantiate(place)
            ->GetComponent<Pickup>();
    }
};
}  // namespace

TEST_F(Rewards, ASpawnerFindsItsEntryByNameOrStatisticAndPaysOnceInFewDrops) {
    using testing::ElementsAre;
    Open();
    auto ink = [](int amount) { return std::vector<::Drop>{{"InkPot", amount, 0, 1}}; };
    SetDrops({{"Barrel", "", "Level_1x1", ink(3)},
              {"Barrel", "", "All", ink(137)},
              {"Barrel", "", "Level_9x2", ink(4)},
              {"Rock", "", "Level_9x2", ink(27)},
              {"Chest_Sub", "", "Level_9", ink(5)}});

    // The number is cut from the name, and of the rows for Barrel the first that fits the stage
    // wins: All with 137, before Level_9x2 with 4. The 137 falls as 100 + 25 + 5 + 5 + 1 + 1, and
    // the second call adds nothing.
    auto barrel = NewSpawner("Barrel (3)");
    barrel->SpawnItems();
    barrel->SpawnItems();
    EXPECT_THAT(TakeInkAway(), ElementsAre(100, 25, 5, 5, 1, 1));

    // The Rock statistic leads to the Rock row, whose 27 falls as 25 + 1 + 1.
    auto rock = NewSpawner("Barrel(3)");
    rock->object.AddComponent<StatInteractables>()->ID = InteractablesID::Rock;
    rock->SpawnItems();
    EXPECT_THAT(TakeInkAway(), ElementsAre(25, 1, 1));

    // A sub reward is looked up as Chest_Sub, and Level_9 there fits the stage Level_9x2 as well.
    auto again = NewSpawner("Barrel");
    again->isSubReward = true;
    again->SpawnItems();
    EXPECT_THAT(TakeInkAway(), ElementsAre(5));

    // Upper and lower case count, so no row fits and the spawner's own chances decide.
    auto unlisted = NewSpawner("barrel");
    unlisted->heartSpawnChance = 0;
    unlisted->inkSpawnChance = 1;
    unlisted->minInkSpawnAmount = unlisted->maxInkSpawnAmount = 1;
    unlisted->SpawnItems();
    EXPECT_THAT(TakeInkAway(), ElementsAre(1, 1, 1));
}

TEST_F(Rewards, WhatIsLeftLyingIsTakenAfterAWhileExceptHeartsAndPagesDropOnlyAfterTheFirst) {
    Open();
    SetDrops(
        {{"Tree", "", "All", {{"InkPot", 5, 0, 1}, {"HealthPickup", 0, 0, 1}, {"PagePickup", 0, 0, 1}}}});
    int ink = Balance(CurrencyType::IK), pages = Balance(CurrencyType::PG);
    NewSpawner("Tree")->SpawnItems();
    Run(14);
    // Ink and heart; the page is held back, as the player has not found one yet.
    ASSERT_EQ(Find::All<Pickup>().size(), 2u);
    for (auto& pickup : Find::All<Pickup>()) {
        // Allows heights from 0 to 3, and below it distances from 3 to 27.
        EXPECT_NEAR(pickup->transform.Position().y, 1.5f, 1.5f);
        EXPECT_NEAR(Distance(pickup->transform.Position(), Mark("Rink")), 15, 12);
    }
    Run(1.5f);
    EXPECT_EQ(Balance(CurrencyType::IK), ink + 5);
    EXPECT_EQ(Find::All<HealthPickup>().size(), 1u);

    Drop("Page", hero->transform.Position());
    Run(1.5f);
    EXPECT_EQ(Balance(CurrencyType::PG), pages + 1);
    NewSpawner("Tree")->SpawnItems();
    EXPECT_EQ(Find::All<PagePickup>().size(), 1u);
}

TEST_F(Rewards, WhatWasPaidOutArrivesOnceHoweverTheStageEnds) {
    const struct {
        const char* end;
        std::function<void()> happen;
    } ENDS[] = {{"killed", [] {}},
                {"closed",
                 [this] {
                     loop->Quit();
                     Step();
                 }},
                {"left", [this] {
                     Scenes::Load("Level_9x2");
                     Run(0.5f);
                     FMODController::Instance()->TurnOnSounds();
                     hero->Respawn(Mark("Spawn"), true);
                 }}};
    Open();
    int ink = Balance(CurrencyType::IK);
    for (auto& [end, happen] : ENDS) {
        SetDrops({{"Barrel", "", "All", {{"InkPot", 60, 0, 1}}}});
        NewSpawner("Barrel")->SpawnItems();
        // The 60 falls as several drops, and the first brings 25. The other 35 are not yet taken
        // when the stage ends, and still have to be in the balance after Open.
        Find::First<InkPickup>()->OnPickup();
        Run(0.1f);
        EXPECT_EQ(Balance(CurrencyType::IK), ink + 25);
        happen();
        Open();
        // Raises ink as well, so that the next end is measured from the new balance.
        EXPECT_EQ(Balance(CurrencyType::IK), ink += 60) << end;
    }
}

TEST_F(Rewards, WhatAMachineThrowsOutIsThePlayersThoughTheGameIsClosedAtOnce) {
    Open(R"({ "at": "Rink", "StateMachine": { "states": {
        "Shut": { "on": { "Open": "Open" } },
        "Open": { "do": { "Spawn": { "what": "Pickups/Gem", "seconds": 0 } } } } } })");
    int gems = Balance(CurrencyType::GM);
    StateMachine::Broadcast("Open");
    // Just one step runs after the throw, too short for the hero to fetch the gem.
    loop->Quit();
    Step();
    Open();
    EXPECT_EQ(Balance(CurrencyType::GM), gems + 1);
}

TEST_F(Rewards, ALoosePageIsFoundOnceAlsoWhenTheGameIsKilledRightAfter) {
    const std::string PAGE = R"({ "template": "Village/LoosePage", "at": "Rink" })";
    Open(PAGE);
    int pages = Balance(CurrencyType::PG);
    for (int visit = 0; visit < 2; visit++) {
        // Later changes ride along with the save of this one, in three seconds.
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData("other", ToText(visit));
        PutHeroAt(Mark("Rink"));
        Run(0.2f);
        // The same sum on both visits: the first finds the page, the second must not pay it again,
        // though only 0.2 seconds passed before the stage was opened anew.
        EXPECT_EQ(Balance(CurrencyType::PG), pages + 1);
        EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("PageCollected"), "1");
        Open(PAGE);
    }
}

TEST_F(Rewards, ATrapReleasesOneCreatureOrNoneWhenItHasNone) {
    Open();
    auto beast = SceneObject::Create("Beast");
    beast->AddComponent<Body>();
    beast->AddComponent<SphereCollider>();
    beast->AddComponent<Skeleton>();
    beast->AddComponent<Creature>();
    auto source = Template::Of(beast);
    // The model is destroyed once the template is made from it, or it would count as a released
    // creature below.
    beast->DestroyNow();
    for (bool hasCreature : {false, true}) {
        auto trap = NewSpawner("Trap");
        trap->isTrap = true;
        trap->trapSpawnChance = 1;
        trap->heartSpawnChance = trap->inkSpawnChance = 0;
        if (hasCreature) trap->creaturePickups = {source};
        trap->SpawnItems();
        // None for the trap without creatures, although its chance is 1, then one for the other.
        ASSERT_EQ(Find::All<Creature>().size(), size_t(hasCreature));
    }
    auto collider = Find::First<Creature>()->GetComponent<Collider>();
    // The collider is off at first and has to be on again after 0.3 seconds.
    EXPECT_FALSE(collider->IsEnabled());
    Run(0.3f);
    EXPECT_TRUE(collider->IsEnabled());
}

TEST_F(Rewards, APickupCountsOnceAndFliesToAHeroWhoIsNear) {
    Open();
    int gems = Balance(CurrencyType::GM);
    auto gem = Drop("Gem", Mark("Rink"));
    gem->OnPickup();
    gem->OnPickup();
    EXPECT_EQ(Balance(CurrencyType::GM), gems + 1);

    // With 4 of height they start about 10.8 and 18.4 from his feet; the first is drawn in, the
    // second is not.
    auto near = Drop("Gem", Feet() + Vector3(-10, 4, 0)), far = Drop("Gem", Feet() + Vector3(-18, 4, 0));
    hero->health = 1;
    Drop("Heart", hero->transform.Position())->GetComponent<HealthPickup>()->fullHeal = true;
    Run(2);
    EXPECT_TRUE(!near && far);
    EXPECT_EQ(hero->health, 30);
}

TEST_F(Rewards, InkThatIsTakenRightBeforeACardStopsTimeIsCounted) {
    Open();
    Drop("Ink5", hero->transform.Position())->OnPickup();
    // Time stands still right after the pick-up, yet the 5 has to reach the statistics.
    Time::Halt(true);
    Run(1.5f);
    Time::Halt(false);
    auto& counts = StatManager::Instance().Stats().pickupStats;
    ASSERT_EQ(counts.size(), 1u);
    EXPECT_EQ(counts.front().stat, 5);
}

TEST_F(Rewards, AChestPaysOnceAStageAndHoldsOneTreasureForGood) {
    const std::string CHEST = R"({ "template": "Collectibles/Chest", "name": "Chest", "at": "Rink",
        "Chest": { "chestKey": "K", "rewardCollectiblePrefab": "Collectibles/InkPot" } })";
    auto openChest = [this] {
        PutHeroAt(Mark("Rink") + Vector3(6, 0, 4));
        ASSERT_TRUE(RunUntil([] { return Find::First<Chest>()->GetOpen(); }, 2));
    };
    Open(CHEST);
    openChest();
    EXPECT_FALSE(Find::First<RewardSpawner>()->isSubReward);
    EXPECT_FALSE(TakeInkAway().empty());
    Run(3);
    auto pot = Find::First<CollectInkPot>();
    ASSERT_TRUE(pot);
    EXPECT_NEAR(pot->transform.Position().y, 1, 1.1f) << "it rests on the ground";

    Open(CHEST);  // the pot was left lying, so it comes again
    Run(3);
    // Opened in the same stage before, the chest pays no ink, but it still yields the pot that was
    // not taken.
    Find::First<Chest>()->OpenChest();
    EXPECT_TRUE(TakeInkAway().empty());
    ASSERT_EQ(Find::All<CollectInkPot>().size(), 1u);
    pot = Find::First<CollectInkPot>();
    PutHeroAt(pot->transform.Position());
    ASSERT_TRUE(RunUntil([pot] { return !pot; }));
    // Wipes the state of the stage but not the inventory, so the chest can be opened again while
    // its treasure is known as found.
    LevelStateManager::Instance().Delete();
    LevelStateManager::Instance().Save();
    Run(4);

    Open(CHEST);  // the stage anew
    openChest();
    Step();
    // The chest now pays as a sub reward, ink without a pot, and the treasure with key K is owned
    // once.
    EXPECT_TRUE(Find::First<RewardSpawner>()->isSubReward);
    EXPECT_FALSE(TakeInkAway().empty());
    EXPECT_FALSE(Find::First<CollectInkPot>());
    auto treasures = PlayerData::Instance().GetInventoryItems("Treasure");
    ASSERT_EQ(treasures.size(), 1u);
    EXPECT_EQ(treasures.front()->CustomData, (TextMap{{"LevelFound", "9x2"}, {"Treasure", "K"}}));
}
