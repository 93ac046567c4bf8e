/*
 * Follows quests from the raw counts behind a goal to the reward, and to the hub houses that hand
 * them out. Static helpers build quest definitions, put them in the controller, mark houses as
 * rebuilt and read back what is on offer. They work on the game's shared singletons, so one step
 * changes what the next one sees. Definitions and the furthest stage are set first, and a refresh
 * or a visit to the hub then picks the offers. Some tests plant stored records or start the game
 * again to see what survives.
 */
#include "engine/core/DateTime.h"
#include "game/backend/TitleData.h"
#include "game/foundation/GameJson.h"
#include "game/level/NPC.h"
#include "game/menus/missions/NPCQuestPanel.h"
#include "game/menus/missions/NPCRebuildDialog.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/QuestData.h"
#include "game/progress/StatManager.h"
#include "tests/support/DialogsDevice.h"

struct QuestsTest : DialogsDevice {
    using Status = NPCQuestStatus;

    static NPCQuestController& Quests() { return NPCQuestController::Instance(); }
    static StatManager& Stats() { return StatManager::Instance(); }
    static CurrencyManager& Purse() { return *PlayerData::Instance().currencyManager; }
    static void Reach(const char* stage) { PlayerData::Instance().SaveFurthestStageReached(stage); }

    // Builds the quest as JSON and reads it back through GameJson, so a test goal goes through the
    // parser too. It holds a single condition, and one completed condition is enough to finish it.
    static NPCQuestData Goal(std::string type, std::string attribute, std::string target, int quantity = 1) {
        auto details = Json::Object({{"Target", target}, {"Quantity", quantity}});
        std::string text =
            Json::Object({{"QuestType", type}, {"QuestAttribute", attribute}, {"RequiredQuestComplete", 1}})
                .Write();
        // Index 1 is just behind the opening brace, so the array becomes the first field and its
        // trailing comma leads on to the three fields written above.
        text.insert(1, "\"QuestDetails\": [" + details.Write() + "], ");
        return GameJson::DeserializeNPCQuest("{\"Quest\": [" + text + "]}").at(0);
    }
    // Takes the quest by value, so the caller's own copy keeps its old id and priority. The
    // default goal of five trolls is what the acceptance test counts against.
    static NPCQuestData From(NPCType npc, std::string id, int priority,
                             NPCQuestData quest = Goal("Kill", "CreatureID", "Troll", 5)) {
        quest.npcType = npc;
        quest.ID = id;
        quest.Priority = priority;
        return quest;
    }
    // Swaps the controller's whole list but picks no offers; that is left to a Rebuild or a visit
    // to the hub afterwards.
    static void Define(std::vector<NPCQuestData> quests) {
        Quests().questList = std::make_shared<std::vector<NPCQuestData>>(std::move(quests));
    }
    // Marks all the houses before the single refresh, so they compete in the same pick. An empty
    // list makes this a plain refresh, which lets a new furthest stage take effect.
    static void Rebuild(std::initializer_list<NPCType> folk) {
        for (auto npc : folk) PlayerData::Instance().UpdateNPCBuildingRebuildStatus(npc, false);
        Quests().RefreshActiveQuest(false);
    }
    // Each id is followed by a space, the last one included, so expected texts end in a space. The
    // order is the controller's own and is part of what is tested.
    static std::string Offered() {
        std::string ids;
        for (auto& quest : Quests().ActiveQuest()) ids += quest->ID + " ";
        return ids;
    }
    // The loop ends when the count reaches zero, so the count must not be negative.
    static void KillTrolls(int count) {
        while (count--) Stats().OnCreatureKilled(CreatureID::Troll, CreatureType::Troll);
    }

