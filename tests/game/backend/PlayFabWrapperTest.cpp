/*
 * Calls the client's methods one by one and checks which events they put on the stream, with
 * HostedBackend told which call shall fail, how and how often. The fixture logs in first and then
 * collects the events, which Heard sorts out by type. Most answers arrive in a later frame, so a
 * test makes its call, lets Run pass the time and then looks at the events or at what a callback
 * has noted. The later tests also cover batches, repeats and files.
 */
#include "engine/core/SceneObject.h"
#include "engine/core/Text.h"
#include "engine/render/Texture.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/PlayFabCleanup.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/CurrencyType.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

using Code = ServiceErrorCode;

// A player who is logged in, and everything that the client tells.
struct PlayFabWrapperTest : PlayersDevice {
    // StartDefaultLogin asks the service only while the data do not count as loaded, hence the
    // cleared flag. The subscription comes after the four seconds, so the events of this login are
    // not in the list when a test begins.
    PlayFabWrapperTest() {
        auto& player = Start();
        player.playerDataLoaded = false;
        player.StartDefaultLogin();
        Run(4);  // until the account has the ready-made heroes
        watching = PlayFabWrapper::EventStream<IPlayFabEvent>().Subscribe(
            [this](auto& event) { events.push_back(event); });
    }
    static PlayFabWrapper& Client() { return PlayFabWrapper::Instance(); }

    // Filters by dynamic cast, so a base such as LoggablePlayFabEvent finds the events of its
    // derived types too. The order of arrival is kept, and the shared pointers stay valid after
    // events.clear().
    template <class T>
    std::vector<std::shared_ptr<const T>> Heard() {
        std::vector<std::shared_ptr<const T>> heard;
        for (auto& event : events)
            if (auto one = std::dynamic_pointer_cast<const T>(event)) heard.push_back(one);
        return heard;
    }

    // Declared before watching, whose callback writes into it: members are destroyed in reverse
    // order, so the list outlives the subscription.
    std::vector<std::shared_ptr<const IPlayFabEvent>> events;
    Subscription watching;
};

