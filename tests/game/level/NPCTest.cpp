/*
 * Frees a farmer and checks when he counts as rescued, and whether he is active in his own level
 * or in the hub. Villagers opens the level and keeps the NPC in farmer, so OpenWithFarmer has to
 * run before Machine or farmer is used.
 */
#include "game/level/NPC.h"

#include <gtest/gtest.h>

#include "engine/core/Scene.h"
#include "engine/machines/StateMachine.h"
#include "game/playerdata/PlayerData.h"
#include "tests/support/HeroLevel.h"

class Villagers : public HeroLevel {
public:
    Ref<NPC> farmer;

    void OpenWithFarmer() {
        Open(R"({ "template": "Folk/Farmer", "at": "Spawn", "position": [40, 0, 0] })");
        farmer = Find::All<NPC>().at(0);
    }
    StateMachine& Machine() { return *farmer->GetComponent<StateMachine>(); }
};

TEST_F(Villagers, OneWhoIsFreedWaitsForTheHeroAndIsThenRescued) {
    OpenWithFarmer();
    Machine().SendEvent("Rescue");
    // The event alone is not enough while the hero is away; he has to come near, here to 30 where
    // the farmer stands at 40.
    EXPECT_FALSE(RunUntil([&] { return farmer->IsRescued(); }, 1));

    PutHeroAt(Mark("Spawn") + Vector3(30, 0, 0));
    EXPECT_TRUE(RunUntil([&] { return Machine().State() == "Gone"; }));
    EXPECT_TRUE(PlayerData::Instance().GetCurrentRescueStatusFromPlayerTitleData(NPCType::Farmer));
}

TEST_F(Villagers, LiveInTheirLevelUntilRescuedAndThenInTheHub) {
    OpenWithFarmer();
    auto showsIn = [&](bool hub) {
        farmer->initializeNPCStatus(hub);
        return farmer->object.IsActiveSelf();
    };
    EXPECT_TRUE(showsIn(false));
    EXPECT_FALSE(showsIn(true));
    farmer->SetAsRescued();
    EXPECT_FALSE(showsIn(false));
    EXPECT_TRUE(showsIn(true));

    farmer->SetBuildingRestored();
    EXPECT_TRUE(farmer->buildingRestored);
    EXPECT_TRUE(farmer->object.IsActiveSelf());
}
