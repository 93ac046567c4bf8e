/*
 * Checks how PlayerData keeps a player's progress: stages, tutorials, rescues, news, crystals and
 * tools. The tests act through the one PlayerData instance and read the result back from it, from
 * the text records of PlayerTitleData or from Settings. Some of them save and then start the game
 * a second time, so that what they check afterwards must have come back from storage. There
 * SavePlayerData() has to come before the second Start().
 */
#include "engine/core/Reflection.h"
#include "game/backend/TitleNews.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/LevelProgress.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/progress/QuestProgress.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

// The setting has to be stored before Start(), so that the start finds it and gives this player no
// ready-made heroes.
struct Progress : PlayersDevice {
    Progress() {
        Settings::SetInteger("HasProDraws", 1);
        Settings::Save();
        Start();
    }
    static PlayerData& Player() { return PlayerData::Instance(); }
    static void Set(const std::string& key, const std::string& value) {
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(key, value);
    }
    // An absent record reads as "none", which tells it apart from a record that holds an empty
    // text.
    static std::string Get(const std::string& key) {
        return PlayerTitleData::Instance().TryGetPlayerTitleData(key).value_or("none");
    }
};

TEST_F(Progress, TheFurthestStageNeverMovesBack) {
    EXPECT_FALSE(Player().IsPlayerPassedLevel(1, 1));
    // Going back to 2x1 moves the current stage but not the furthest one, which stays at 2x3.
    // "Hub" has no stage numbers and changes neither.
    Player().SaveCurrentStage("Level_2x3");
    Player().SaveCurrentStage("Level_2x1");
    Player().SaveFurthestStageReached("Hub");
    EXPECT_EQ(Player().CurrentStage(), "Level_2x1");
    EXPECT_EQ(Get("FurthestStage"), "Level_2x3");
    // Passed means strictly before the furthest stage, and the first number decides first: 1x9
    // lies before 2x3 because 1 is less than 2, whatever the 9. The furthest stage itself is not
    // passed yet.
    EXPECT_TRUE(Player().IsPlayerPassedLevel(1, 9));
    EXPECT_TRUE(Player().IsPlayerPassedLevel("Level_2x2"));
    EXPECT_FALSE(Player().IsPlayerPassedLevel("Level_2x3"));
    // A name without two numbers is answered with no instead of an error.
    for (auto nonsense : {"", "Level", "Level_2", "Level_axb"})
        EXPECT_FALSE(Player().IsPlayerPassedLevel(nonsense));

    Player().SaveFurthestStagePlayed("Level_2x2");
    // Played includes the stage itself, unlike passed: with 2x2 saved, 2x2 counts and 2x3 does
    // not.
    EXPECT_TRUE(Player().HasPlayerPlayedLevel(2, 2));
    EXPECT_FALSE(Player().HasPlayerPlayedLevel(2, 3));
    // At this point 2x3 has been reached while only 2x2 has been played.
    EXPECT_TRUE(Player().IndicateNextStage(2, 3));
    EXPECT_TRUE(Player().IsRararadiCorrupt());

    Player().SaveContinueStage("Level_2x2");
    EXPECT_EQ(Settings::GetText("ContinueStage"), "Level_2x2");
    EXPECT_EQ(Settings::GetText("FurthestStage"), "Level_2x3");
}

TEST_F(Progress, WhatWasSeenAndWhoWasRescuedIsRemembered) {
    ExpectedErrors expected{"A record cannot be read"};
    // Asking also marks the tutorial as seen, so the same question has a different answer the
    // second time.
    EXPECT_FALSE(Player().IsTutorialAlreadySeen("rain"));
    EXPECT_TRUE(Player().IsTutorialAlreadySeen("rain"));
    Player().UpdateNPCRescueStatus(NPCType::Farmer, false);
    // A repeated rescue must not add a second entry; the list keeps a single 3 for the farmer.
    Player().UpdateNPCRescueStatus(NPCType::Farmer, false);
    EXPECT_EQ(Get("NPCRescueStatus"), R"({"rescuedNPCList":[3]})");
    Player().UpdateCompletedNPCQuests("q1");
    Player().UpdateCompletedNPCQuests("q2");
    // Completing q1 again neither repeats it nor moves it behind q2.
    Player().UpdateCompletedNPCQuests("q1");
    EXPECT_EQ(Get("CompletedNPCQuest"), "q1,q2");
    // A record that cannot be parsed counts as an empty quest list, and the error expected above
    // is reported for it.
    Set("NPCQuestStatus", "{noise");
    EXPECT_TRUE(Player().GetCurrentNPCQuest().questList.empty());

    Player().SavePlayerData();
    Start();
    EXPECT_TRUE(Player().IsTutorialAlreadySeen("rain"));
    EXPECT_TRUE(Player().GetCurrentRescueStatusFromPlayerTitleData(NPCType::Farmer));
    // Rescue and rebuilding are kept apart: a rescued farmer has no house yet.
    EXPECT_FALSE(Player().GetCurrentBuildingStatusFromPlayerTitleData(NPCType::Farmer));
}