// Every call that fails ends in its record; what can be repeated is repeated with its retry.
TEST_F(PlayFabWrapperTest, EveryErrorRoadEndsInItsRecord) {
    auto item = std::make_shared<ItemInstance>();
    item->ItemInstanceId = "none";
    auto& client = Client();
    // One row for each way to fail: the name by which the backend knows the call, the call itself,
    // and whether its record must be critical and carry a retry. One method can fill two rows, as
    // SetPlayerTitleData does, where the flag it gets decides what is critical.
    struct Road {
        const char* call;
        std::function<void()> go;
        bool critical, retries;
    } roads[] = {
        {"Login", [&] { client.DefaultLogin(); }, true, true},
        {"Login", [&] { client.Login(LoginIdentityProvider::CustomId); }, true, false},
        {"LinkDevice", [&] { client.TryLinkDeviceToAccount(false); }, true, false},
        {"AddOrUpdateContactEmail", [&] { client.AddOrUpdateContactEmail("a@example.com"); }, true, false},
        {"AddUsernamePassword", [&] { client.AddUsernamePassword("anna", "123456", "a@example.com"); }, true,
         false},
        {"GetTitleData", [&] { client.GetTitleData(TitleDataType::Title); }, true, false},
        {"GetUserData", [&] { client.GetTitleData(TitleDataType::Player); }, true, false},
        {"ExecuteCloudScript", [&] { client.GetTitleData(TitleDataType::PlayerInternal); }, true, false},
        {"UpdateUserData",
         [&] {
             client.SetPlayerTitleData({{"a", "1"}}, true);
         },
         true, true},
        {"UpdateUserData",
         [&] {
             client.SetPlayerTitleData({{"a", "1"}}, false);
         },
         false, true},
        {"GetTitleNews", [&] { client.GetTitleNews(true); }, true, true},
        {"GetTitleNews", [&] { client.GetTitleNews(false); }, false, false},
        {"GetCatalogItems", [&] { client.GetCatalogItems(false); }, false, true},
        {"SubtractVirtualCurrency", [&] { client.SubtractUserVirtualCurrency(1, CurrencyType::IK); }, true,
         true},
        {"AddVirtualCurrency", [&] { client.AddUserVirtualCurrency(1, CurrencyType::IK); }, true, true},
        {"ConsumeItem", [&] { client.ConsumeItem(item, 1); }, true, false},
        {"GetFriends", [&] { client.GetFriends(); }, true, false},
        {"AddFriend", [&] { client.AddFriend(InputFieldType::Username, "ben"); }, true, false},
        {"RemoveFriend", [&] { client.RemoveFriend("F00D"); }, true, false},
        {"ExecuteCloudScript", [&] { client.RevokeItem(item); }, true, true},
        {"ExecuteCloudScript", [&] { client.UpdateCustomData(item, CustomDataType::Drawing, {}); }, false,
         false},
        {"GetContentDownloadUrl", [&] { client.GetCDNFileURLFromPlayFab("a.png", nullptr); }, true, false},
    };
    for (auto& road : roads) {
        SCOPED_TRACE(Format("{0}, critical {1}", road.call, road.critical));
        events.clear();
        HostedBackend::Get().MakeFail(road.call, Code::OverLimit, 1);
        road.go();
        // A caller must not be answered before its call returns. A login is the exception, as it
        // announces its start at once.
        EXPECT_TRUE(Heard<LoggablePlayFabEvent>().empty() || Heard<StartLoginEvent>().size() == 1)
            << "inside the call";
        Run(0.2f);
        std::shared_ptr<const LoggablePlayFabEvent> failed;
        for (auto& event : Heard<LoggablePlayFabEvent>())
            if (!event->Success()) failed = event;
        ASSERT_TRUE(failed);
        EXPECT_EQ(failed->Error->Error, Code::OverLimit);
        EXPECT_EQ(failed->CriticalError(), road.critical);
        ASSERT_EQ(bool(failed->RetryOp()), road.retries);
        if (!road.retries) continue;
        // The failed event is held by its own pointer and survives the clearing. RetryOp hands out
        // the function, and the second pair of brackets runs it.
        events.clear();
        failed->RetryOp()();
        Run(0.2f);
        bool answered = false;
        // Compares the exact types, so an event of another kind does not count as the answer.
        // Whether the repeat succeeded is not asked.
        for (auto& event : Heard<LoggablePlayFabEvent>()) answered |= typeid(*event) == typeid(*failed);
        EXPECT_TRUE(answered);
    }
}

TEST_F(PlayFabWrapperTest, AFriendIsAddedLaterAndOnlyTheFirstFailureIsShown) {
    // Two failures and then a success take three attempts, and the long run leaves time for the
    // pauses between them. Only the first failure is critical, so the player is not told again
    // with each repeat.
    HostedBackend::Get().MakeFail("AddFriend", Code::ConnectionError, 2);
    Client().AddFriend(InputFieldType::Username, "Pip");
    Run(185);
    std::string heard;
    for (auto& event : Heard<UpdateFriendEvent>())
        heard += event->Success() ? "added " : event->CriticalError() ? "shown " : "silent ";
    EXPECT_EQ(heard, "shown silent added ");
}

TEST_F(PlayFabWrapperTest, WhatMakesNoSenseIsNotSent) {
    ExpectedErrors expected{"wrong request params"};
    // An amount of zero, a password as the kind of name and an empty path are turned down inside
    // the call. That is why three events are there before any Run, without a retry, since a repeat
    // would be just as wrong.
    Client().SubtractUserVirtualCurrency(0, CurrencyType::IK);
    Client().AddFriend(InputFieldType::Password, "x");
    Client().GetCDNFileURLFromPlayFab("", nullptr);
    ASSERT_EQ(events.size(), 3u);
    for (auto& event : events) EXPECT_TRUE(event->CriticalError() && !event->RetryOp());
    // An empty map and the type None leave no event at all. The login adds the fourth with its
    // start, and no further one follows.
    Client().SetPlayerTitleData({});
    Client().GetTitleData(TitleDataType::None);
    Client().Login(LoginIdentityProvider::Steam, {LoginMethod::Facebook});
    Run(0.2f);
    EXPECT_EQ(events.size(), 4u) << "only the start of the login";
}