    Ref<NPC> FarmerAtHome(int ink) {
        Enter("PlayerHub");
        // Adds the difference to the present balance, which may be negative, so the purse holds
        // exactly the given ink whatever the player started with.
        Purse().LocalAddCurrency(ink - Purse().Balance(CurrencyType::IK), CurrencyType::IK);
        auto farmer = SceneObject::Create("Farmer")->AddComponent<NPC>();
        farmer->type = NPCType::Farmer;
        farmer->SetAsRescued();
        Run(0.1f);
        return farmer;
    }
};

// Feeds one set of events into the statistics and then asks for it through many goals, so a wrong
// match shows up as a count taken from some other event.
TEST_F(QuestsTest, AConditionReadsTheCountThatItNames) {
    KillTrolls(2);
    Stats().OnItemInteracts(InteractablesID::Rock, DrawingType::None, ToolType::Sword);
    Stats().OnItemInteracts(InteractablesID::Ball, DrawingType::Bubble, ToolType::Pickaxe);
    Stats().OnItemInteracts(InteractablesID::Soccerball, DrawingType::None, ToolType::Axe);
    Stats().OnItemInteracts(InteractablesID::Fallingtree, DrawingType::Wind, ToolType::Axe);
    Stats().OnItemAction(InteractablesID::Bush, PlayerActionType::Kill);
    Stats().OnStageCompleteWithStars(InteractablesID::Stagestar, "Level_1x1", 3);
    Stats().OnStageCompleteWithStars(InteractablesID::Stagestar, "Level_1x2", 2);
    Stats().OnTutorialSignViewed(InteractablesID::Tutorialsign, "Rain");
    Stats().OnTutorialSignViewed(InteractablesID::Tutorialsign, "Wind");
    Stats().OnPickupCollected(PickupStat::PickupType::Gem, 7, false);
    Stats().OnNewDrawing(DrawingType::Sword);
    // Level_1x3 is reached but never completed, which is why a goal on it expects 0 while
    // Level_1x2 expects 1.
    Reach("Level_1x3");

    // The rows with 0 matter as much as the others: "troll" shows that names match by case, and an
    // axe on the rock finds nothing because the rock was hit with a sword. Wrench on Ball expects
    // 3 although no event used a wrench, and only one Ball and one Soccerball were touched.
    const struct {
        const char *type, *attribute, *target;
        int count;
    } cases[] = {{"Kill", "CreatureID", "Troll", 2},
                 {"Kill", "CreatureType", "Troll", 2},
                 {"Kill", "Pickaxe", "Troll", 0},
                 {"Kill", "CreatureID", "troll", 0},
                 {"Kill", "InteractablesID", "Bush", 1},
                 {"Interact", "Sword", "Rock", 1},
                 {"Interact", "Axe", "Rock", 0},
                 {"Interact", "Wrench", "Ball", 3},
                 {"Interact", "Bubble", "Ball", 1},
                 {"Interact", "", "Fallingtree", 2},
                 {"Interact", "", "Rock", 0},
                 {"Complete", "Level", "Level_1x2", 1},
                 {"Complete", "Level", "Level_1x3", 0},
                 {"Complete", "StageComplete", "", 1},
                 {"Complete", "StageComplete", "Level_1x2", 0},
                 {"Complete", "Tutorial", "Tutorialsign", 2},
                 {"Collection", "", "Gem", 7},
                 {"Drawing", "", "Sword", 1}};
    for (auto& one : cases) {
        auto goal = Goal(one.type, one.attribute, one.target);
        EXPECT_EQ(Stats().GetLatestQuestConditionProgress(&goal, 0), one.count)
            << one.type << " " << one.attribute << " " << one.target;
        // The goal has one condition, so index 1 lies past its end and has to read as 0.
        EXPECT_EQ(Stats().GetLatestQuestConditionProgress(&goal, 1), 0);
    }
}

