/*
 * Checks what the game holds as title data and news before and after the service answers. Some
 * tests put a ready-made event on the PlayFabWrapper stream and then ask TitleData or TitleNews
 * what became of it. Others let HostedBackend refuse requests and count the events that follow,
 * while the loop runs through the minutes between retries.
 */
#include "game/backend/TitleData.h"

#include "engine/data/Localization.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/TitleNews.h"
#include "game/progress/QuestData.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

struct TitleDataTest : PlayersDevice {
    TitleDataTest() { loop = std::make_unique<Loop>(); }
    static TitleData& Data() { return TitleData::Instance(); }
    // Puts an answer on the stream as if the service had sent it, so no login is needed; the map
    // holds raw JSON texts by key.
    static void Answer(TextMap data) {
        PlayFabWrapper::AddToEventStream(
            std::make_shared<const TitleDataEvent>(TitleDataType::Title, std::move(data)));
    }
};

TEST_F(TitleDataTest, TheGamesOwnDataServeUntilTheServiceAnswers) {
    ExpectedErrors expected{"a drop has no member Drops"};
    EXPECT_TRUE(Data().dataLoaded.Get());
    EXPECT_TRUE(Data().GetDropsData()->empty());
    EXPECT_EQ(Data().GetTitleData("AdConfig", "[]"), "[]");

    Data().WaitForLogin();
    Localization::Import("Term,English [en]\n");
    auto quests = Data().GetNPCQuestData();
    ASSERT_FALSE(quests->empty());
    // Compares pointers, so a second call has to hand out the same list and not an equal copy.
    EXPECT_EQ(Data().GetNPCQuestData(), quests) << "read once";
    auto& first = Data().GetAchData()->front();
    EXPECT_EQ(Data().GetAchDataByID(first.ID)->icon, first.icon);
    EXPECT_FALSE(Data().GetNPCDialog(NPCType::Farmer).empty());
    EXPECT_TRUE(Data().GetTreeData(TreeType::HeartTree, 1));
    EXPECT_FALSE(Data().GetTreeData(TreeType::HeartTree, 99));

    // One answer, three cases: a GameConfig with a single member, which leaves inkReviveCost at 4;
    // an NPCQuest text that is cut off and gives an empty list; and readable JSON whose one drop
    // lacks its list.
    Answer({{"GameConfig", R"({"continues": 7})"}, {"NPCQuest", "{"}, {"DropData", R"({"Drops": [{}]})"}});
    EXPECT_EQ(Data().GetGameConfig()->continues, 7);
    EXPECT_EQ(Data().GetGameConfig()->inkReviveCost, 4);
    EXPECT_TRUE(Data().GetNPCQuestData()->empty());
    EXPECT_TRUE(Data().GetDropsData()->empty()) << "a drop without its list cannot be read";
    EXPECT_FALSE(quests->empty()) << "whoever holds the old list keeps it";
}

TEST_F(TitleDataTest, PricesFollowTheirTables) {
    GameConfig config;
    EXPECT_EQ(config.GetInkHealCost(0), 4);
    EXPECT_EQ(config.GetInkHealCost(5), 12);
    config.continueHealthMult = {0.5f, 0.25f};
    // The table counts from 1 and is clamped at both ends: 0 and 1 give 0.5, 9 gives the last
    // entry, 0.25. An empty table gives 1.
    EXPECT_EQ(config.GetContinueHealthMult(0), 0.5f);
    EXPECT_EQ(config.GetContinueHealthMult(1), 0.5f);
    EXPECT_EQ(config.GetContinueHealthMult(9), 0.25f);
    config.continueHealthMult.clear();
    EXPECT_EQ(config.GetContinueHealthMult(1), 1);
    config.unlockCost = {10, 20, 30};
    // The columns are level, stage, alternative and cost. 1x3 takes the first price and 2x1 the
    // second, while 1x1 and 3x3 cost nothing. The alternative falls back to the plain prices as
    // long as group B has none.
    for (auto [level, stage, alternative, cost] :
         {std::array{1, 1, 0, 0}, {1, 3, 0, 10}, {2, 1, 0, 20}, {3, 3, 0, 0}, {1, 3, 1, 10}})
        EXPECT_EQ(config.GetUnlockCost(level, stage, alternative), cost) << level << "x" << stage;
    config.unlockCostGroupB = {1, 2};
    EXPECT_EQ(config.GetUnlockCost(2, 1, true), 2);
}