TEST_F(PlayFabWrapperTest, GemsWithoutALoginOpenNoBox) {
    // A second Start leaves the fixture's login behind, so the listening is set up again for this
    // run. Neither the direct call nor the purchase through the manager may then tell of a
    // failure.
    auto& player = Start();
    watching = PlayFabWrapper::EventStream<IPlayFabEvent>().Subscribe(
        [this](auto& event) { events.push_back(event); });
    Client().AddUserVirtualCurrency(1, CurrencyType::GM);
    player.currencyManager->PurchaseCurrency(1, CurrencyType::GM);
    Run(2);
    EXPECT_TRUE(events.empty());
}

TEST_F(PlayFabWrapperTest, AScriptErrorOfAnInternalReadIsNotCritical) {
    // The name with Script/ makes the function fail inside a call that itself gets through. When
    // ExecuteCloudScript fails as a whole, the same read is critical, as the table of roads has
    // it.
    HostedBackend::Get().MakeFail("Script/getUserInternalData", Code::UnknownError, 1);
    Client().GetTitleData(TitleDataType::PlayerInternal);
    Run(0.2f);
    ASSERT_EQ(events.size(), 1u);
    EXPECT_FALSE(events[0]->Success());
    EXPECT_FALSE(events[0]->CriticalError());
}

TEST_F(PlayFabWrapperTest, SomeFunctionsAnswerTheirCaller) {
    std::vector<bool> answers;
    auto note = [&](bool succeeded) { answers.push_back(succeeded); };
    // The failure is meant for resetGame alone, so the other two calls answer true. The last one
    // notes whether LastDungeon is found in the result. With a callback in charge, even the failed
    // call leaves nothing on the stream.
    HostedBackend::Get().MakeFail("ExecuteCloudScript/resetGame", Code::OverLimit, 1);
    Client().ResetGame(note);
    Client().EnterDungeon(note);
    Client().ExecuteCloudScript(
        {"getUserInternalData"}, [&](auto& result) { note(result.FunctionResult.Find("LastDungeon")); },
        true);
    Run(0.2f);
    EXPECT_EQ(answers, (std::vector{false, true, true}));
    EXPECT_TRUE(events.empty());
}

// The second start must leave the balance at 500; a reward given again would make it 1000.
TEST_F(PlayFabWrapperTest, TheFirstTimeRewardIsGivenOnce) {
    for (int start = 0; start < 2; start++) {
        Start().playerLogin->SetupSteamFirstTimeReward();
        Run(0.1f);
        EXPECT_EQ(PlayerData::Instance().currencyManager->Balance(CurrencyType::IK), 500);
    }
}

TEST_F(PlayFabWrapperTest, ValuesTravelInTensOneRequestAfterTheOther) {
    TextMap many;
    for (int i = 0; i < 25; i++) many[Format("key{0}", i)] = "old";
    // There are 26 different keys, and the requests carry 10, 10, 5 and 1 values, so key3 travels
    // just once, already with its new value. The key called late comes while the first 25 are on
    // their way and gets a request and a finish of its own.
    Client().SetPlayerTitleData(many);
    Client().SetPlayerTitleData({{"key3", "new"}});
    Run(0.04f);
    Client().SetPlayerTitleData({{"late", "1"}}, true);
    Run(1);
    std::vector<size_t> sizes;
    for (auto& event : Heard<TitleDataUpdateEvent>()) sizes.push_back(event->dictionary.size());
    EXPECT_EQ(sizes, (std::vector<size_t>{10, 10, 5, 1}));
    EXPECT_EQ(Heard<TitleDataUpdateFinishedEvent>().size(), 2u);
    events.clear();
    Client().GetTitleData(TitleDataType::Player);
    Run(0.2f);
    auto read = Heard<TitleDataEvent>();
    ASSERT_EQ(read.size(), 1u);
    EXPECT_EQ(read[0]->playerData->at("key3").Value, "new");
    EXPECT_EQ(read[0]->playerData->at("late").Value, "1");
}

// Waits for a picture, as a drawing does.
struct Waiting : IPlayFabNotify {
    std::shared_ptr<Texture> picture;
    int completed = 0, errors = 0;

    // Also called when there is no picture; the pointer is then empty and replaces an earlier one.
    void DownloadComplete(const DownloadEvent&, const Downloaded& downloaded) override {
        completed++;
        picture = downloaded.picture;
    }
    // The address is only the first half of the way. The download has to be started from here, and
    // its end is told by DownloadComplete.
    void ReceivedCDNPath(const DownloadEvent& event, const std::string&) override {
        PlayFabWrapper::Instance().DownloadSpriteFromCDN(event);
    }
    void LogError() override { errors++; }
};