TEST_F(QuestsTest, AGoalShowsTheSumOfItsConditionsOrItsBestOne) {
    QuestData goal;
    goal.Condition = {{"", 4}, {"", 6}, {"", 9}};
    // The third number in each entry is the progress and the first is the index of its condition,
    // here 2 of 4, 5 of 6 and 5 of 9.
    PlayerProgress progress{"", {{0, 0, 2}, {1, 0, 5}, {2, 0, 5}}};
    auto shown = [&](int required) {
        goal.RequiredConditionComplete = required;
        return std::pair(StatManager::GetProgress(&goal, &progress),
                         StatManager::GetTotalProgress(&goal, &progress));
    };
    // With all three conditions required the numbers add up: 2 + 5 + 5 = 12 out of 4 + 6 + 9 = 19.
    EXPECT_EQ(shown(3), std::pair(12, 19));
    // When one is enough, the furthest condition stands for the goal. The second and third tie at
    // 5, and the total of 9 shows that the third is taken.
    EXPECT_EQ(shown(1), std::pair(5, 9));
    progress.conditionProgressList[2].progress = 11;
    EXPECT_EQ(StatManager::GetProgressText(&goal, &progress), "9/9") << "nobody is asked for 11 of 9";
    // Drops the condition that the record at index 2 belongs to. Its progress of 11 is still the
    // best, but there is no total left to go with it, so the share has to come out as 0 instead of
    // a division by zero.
    goal.Condition.pop_back();
    EXPECT_EQ(shown(1), std::pair(11, 0)) << "the definition has changed since";
    EXPECT_EQ(StatManager::GetProgressShare(&goal, &progress), 0);
}

TEST_F(QuestsTest, EachHouseOffersItsMostUrgentQuestAfterTheFirstChapter) {
    // Has the highest priority of the farmer's quests, so it would win if its prerequisite stage
    // were ignored.
    auto locked = From(NPCType::Farmer, "locked", 9);
    locked.Prerequisite = "Level_3x1";
    Define({From(NPCType::Farmer, "idle", 0), From(NPCType::Farmer, "urgent", 3),
            From(NPCType::Farmer, "done", 8), locked, From(NPCType::OldMiner, "mine", 2),
            From(NPCType::Mayor, "town", 1), From(NPCType::Hunter, "hunt", 0)});
    // Priority 8 beats "urgent" with 3, so this quest stays out of the offer only because it is
    // already completed.
    PlayerData::Instance().UpdateCompletedNPCQuests("done");
    Reach("Level_1x3");
    Rebuild({NPCType::Farmer, NPCType::OldMiner});
    // The houses are rebuilt, but the furthest stage is still in the first chapter, so nothing is
    // offered yet.
    EXPECT_EQ(Offered(), "");
    Reach("Level_2x1");
    Rebuild({});
    EXPECT_EQ(Offered(), "urgent mine ");
    // Four houses now have a quest, yet the expected list stops at three, and the hunter's quest
    // with priority 0 is the one left out.
    Rebuild({NPCType::Mayor, NPCType::Hunter});
    EXPECT_EQ(Offered(), "urgent mine town ");
}

TEST_F(QuestsTest, AHouseWithNothingToOfferSignalsNoChange) {
    Define({From(NPCType::Mayor, "town", 1)});
    Reach("Level_2x1");
    // Stored as a plain bool to keep the value from before the refresh, since dataChanged itself
    // is compared again afterwards.
    bool before = Quests().dataChanged;
    Rebuild({NPCType::Farmer});
    EXPECT_EQ(Quests().dataChanged.Get(), before);
}

