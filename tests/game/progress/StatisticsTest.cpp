/*
 * Checks how events in play become counted records, and that these outlast a restart but do not
 * pass to another player. The tests send events straight to the manager or through components on
 * scene objects that report to it. Most of them compare the records as one line of text, so a
 * missing, extra or misplaced record fails the same check.
 */
#include "engine/machines/StateMachine.h"
#include "game/pencils/things/StatInteractables.h"
#include "game/progress/StatManager.h"
#include "tests/support/PlayersDevice.h"

struct StatisticsTest : PlayersDevice {
    using Attribute = DrawingAttributes::AttributeType;

    StatisticsTest() { Start(); }

    static StatManager& Stats() { return StatManager::Instance(); }
    // Writes a record with its unset fields taken out: "Water Ice None None =2;" becomes "Water
    // Ice =2;" and then "Water Ice=2;". The second replacement has to come last, as the first one
    // leaves the space before the equals sign.
    static std::string Things() {
        std::string text;
        for (auto& one : Stats().Stats().interactablesStats)
            text += Format("{0} {1} {2} {3} {4}={5};", one.interactables, one.drawingType, one.toolType,
                           one.actionType, one.additionalAttribute, one.stat);
        return Replace(Replace(text, " None", ""), " =", "=");
    }
    // Gives the object a state machine with one empty state, because the variables that the
    // counter consults live there. The text must be valid JSON, since the parsed result is
    // dereferenced unchecked.
    static Ref<StatInteractables> Thing(InteractablesID id, const char* variables) {
        auto source = std::make_shared<MachineTemplate>();
        source->content = Json::Object(
            {{"variables", *Json::Parse(variables)}, {"states", Json::Object({{"Idle", Json::Object()}})}});
        auto thing = SceneObject::Create("Thing");
        thing->AddComponent<StateMachine>()->SetTemplate(source);
        auto counter = thing->AddComponent<StatInteractables>();
        counter->ID = id;
        return counter;
    }
};

TEST_F(StatisticsTest, CountsAreThereAtTheNextStart) {
    Stats().OnStageCompleteWithStars(InteractablesID::Stagestar, "Level_1x1", 2);
    // Fewer stars than before. The expected 2 shows that the best result is kept, where a sum
    // would give 3.
    Stats().OnStageCompleteWithStars(InteractablesID::Stagestar, "Level_1x1", 1);
    // An event without a thing leaves no record, as the text below shows.
    Stats().OnItemAction(InteractablesID::None, PlayerActionType::Kill);
    // Both rounds are the same, yet the sign stays at 1 because it is the same sign, while the
    // water adds up to 2 and the ink to 7 + 7 = 14.
    for (int time = 0; time < 2; time++) {
        Stats().OnTutorialSignViewed(InteractablesID::Tutorialsign, "Rain");
        Stats().OnItemInteracts(InteractablesID::Water, DrawingType::Ice, ToolType::None);
        Stats().OnPickupCollected(PickupStat::PickupType::Ink, 7, true);
    }
    Run(3.1f);

    Start();
    EXPECT_EQ(Things(), "Stagestar Complete Level_1x1=2;Tutorialsign Complete Rain=1;Water Ice=2;");
    EXPECT_EQ(Stats().Stats().pickupStats.at(0).stat, 14);
}

TEST_F(StatisticsTest, KillsCountByToolAndASceneAddsToTheFirst) {
    Stats().OnCreatureKilled(CreatureID::Troll, CreatureType::Troll, ToolType::Sword);
    Stats().OnCreatureKilled(CreatureID::Troll, CreatureType::Troll, ToolType::None);
    // Names no tool. The counts of 2 and 1 below put this kill on the first record instead of the
    // second.
    StatManager::StaticOnCreatureKilled(CreatureID::Troll, CreatureType::Troll);
    auto rained = Stats().PencilEffectOnCreature(CreatureID::Troll, CreatureType::Troll, DrawingType::Rain);
    EXPECT_EQ(rained.stat, 1);

    auto& counted = Stats().Stats().creatureStats;
    // Stops the test here on a wrong size, as the lines below index into the list.
    ASSERT_EQ(counted.size(), 3u);
    EXPECT_EQ(counted[0].stat, 2);
    EXPECT_EQ(counted[1].stat, 1);
}

TEST_F(StatisticsTest, AThingCountsEachToolOnceAndABladeOnlyWhileItThrives) {
    Thing(InteractablesID::Bush, R"({"isWatered": false})")
        ->OnToolInteraction({Attribute::Sword, Attribute::Pickaxe});
    EXPECT_EQ(Things(), "");
    // Just as dry as the bush, yet its sword counts. The two calls differ in the thing and in
    // having Weapon instead of Pickaxe.
    Thing(InteractablesID::Flower, R"({"isWatered": false})")
        ->OnToolInteraction({Attribute::Weapon, Attribute::Sword});
    auto vine = Thing(InteractablesID::Vine, R"({"isWatered": true, "isDead": false})");
    // Repeats the same tool and the completion on one object; each is counted once for that
    // object.
    for (int time = 0; time < 2; time++) {
        vine->OnToolInteraction({Attribute::Axe});
        vine->OnComplete();
    }
    EXPECT_EQ(Things(), "Flower Sword=1;Vine Axe=1;Vine Complete=1;");
}

TEST_F(StatisticsTest, AnotherPlayerStartsFromTheirOwnRecord) {
    Stats().OnItemAction(InteractablesID::Rock, PlayerActionType::Kill);
    Run(4);
    ASSERT_TRUE(ChangePlayer("first", "second"));
    PlayerTitleData::Instance().TotalClearPlayerTitleData();
    PlayerData::Instance().LoadPlayerData();
    PlayerTitleData::Instance().OfflineLogin();
    Run(1);
    // Without this, the empty text below could simply mean that nothing had been loaded yet.
    ASSERT_TRUE(PlayerTitleData::Instance().dataLoaded.Get());
    EXPECT_EQ(Things(), "");
}

TEST_F(StatisticsTest, ANetCountsEveryGoal) {
    auto net = SceneObject::Create("Net")->AddComponent<SoccerNetStatInteractables>();
    net->ID = InteractablesID::Soccerball;
    // Three goals on one net give 3, unlike the vine above, whose completion counts once.
    for (int goal = 0; goal < 3; goal++) net->OnGoal();
    EXPECT_EQ(Things(), "Soccerball Complete=3;");
}
