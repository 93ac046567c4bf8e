/*
 * Checks achievements and the quests of the villagers from their definitions to the tiles that
 * show them. Define() delivers definitions as a title data event and has the manager read them,
 * KillTroll() makes progress through StatManager, and Stored() shows what the player's data keeps
 * of it. The menu tests change records in place and then switch tabs or let time run, since tiles
 * follow on later frames. The last test covers the pages of badges in the sketchbook.
 */
#include "engine/core/DateTime.h"
#include "engine/core/Template.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/TitleData.h"
#include "game/foundation/Constants.h"
#include "game/menus/missions/AchievementPages.h"
#include "game/menus/missions/AchievementTile.h"
#include "game/menus/missions/HubMissionMenu.h"
#include "game/menus/missions/NPCQuestPanel.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/progress/Achievement.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/StatManager.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "tests/support/DialogsDevice.h"

struct AchievementsTest : DialogsDevice {
    using Status = AchievementStatus;

    // Asked for by id, so the goal must have a record; the result is not checked for null.
    static AchievementManager& Goals() { return AchievementManager::Instance(); }
    static Status StatusOf(const std::string& id) { return Goals().GetAchProgress(id)->status; }
    static int Gems() { return PlayerData::Instance().currencyManager->Balance(CurrencyType::GM); }