// In the first edition the farmer was free before the tutorial that now introduces him.
TEST_F(Progress, OldPlayersMeetTheFarmerAgain) {
    // The start takes back the farmer's rescue and the seen mark of the scene together, for a
    // player still at 1x1. The mayor shows that other rescues stay.
    Set("FurthestStage", "Level_1x1");
    Set("SeenCutSceneFlyThrough_1x1_4", "True");
    Player().UpdateNPCRescueStatus(NPCType::Farmer, false);
    Player().UpdateNPCRescueStatus(NPCType::Mayor, false);
    Player().SavePlayerData();
    Start();
    EXPECT_EQ(Get("SeenCutSceneFlyThrough_1x1_4"), "False");
    EXPECT_FALSE(Player().GetCurrentRescueStatusFromPlayerTitleData(NPCType::Farmer));
    EXPECT_TRUE(Player().GetCurrentRescueStatusFromPlayerTitleData(NPCType::Mayor));
}

TEST_F(Progress, NewsAreNewOnceADay) {
    auto news = std::make_shared<MOTDItem>();
    news->ItemID = "spring";
    TitleNews::Instance().availableNews = {news};
    EXPECT_TRUE(Player().HasNewTitleNews());
    std::time_t now = std::time(nullptr);
    char today[32];
    std::strftime(today, sizeof today, "%Y-%m-%d 08:00:00", std::localtime(&now));
    Player().UpdateTitleNewsStatus("spring", today);
    EXPECT_FALSE(Player().unseenTitleNews.Get());
    // Only the year is exchanged: 2031-05-04 08:00:00 becomes 2019-05-04 08:00:00, a day long
    // past, so the same item counts as unseen again.
    Player().UpdateTitleNewsStatus("spring", "2019" + std::string(today).substr(4));
    EXPECT_TRUE(Player().unseenTitleNews.Get());
    TitleNews::Instance().availableNews.clear();
    // Once an item is no longer available its status is dropped too, and nothing is left to be
    // unseen.
    Player().UpdateAvailableTitleNews();
    EXPECT_TRUE(Player().GetTitleNewsStatus().items.empty());
    EXPECT_FALSE(Player().unseenTitleNews.Get());
}

TEST_F(Progress, FindsCountForTheirStage) {
    ItemInstances crystals;
    // The text "12x3" contains "2x3", so a plain text search would count it for the wrong level.
    for (auto found : {"1x2", "2x3", "2x1", "12x3"}) {
        auto item = std::make_shared<ItemInstance>();
        item->ItemId = item->ItemClass = "HeartCrystal";
        item->CustomData = TextMap{{"LevelFound", found}};
        crystals.push_back(item);
    }
    Player().AddPurchasedItemsToInventory(crystals);
    // Stage number 0 asks for the whole level: 2x3 and 2x1 make two, while the stage 2x3 alone has
    // one.
    LevelProgress stage{2, 3, ProgressType::HeartCrystal}, level{2, 0, ProgressType::HeartCrystal};
    EXPECT_EQ(Player().GetPlayerLevelProgress(&stage), 1);
    EXPECT_EQ(Player().GetPlayerLevelProgress(&level), 2);
    // Crystals from all levels count here: the 30 of a new player and 10 for each of the four.
    EXPECT_EQ(Player().GetPlayerMaxHealth(), 70);
}

TEST_F(Progress, AToolIsOwnedWhileThereIsADrawingOfIt) {
    std::vector<ToolType> updates;
    Player().toolUpdated.AsStream().Skip(1).Subscribe([&](ToolType type) { updates.push_back(type); });
    EXPECT_EQ(Player().HasTool(ToolType::Axe), LoadoutState::None);
    auto axe = std::make_shared<DrawingData>();
    axe->type = DrawingType::Axe;
    axe->name = "Chop";
    Player().SaveNewDrawing(axe);
    EXPECT_EQ(Player().HasTool(ToolType::Axe), LoadoutState::InLoadout);
    EXPECT_EQ(updates, std::vector{ToolType::Axe});
    // With a second argument HasTool sets the state. The last value told was already Axe, so None
    // goes out in between to make listeners hear of the axe again.
    Player().HasTool(ToolType::Axe, LoadoutState::Equipped);
    EXPECT_EQ(updates, (std::vector{ToolType::Axe, ToolType::None, ToolType::Axe})) << "told anew";
    Player().RemoveDrawing(axe);
    EXPECT_EQ(Player().HasTool(ToolType::Axe), LoadoutState::None);
    EXPECT_EQ(Player().HasTool(ToolType::Torch), LoadoutState::None);

    // No wrench was drawn here; the chosen tool is remembered apart from the owned ones.
    Player().SetCurrentTool(ToolType::Wrench);
    Player().SavePlayerData();
    Start();
    EXPECT_EQ(Player().CurrentTool(), ToolType::Wrench);
}