TEST_F(QuestsTest, AQuestCountsFromItsAcceptanceAndPaysOnce) {
    auto quest = From(NPCType::Farmer, "trolls", 1);
    // The unknown guide must not keep the quest from reaching RewardCollected, nor the two rewards
    // before it from being paid.
    quest.Reward = {{"Currency", "IK", "", 20}, {"Guide", "CatGuide", "", 1}, {"Guide", "Unknown", "", 1}};
    Define({quest, From(NPCType::Hunter, "later", 1)});
    Reach("Level_2x1");
    Rebuild({NPCType::Farmer});
    int ink = Purse().Balance(CurrencyType::IK);
    auto progress = Quests().GetNPCQuestProgress("trolls");
    Rebuild({NPCType::Hunter});  // the record stays the same one while the list grows

    // These ten kills come before the acceptance and would finish the quest at once if they
    // counted.
    KillTrolls(10);
    Quests().AcceptQuest("trolls");
    KillTrolls(4);
    // Four of five trolls are dead, so this early collection must neither pay nor change the
    // status.
    Quests().OnRewardCollection("trolls");
    EXPECT_EQ(progress->status, Status::InProgress);
    KillTrolls(9);
    EXPECT_EQ(progress->status, Status::Completed);
    // Thirteen trolls have died since the acceptance, but the stored progress stops at the
    // required five.
    EXPECT_EQ(progress->conditionProgressList.at(0).progress, 5);

    // The second round repeats the collection, and the balance and inventory below would show a
    // double payment.
    for (int time = 0; time < 2; time++) Quests().OnRewardCollection("trolls");
    EXPECT_EQ(Purse().Balance(CurrencyType::IK), ink + 20);
    EXPECT_EQ(PlayerData::Instance().GetInventoryCount("CatGuide"), 1);
    EXPECT_EQ(PlayerData::Instance().GetCurrentNPCQuest().questList.at(0)->status, Status::RewardCollected);
}

TEST_F(QuestsTest, YesterdaysQuestsAreGone) {
    // The day changes at local midnight. A record from 60 seconds earlier has to go, while one
    // dated exactly midnight belongs to the new day and stays.
    DateTime midnight = DateTime::LocalNow().Date();
    NPCQuestProgressContainer stored;
    for (auto [id, start] : {std::pair("old", midnight.PlusSeconds(-60)), std::pair("new", midnight)})
        stored.questList.push_back(std::make_shared<NPCQuestProgress>(
            NPCQuestProgress{{id, {}}, start.Write("yyyy-MM-dd HH:mm:ss")}));
    stored.questList.push_back(nullptr);  // as a damaged file may have it
    PlayerData::Instance().UpdateNPCQuestProgress(stored, true);
    Quests().InitializeQuest();
    EXPECT_FALSE(Quests().GetNPCQuestProgress("old"));
    EXPECT_TRUE(Quests().GetNPCQuestProgress("new"));
    // At 22:00:00 two full hours remain, but the text expects one second less, so the countdown
    // runs to 23:59:59.
    EXPECT_EQ(NPCQuestPanel::TimeLeftOfDay(midnight.PlusSeconds(22 * 3600)), "01h 59m 59s");
}

TEST_F(QuestsTest, AFinishedQuestThatNobodyCollectedIsPaidOnceAsItGoes) {
    Reach("Level_2x1");
    std::string yesterday = DateTime::LocalNow().PlusSeconds(-24 * 3600).Write("yyyy-MM-dd HH:mm:ss");
    NPCQuestProgressContainer stored;
    // The four records differ in status and in whether they are on the completed list: miner_rocks
    // and hunter_bushes are both expired, but only the miner's is listed there, and mayor_party
    // was never finished.
    for (auto [id, status] : {std::pair("farmer_rain", Status::Completed),
                              {"miner_rocks", Status::Expired},
                              {"hunter_bushes", Status::Expired},
                              {"mayor_party", Status::InProgress}})
        stored.questList.push_back(
            std::make_shared<NPCQuestProgress>(NPCQuestProgress{{id, {}}, yesterday, status}));
    PlayerData::Instance().UpdateNPCQuestProgress(stored, true);
    for (auto id : {"farmer_rain", "miner_rocks"}) PlayerData::Instance().UpdateCompletedNPCQuests(id);
    int ink = Purse().Balance(CurrencyType::IK), gems = Purse().Balance(CurrencyType::GM);

    Run(3.1f);
    // The second start would pay again if the first had left the records in place. The sums
    // therefore stay at 30 and 3 over the starting balance, and the list is empty both times.
    for (int time = 0; time < 2; time++) {
        Start();
        Run(0.1f);
        EXPECT_EQ(Purse().Balance(CurrencyType::IK), ink + 30);
        EXPECT_EQ(Purse().Balance(CurrencyType::GM), gems + 3);
        EXPECT_TRUE(Quests().progressContainer.questList.empty());
    }
}