    // Each asks for so many trolls, and pays five gems.
    static void Define(const std::vector<std::string>& ids, int count = 2) {
        // Each entry ends with a comma, and the null put after the last one keeps the JSON valid.
        // With no ids the list is just [null], so the manager has to skip null entries.
        std::string list;
        for (auto& id : ids)
            list += R"({"ID": ")" + id + R"(", "ActionType": "Kill", "ActionAttribute": "CreatureID",
                "Name": {"de": "Trolle"}, "Description": {"en": "First.\n \nSecond."}, "RequiredConditionComplete": 1,
                "Reward": [{"ItemClass": "Currency", "ItemID": "GM", "Quantity": 5}],
                "ConditionDetails": [{"Target": "Troll", "Quantity": )" +
                    std::to_string(count) + "}]},";
        TextMap answer{{"Achievements", "{\"All\": [" + list + "null]}"}};
        // The event has to go out before InitializeQuest(), which builds the goals from the
        // definitions that arrived.
        PlayFabWrapper::AddToEventStream(
            std::make_shared<const TitleDataEvent>(TitleDataType::Title, answer));
        Goals().InitializeQuest();
    }
    static void KillTroll() {
        StatManager::Instance().OnCreatureKilled(CreatureID::Troll, CreatureType::Troll);
    }
    // Reads the records in the player's data and not the manager's list, so it also shows records
    // whose definition is absent. One goal gives "a Completed, " with the comma at the end.
    static std::string Stored() {
        std::string records;
        for (auto& one : PlayerData::Instance().GetCurrentAchievements().achList)
            records += Format("{0} {1}, ", one->questID, one->status);
        return records;
    }
    // The first Run lets the new menu come to life before its instance is used, the second gives
    // it time to open.
    Ref<HubMissionMenu> OpenMenu() {
        Resources::Load<Template>("Interface/Missions/Menu")->Instantiate();
        Run(0.1f);
        HubMissionMenu::Instance()->ToggleActive(true);
        Run(0.5f);
        return HubMissionMenu::Instance();
    }
};

TEST_F(AchievementsTest, WhatWasDoneBeforeCountsAndTheRewardIsPaidOnce) {
    // This kill comes before the goal exists and still counts: together with the one further down
    // it makes the two that are asked for.
    KillTroll();
    Define({"a"});
    int gems = Gems();
    Goals().OnRewardCollection("a");
    EXPECT_EQ(Gems(), gems) << "it is not earned yet";

    KillTroll();
    EXPECT_EQ(Stored(), "a Completed, ");
    // Collected twice in a row, then once more after another kill and a new reading of the
    // definitions: the five gems must come only once.
    Goals().OnRewardCollection("a");
    Goals().OnRewardCollection("a");
    KillTroll();
    Goals().InitializeQuest();
    Goals().OnRewardCollection("a");
    EXPECT_EQ(Gems(), gems + 5);
    EXPECT_EQ(Stored(), "a RewardCollected, ");
}

TEST_F(AchievementsTest, RecordsFollowTheDefinitionsButOutlastTheirAbsence) {
    // The entry with an empty id must leave no record; only a and b appear below.
    Define({"a", "", "b"}, 1);
    KillTroll();
    Goals().OnRewardCollection("b");
    // No definitions at all may just mean that none have arrived, so the records stay as they are.
    Define({});
    KillTroll();
    EXPECT_EQ(Stored(), "a Completed, b RewardCollected, ");
    // Now that there are definitions again, a is dropped because it is not among them. The
    // collected b keeps its state although nine trolls are asked for and only two were killed, and
    // c starts in progress.
    Define({"c", "b"}, 9);
    EXPECT_EQ(Stored(), "b RewardCollected, c InProgress, ");
}

TEST_F(AchievementsTest, EachOfTheGamesOwnHasItsPicturesAndWords) {
    // Define() is not called here, so these are the goals the game brings along. An empty list
    // would let the loop pass unseen.
    ASSERT_FALSE(Goals().achList.empty());
    for (auto& data : Goals().achList) {
        EXPECT_TRUE(data->sprite->sprite.Get() && data->spriteBg->sprite.Get()) << data->ID;
        EXPECT_EQ(StatusOf(data->ID), Status::InProgress) << data->ID;
        // The translation is looked up by the goal's number, so a changed order or wording on one
        // side alone shows up here.
        EXPECT_EQ(Localization::Get(Format(Constants::Localization_Achievements_Description, data->Number())),
                  QuestData::Translate(data->Description));
    }
}

TEST_F(AchievementsTest, TheMenuShowsThePresentPlayersGoalsAndWhichOfThemWait) {
    // The menu is open before the goals are defined, so its tiles have to follow the new
    // definitions.
    auto menu = OpenMenu();
    Define({"a"}, 1);
    ASSERT_EQ(menu->achievements.tiles.size(), 1u);
    auto tile = menu->achievements.tiles[0];
    // The name is given in German only and is shown all the same. Of the description the tile
    // takes the part before the blank line.
    EXPECT_EQ(tile->titleText->text.Get(), "Trolle");
    EXPECT_EQ(tile->descriptionText->text.Get(), "First.");
    // The alert is on just while a reward waits: not before the kill, and not after collecting.
    EXPECT_FALSE(menu->RefreshAlerts());
    KillTroll();
    EXPECT_TRUE(menu->RefreshAlerts());
    tile->OnClickCollectReward();
    EXPECT_FALSE(menu->RefreshAlerts());
}

TEST_F(AchievementsTest, AQuestsTileRunsOutADayAfterItsOffer) {
    auto& quests = NPCQuestController::Instance();
    PlayerData::Instance().SaveFurthestStageReached("Level_2x1");
    quests.RefreshActiveQuest(false, NPCType::Hunter);
    auto menu = OpenMenu();
    EXPECT_TRUE(menu->missions.tiles.empty()) << "it is only offered";

    std::string id = quests.GetActiveQuestByNPC(NPCType::Hunter);
    auto record = quests.GetNPCQuestProgress(id);
    // The record is shared with the controller, so writing an older date into it has the same
    // effect as waiting a day.
    record->startDate =
        DateTime::LocalNow().PlusSeconds(-24 * 3600).Write(NPCQuestController::startDatePattern);
    quests.AcceptQuest(id);
    ASSERT_EQ(menu->missions.tiles.size(), 1u);
    menu->OnClickMissionTab();
    Run(0.1f);
    EXPECT_EQ(record->status, NPCQuestStatus::InProgress) << "who accepts it after midnight has the new day";
    // Moves the offer back by so many hours, leaves the mission tab and returns so that the tiles
    // are brought up to date, and gives the time the first tile shows.
    auto offeredAgo = [&](double hours) {
        record->startDate =
            DateTime::LocalNow().PlusSeconds(-hours * 3600).Write(NPCQuestController::startDatePattern);
        menu->OnClickAchievementTab();
        menu->OnClickMissionTab();
        Run(0.1f);
        return menu->missions.tiles[0]->deadlineText->text.Get();
    };
    // Only the first three characters are compared, so that passing minutes do not matter. The
    // value is taken before and after, because the hour may turn in between.
    auto hoursOfToday = [] { return NPCQuestPanel::TimeLeftOfDay(DateTime::LocalNow()).substr(0, 3); };
    std::string before = hoursOfToday(), shown = offeredAgo(0).substr(0, 3);
    EXPECT_TRUE(shown == before || shown == hoursOfToday()) << shown << ": its owner counts to midnight";

    record->status = NPCQuestStatus::Completed;
    // Called only for its effect on the record; the text of a completed quest does not matter
    // here.
    offeredAgo(24.5);
    EXPECT_EQ(record->status, NPCQuestStatus::Completed) << "what is earned can still be collected";
    record->status = NPCQuestStatus::InProgress;
    // At 24.5 hours the day is over by half an hour, and showing the tile is what marks the quest
    // as expired.
    EXPECT_EQ(offeredAgo(24.5), "TIMES UP");
    EXPECT_EQ(quests.GetNPCQuestProgress(id)->status, NPCQuestStatus::Expired);

    quests.RefreshActiveQuest(false);
    quests.InitializeQuest();
    EXPECT_TRUE(menu->missions.tiles.empty()) << "it has gone with yesterday's record";
}

TEST_F(AchievementsTest, AQuestOfAClockThatWasSetBackEndsTomorrow) {
    auto& quests = NPCQuestController::Instance();
    PlayerData::Instance().SaveFurthestStageReached("Level_2x1");
    quests.RefreshActiveQuest(false, NPCType::Hunter);
    std::string id = quests.GetActiveQuestByNPC(NPCType::Hunter);
    // A start so far ahead would keep the quest from ever running out. After the refresh the date
    // must not lie in the future, so that the day can pass again.
    quests.GetNPCQuestProgress(id)->startDate = "2999-12-31 10:00:00";
    quests.RefreshActiveQuest(true);
    quests.InitializeQuest();
    auto start = DateTime::Read(quests.GetNPCQuestProgress(id)->startDate, quests.startDatePattern);
    EXPECT_LE(*start, DateTime::LocalNow());
}

TEST_F(AchievementsTest, TheBookTurnsThroughItsBadgesTwoPagesAtATime) {
    std::vector<std::string> ids;
    // Two pages hold twelve badges each, so 25 fill the first spread with 24 and leave one for the
    // second.
    for (int i = 0; i < 25; i++) ids.push_back(Format("a_{0}", i));
    Define(ids);
    SceneObject::Create()->AddComponent<SketchbookMenu>()->SetEnabled(false);
    auto spread = Resources::Load<Template>("Interface/Missions/Spread")
                      ->Instantiate()
                      ->GetComponent<SketchbookSpreadAchievement>();
    spread->SetupPages();
    // Waits until the pages have turned and then writes down what is open: an arrow for each
    // active button and the number of badges on each page.
    auto seen = [&] {
        Run(0.6f);
        std::string open = spread->leftButton->IsActive() ? "< " : "";
        for (auto& page : Find::All<AchievementSketchbookGridPage>())
            open += Format("{0} ", page->GetGridEntries().size());
        return open + (spread->rightButton->IsActive() ? ">" : "");
    };
    EXPECT_EQ(seen(), "12 12 >");
    // Two taps with no time in between: the first leads to the last spread, and the second must
    // not go beyond it.
    spread->OnPageClick(false);
    spread->OnPageClick(false);
    EXPECT_EQ(seen(), "< 1 ") << "a second tap leads nowhere";
    spread->OnPageClick(true);
    EXPECT_EQ(seen(), "12 12 >");
}