TEST_F(TitleDataTest, OneRetryAMinuteUntilTheServiceAnswers) {
    auto& player = Start();
    int reads = 0, failures = 0;
    auto watching = PlayFabWrapper::EventStream<TitleDataEvent>().Subscribe([&](auto& event) {
        if (event->type == TitleDataType::Title) (event->Success() ? reads : failures)++;
    });
    // With a retry a minute the first failure falls within the first second, the next two at about
    // 60 and 120 seconds, and the answer at about 180. A single read by second 251 shows that
    // success ends the retries.
    HostedBackend::Get().MakeFail("GetTitleData", ServiceErrorCode::ConnectionError, 3);
    player.playerDataLoaded = false;
    player.StartDefaultLogin();
    Run(1);
    EXPECT_EQ(failures, 1);
    Run(250);
    EXPECT_EQ(failures, 3);
    EXPECT_EQ(reads, 1);
}

TEST_F(TitleDataTest, WhatTheGameAsksForAgainInterruptsNobody) {
    Start().playerLogin->WhenLoggedInToService([] {});
    for (const char* call : {"GetUserData", "GetTitleData", "GetTitleNews"})
        HostedBackend::Get().MakeFail(call, ServiceErrorCode::ConnectionError);
    // The first failures pass before anybody counts. In the 130 seconds that are counted, three
    // calls with two retries each make the 6.
    Run(1);
    int failures = 0, boxes = 0;
    auto watching = PlayFabWrapper::EventStream<LoggablePlayFabEvent>().Subscribe([&](auto& event) {
        failures += !event->Success();
        boxes += event->CriticalError();
    });
    Run(130);
    EXPECT_GE(failures, 6);
    EXPECT_EQ(boxes, 0);
    watching.Dispose();
}

TEST_F(TitleDataTest, NewsThatAreReadAgainKeepTheirPictures) {
    Start().playerLogin->WhenLoggedInToService([] {});
    Run(1);
    auto news = std::make_shared<const TitleNewsEvent>(std::vector<NewsItem>{
        {"fair", "",
         R"({"ExpiryTimestamp":"2099-01-01","Message":[{"Language":"en","Image":"Things/Nest"}]})",
         DateTime::Now().PlusSeconds(-60)}});
    // No frame runs between the two readings, so the second one meets news whose picture may still
    // be on its way.
    for (int reading = 0; reading < 2; reading++) PlayFabWrapper::AddToEventStream(news);
    for (int frame = 0; frame < 500 && !TitleNews::Instance().availableNews[0]->Message[0]->sprite.Get();
         frame++)
        Run(0.02f);
    EXPECT_TRUE(TitleNews::Instance().availableNews[0]->Message[0]->sprite.Get());
}

TEST_F(TitleDataTest, NewsAreForNowAndForHere) {
    ExpectedErrors expected{"unreadable expiry", "A record cannot be read", "not in the right format"};
    Start();
    auto& news = TitleNews::Instance();
    EXPECT_FALSE(news.dataLoaded.Get());
    DateTime past = DateTime::Now().PlusSeconds(-60), future = DateTime::Now().PlusSeconds(3600);
    auto item = [&](std::string id, std::string body, DateTime time) { return NewsItem{id, "", body, time}; };
    // One item of seven may stay. The others are not yet published, expired, without a readable
    // expiry, without an expiry, for ios alone, or broken JSON.
    PlayFabWrapper::AddToEventStream(std::make_shared<const TitleNewsEvent>(std::vector<NewsItem>{
        item(
            "good",
            R"({"ExpiryTimestamp":"2099-01-01 00:00:00","Platforms":"iOS, Android","Message":[{"Language":"en","Title":"Hi"}]})",
            past),
        item("later", R"({"ExpiryTimestamp":"2099-01-01 00:00:00"})", future),
        item("over", R"({"ExpiryTimestamp":"2020-01-01 00:00:00"})", past),
        item("unreadable", R"({"ExpiryTimestamp":"soon"})", past),
        item("endless", "{}", past),
        item("elsewhere", R"({"ExpiryTimestamp":"2099-01-01","Platforms":"ios"})", past),
        item("broken", "{", past),
    }));
    EXPECT_TRUE(news.dataLoaded.Get());
    // Goes before the ASSERT on the size, which would end the test without naming the surplus
    // item.
    for (auto& one : news.availableNews) EXPECT_EQ(one->ItemID, "good");
    ASSERT_EQ(news.availableNews.size(), 1u);
    EXPECT_EQ(news.availableNews[0]->ItemID, "good");
    EXPECT_EQ(news.availableNews[0]->Message[0]->Title, "Hi");
}