TEST_F(QuestsTest, WhoComesHomeAfterMidnightFindsNewQuests) {
    Define({From(NPCType::Farmer, "rain", 3), From(NPCType::OldMiner, "mine", 2),
            From(NPCType::Mayor, "town", 1), From(NPCType::Hunter, "hunt", 0)});
    Reach("Level_2x1");
    Rebuild({NPCType::Farmer, NPCType::OldMiner, NPCType::Mayor, NPCType::Hunter});
    // Accepted on the old day, so that the change of date below meets a quest that is already
    // under way.
    Quests().AcceptQuest("mine");
    Enter("PlayerHub");
    EXPECT_EQ(Offered(), "rain mine town ");

    // Alters the controller's records in place, which makes all of them look as if they began long
    // ago.
    for (auto& progress : Quests().progressContainer.questList) progress->startDate = "2020-02-02 20:20:20";
    Quests().GetNPCQuestProgress("rain")->status = Status::RewardCollected;
    PlayerData::Instance().UpdateCompletedNPCQuests("rain");
    Enter("PlayerHub");
    // The collected "rain" is gone, which frees a place for "hunt", the lowest in priority. "mine"
    // keeps its place and, as the next check shows, is still in progress despite its old date.
    EXPECT_EQ(Offered(), "mine town hunt ");
    EXPECT_EQ(Quests().GetNPCQuestProgress("mine")->status, Status::InProgress);
}

TEST_F(QuestsTest, AHouseWaitsForTheFirstChapterAndForEnoughInk) {
    int cost = NPCRebuildDialog::CostOf(NPCType::Farmer);
    // One ink short of the price, so the later refusal tests the exact limit.
    auto farmer = FarmerAtHome(cost - 1);
    farmer->OnClick();
    farmer->OnClick();
    // The second click must not stack another dialog on the first.
    EXPECT_EQ(Dialogs::All().size(), 1u);
    Run(0.1f);
    EXPECT_NE(WordsOnTopDialog("Words").find("hamster"), std::string::npos);
    Press("OK");

    // With the first chapter behind the player, the same click gets as far as the price, and the
    // message has to name it. The house and the ink must stay untouched.
    Reach("Level_2x1");
    farmer->OnClick();
    EXPECT_NE(WordsOnTopDialog("Message").find(ToText(cost)), std::string::npos);
    EXPECT_FALSE(farmer->buildingRestored);
    EXPECT_EQ(Purse().Balance(CurrencyType::IK), cost - 1);
}

TEST_F(QuestsTest, AHouseIsStoredWithItsPayment) {
    Reach("Level_2x1");
    // Exactly the price, so the balance is expected to be 0 after the restart.
    auto farmer = FarmerAtHome(NPCRebuildDialog::CostOf(NPCType::Farmer));
    farmer->OnClick();
    Run(0.1f);
    OnTopDialog<Button>("Build")->Click();
    EXPECT_TRUE(farmer->object.IsActiveSelf());
    EXPECT_EQ(farmer->questId, "farmer_rain");

    // No time is run between the build and this start, and the new session must find both the
    // house and the payment. One without the other would mean a free house or lost ink.
    auto& player = Start();
    EXPECT_TRUE(player.GetCurrentBuildingStatusFromPlayerTitleData(NPCType::Farmer));
    EXPECT_EQ(player.currencyManager->Balance(CurrencyType::IK), 0);
}