TEST_F(PlayFabWrapperTest, PicturesGoUpAndComeBackOneAfterTheOther) {
    std::string order;
    // Makes a callback that writes one letter. An exclamation mark stands where a callback must
    // not be called, so abc proves both the order and the right outcome of the three uploads.
    auto note = [&](char sign) { return [&order, sign] { order += sign; }; };
    std::string red = Texture(4, 4, Color32(200, 0, 0)).EncodePng();
    Client().UploadFileToCDN("Drawings/hero.png", red, "binary/octet-stream", note('a'), note('!'));
    Client().UploadFileToCDN("../outside.png", red, "binary/octet-stream", note('!'), note('b'));
    Client().UploadFileToCDN("Drawings/other.png", red, "binary/octet-stream", note('c'), note('!'));
    Run(2);
    EXPECT_EQ(order, "abc");

    auto hero = std::make_shared<Waiting>(), missing = std::make_shared<Waiting>();
    Client().GetCDNFileURLFromPlayFab("Drawings/hero.png", hero);
    Client().GetCDNFileURLFromPlayFab("Drawings/nobody.png", missing);
    Run(2);
    ASSERT_TRUE(hero->picture);
    EXPECT_EQ(hero->picture->GetPixel(1, 1), Color32(200, 0, 0));
    EXPECT_EQ(hero->completed, 1);
    // A file that does not exist still completes, so whoever waits for it is released, and the
    // error is told once besides.
    EXPECT_EQ(missing->completed, 1);
    EXPECT_EQ(missing->errors, 1);

    Client().DeleteFileFromCDN("Drawings/hero.png");
    Client().GetCDNFileURLFromPlayFab("Drawings/other.png", hero);
    Run(2);
    EXPECT_TRUE(hero->picture);
    Client().GetCDNFileURLFromPlayFab("Drawings/hero.png", hero);
    Run(2);
    EXPECT_FALSE(hero->picture);
    for (auto& event : Heard<PlayfabWebRequestEvent>()) EXPECT_TRUE(event->Success()) << event->Error;

    // Stays empty until the callback comes, so a missing answer differs from a refusal.
    std::optional<bool> deleted;
    Client().DeleteMasterAccount([&](bool succeeded) { deleted = succeeded; });
    Run(2);
    EXPECT_EQ(deleted, true);
    EXPECT_FALSE(Client().LoggedInToPlayFab());
}

TEST_F(PlayFabWrapperTest, DeletedItemsGoInBatches) {
    HostedBackend::Get().MakeFail("ExecuteCloudScript", Code::OverLimit, -1);
    SceneObject::Create()->AddComponent<PlayFabCleanup>();
    for (int i = 0; i < 27; i++) {
        auto item = std::make_shared<ItemInstance>();
        item->ItemInstanceId = ToText(i);
        PlayFabCleanup::RemoveItemModal(item);
    }
    Run(1);
    std::vector<size_t> sizes;
    for (auto& event : Heard<CloudScriptEvent>())
        sizes.push_back(event->request->FunctionParameter["itemsToRevoke"].Size());
    // The first item goes out alone, the next 25 share a request and the last one is left over: 1
    // + 25 + 1 = 27. The sizes are read from the requests, so it does not matter that the calls
    // fail.
    EXPECT_EQ(sizes, (std::vector<size_t>{1, 25, 1}));
}

TEST_F(PlayFabWrapperTest, FriendsAreAskedForAgainOnlyWhenThatCanHelp) {
    auto attempts = [&](Code code) {
        events.clear();
        HostedBackend::Get().MakeFail("GetFriends", code, 2);
        Client().GetFriends();
        Run(130);
        size_t heard = Heard<FriendEvent>().size();
        // After OverLimit only one of the two failures has been used up, so the rest is cleared
        // before the next round.
        HostedBackend::Get().MakeFail("GetFriends", Code::Success);
        return heard;
    };
    EXPECT_EQ(attempts(Code::OverLimit), 1u);
    EXPECT_EQ(attempts(Code::ConnectionError), 3u) << "two failures, and the success that ends it";
}
