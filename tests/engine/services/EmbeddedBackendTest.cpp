/*
 * Plays through the game's service calls against a service on this machine, which keeps each
 * account in files under the Service folder. Every test starts with that folder deleted and a new
 * loop. Ask makes a call, steps the loop and returns result and error together, while Fetch does
 * the same for plain HTTP requests. Restart replaces the loop, and what is found after it must
 * have come from the files. Some tests rewrite Account.json just before a restart, to put an
 * account into the state they need.
 */
#include "engine/core/Text.h"
#include "engine/data/Files.h"
#include "engine/services/HostedBackend.h"
#include "engine/services/Http.h"
#include "engine/services/SignIn.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

using Code = ServiceErrorCode;

// Players on this machine, each test with a service that nobody has used yet.
class EmbeddedBackendTest : public testing::Test {
protected:
    // The callback gets its result by reference and its error by pointer; copies are kept here, so
    // that a test can look at them after the callback has returned.
    template <class T>
    struct Outcome {
        T result;
        Code code;
        ServiceError error;
    };

    EmbeddedBackendTest() {
        // Deleted before the loop is made, so that the new service finds no players from an
        // earlier test.
        Files::Delete("Service");
        Restart();
    }

    void Restart() {
        // The old loop has to be gone before the next is built; a plain assignment would have both
        // alive for a moment.
        loop.reset();
        loop = std::make_unique<Loop>();
    }
    HostedBackend& Service() { return HostedBackend::Get(); }
    void Step() { loop->Step(0.02f); }

    // Makes a call and waits for its one answer.
    template <class T, class Call, class... Arguments>
    Outcome<T> Ask(Call call, Arguments... arguments) {
        // Counting catches three mistakes: an answer given inside the call, none within three
        // steps, and more than one.
        int answers = 0;
        Outcome<T> outcome{};
        (Service().*call)(std::move(arguments)..., [&](const T& result, const ServiceError* error) {
            answers++;
            // No error means success.
            outcome = {result, error ? error->Error : Code::Success, error ? *error : ServiceError()};
        });
        EXPECT_EQ(answers, 0) << "inside the call";
        for (int i = 0; i < 3; i++) Step();
        EXPECT_EQ(answers, 1);
        return outcome;
    }

    auto Login(LoginRequest request) { return Ask<LoginResult>(&HostedBackend::Login, request); }
    // Makes the account if the device is unknown. Tests that must find an existing account leave
    // CreateAccount out and get AccountNotFound instead.
    static LoginRequest Device(std::string id) {
        return {.Method = LoginMethod::CustomId, .Id = id, .CreateAccount = true};
    }
    std::string LoginWithDevice(std::string id) {
        auto outcome = Login(Device(id));
        EXPECT_EQ(outcome.code, Code::Success);
        return outcome.result.PlayFabId;
    }
    Code AddPassword(std::string name, std::string email, std::string password) {
        return Ask<Done>(&HostedBackend::AddUsernamePassword, name, email, password).code;
    }
    // There are two places to look for failure: the outcome's code tells whether the call went
    // through, and result.Error whether the function itself refused.
    auto Run(std::string function, Json arguments = {}) {
        return Ask<CloudScriptResult>(&HostedBackend::ExecuteCloudScript,
                                      CloudScriptRequest{function, arguments});
    }
    HttpAnswer Fetch(HttpRequest request) {
        // Steps until the answer is there, because an HTTP request has no fixed number of frames
        // as Ask has.
        std::optional<HttpAnswer> answer;
        Http::Send(std::move(request), [&](auto& arrived) { answer = arrived; });
        while (!answer) Step();
        return *answer;
    }

    std::unique_ptr<Loop> loop;
};

TEST_F(EmbeddedBackendTest, KnowsADeviceAgain) {
    EXPECT_EQ(Login({LoginMethod::CustomId, "phone"}).code, Code::AccountNotFound);
    EXPECT_EQ(Ask<UserDataRecords>(&HostedBackend::GetUserData).code, Code::NotAuthenticated);

    LoginRequest request = Device("phone");
    request.CustomData = "tag_7";
    auto first = Login(request);
    auto& result = first.result;
    EXPECT_TRUE(result.NewlyCreated);
    EXPECT_EQ(result.CustomData, "tag_7");
    // The account id consists of hexadecimal digits in capitals.
    EXPECT_EQ(result.PlayFabId.find_first_not_of("0123456789ABCDEF"), std::string::npos);
    EXPECT_EQ(result.InfoResultPayload->Account->CustomId, "phone");
    EXPECT_EQ(result.InfoResultPayload->UserVirtualCurrency["IK"], 0);
    EXPECT_TRUE(result.InfoResultPayload->UserInventory->empty());

    std::map<std::string, std::optional<std::string>> values{
        {"stage", "Level_1x2"}, {"empty", ""}, {"none", "x"}};
    EXPECT_EQ(Ask<Done>(&HostedBackend::UpdateUserData, values).code, Code::Success);
    // A key sent with nullopt is removed, which is why two of the three records are left after the
    // restart.
    EXPECT_EQ(Ask<Done>(&HostedBackend::UpdateUserData, decltype(values){{"none", std::nullopt}}).code,
              Code::Success);
    // Three keys and eleven more make 14, too many for one call. The whole call is refused: "none"
    // is in it again, yet it does not come back below.
    for (int i = 0; i < 11; i++) values["key" + std::to_string(i)] = "";
    EXPECT_EQ(Ask<Done>(&HostedBackend::UpdateUserData, values).code, Code::InvalidParams);

    Restart();
    EXPECT_FALSE(Service().IsLoggedIn());
    // Without CreateAccount this succeeds only if the account was read back from its file.
    auto second = Login({LoginMethod::CustomId, "phone"});
    EXPECT_EQ(second.result.PlayFabId, result.PlayFabId);
    EXPECT_FALSE(second.result.NewlyCreated);
    EXPECT_TRUE(second.result.LastLoginTime);
    auto data = Ask<UserDataRecords>(&HostedBackend::GetUserData).result;
    ASSERT_EQ(data.size(), 2u);
    EXPECT_EQ(data["stage"].Value, "Level_1x2");
    EXPECT_EQ(data["empty"].Value, "");
    EXPECT_NE(LoginWithDevice("another phone"), result.PlayFabId);
}

TEST_F(EmbeddedBackendTest, ACallBelongsToWhoeverMadeIt) {
    std::string anna = LoginWithDevice("anna");
    // Neither call is waited for. Anna is still logged in when the update is made, so the name is
    // hers, although Ben is the one logged in after the step. His own data stay empty.
    Service().Login(Device("ben"), {});
    Service().UpdateUserData({{"name", "Anna"}}, {});
    Step();
    EXPECT_TRUE(Ask<UserDataRecords>(&HostedBackend::GetUserData).result.empty());
    EXPECT_EQ(LoginWithDevice("anna"), anna);
    EXPECT_EQ(Ask<UserDataRecords>(&HostedBackend::GetUserData).result["name"].Value, "Anna");
}

TEST_F(EmbeddedBackendTest, APasswordOpensTheAccountOnASecondDevice) {
    std::string anna = LoginWithDevice("old phone");
    // Name, address and password are all wrong, and each gets its own entry in the details, so the
    // player can be told everything at once.
    auto refused = Ask<Done>(&HostedBackend::AddUsernamePassword, std::string("a/"), std::string("no mail"),
                             std::string("short"));
    EXPECT_EQ(refused.code, Code::InvalidParams);
    EXPECT_EQ(refused.error.ErrorDetails.size(), 3u);
    // One letter too long: 31 are refused here, and 30 are taken further down.
    EXPECT_EQ(AddPassword(std::string(31, 'a'), "anna@example.com", "correct horse"), Code::InvalidParams);
    EXPECT_EQ(AddPassword("Anna", "anna@example.com", "correct horse"), Code::Success);
    // The password must not stand in the file as it was typed.
    EXPECT_EQ(Files::Read("Service/" + anna + "/Account.json")->find("correct horse"), std::string::npos);

    std::string other = LoginWithDevice("new phone");
    EXPECT_EQ(AddPassword("anna", "b@example.com", "123456"), Code::UsernameNotAvailable);
    EXPECT_EQ(AddPassword("ben", "ANNA@example.com", "123456"), Code::EmailAddressNotAvailable);
    EXPECT_EQ(AddPassword(std::string(30, 'b'), "ben@example.com", "123456"), Code::Success);

    Restart();
    EXPECT_EQ(Login({LoginMethod::Username, "Anna", "wrong"}).code, Code::InvalidUsernameOrPassword);
    EXPECT_EQ(Login({LoginMethod::Username, "", ""}).code, Code::InvalidUsernameOrPassword);
    EXPECT_EQ(Login({LoginMethod::Email, "anna@example.com", "correct horse"}).result.PlayFabId, anna);
    // This login also decides whose account the device is linked to below, since LinkDevice works
    // on the player who is logged in.
    EXPECT_EQ(Login({LoginMethod::Username, "anna", "correct horse"}).result.PlayFabId, anna);

    // The new phone had an account of its own; it moves only by force, and the old one keeps its way in.
    auto link = [&](bool force) {
        return Ask<Done>(&HostedBackend::LinkDevice, LoginMethod::CustomId, std::string("new phone"), force)
            .code;
    };
    // The order matters. The device belongs to the other account at first, then moves by force,
    // and after that linking it again needs no force because it is already Anna's.
    EXPECT_EQ(link(false), Code::LinkedDeviceAlreadyClaimed);
    EXPECT_EQ(link(true), Code::Success);
    EXPECT_EQ(link(false), Code::Success);
    EXPECT_EQ(LoginWithDevice("new phone"), anna);
    EXPECT_EQ(LoginWithDevice("old phone"), anna);
    // Two devices now open the account, but the info still names the first.
    EXPECT_EQ(Ask<AccountInfo>(&HostedBackend::GetAccountInfo).result.CustomId, "old phone");
    EXPECT_EQ(Ask<Done>(&HostedBackend::UnlinkDevice, LoginMethod::CustomId, std::string("old phone")).code,
              Code::Success);
    // Once unlinked, the old phone is a stranger, and the login makes a new account for it.
    EXPECT_NE(LoginWithDevice("old phone"), anna);
}

TEST_F(EmbeddedBackendTest, SocialSignInIsRefusedInWords) {
    std::string refusal;
    // The refusal comes with the next step, not inside the request, like the answers of the
    // service.
    SignIn::Social().Request({"email"}, [&](auto& text) { refusal = text; });
    EXPECT_EQ(refusal, "");
    Step();
    EXPECT_FALSE(refusal.empty());
    EXPECT_FALSE(SignIn::Social().IsSignedIn());
    EXPECT_EQ(Login({LoginMethod::Facebook, "", "token"}).code, Code::FacebookApiError);
    LoginWithDevice("phone");
    EXPECT_EQ(Ask<Done>(&HostedBackend::LinkSocial, LoginMethod::Facebook, std::string("token"), true).code,
              Code::FacebookApiError);
}

TEST_F(EmbeddedBackendTest, KeepsWhatIsBoughtAndUsed) {
    // PurchaseItem hands back the item at once. Without a login the game still gets one to work
    // with, but it is not found in the inventory of the player who logs in next.
    auto offline = Service().PurchaseItem("SwordDrawing", "1.0", 0, "GM");
    EXPECT_EQ(offline->ItemClass, "Drawing");

    LoginWithDevice("phone");
    EXPECT_TRUE(Ask<InventoryResult>(&HostedBackend::GetInventory).result.Inventory.empty());
    auto sword = Service().PurchaseItem("SwordDrawing", "1.0", 5, "GM");
    // The last argument sets the instance id; where it is left out, as for the swords, each
    // purchase gets its own.
    auto quest = Service().PurchaseItem("Unknown", "1.0", 0, "GM", "given");
    EXPECT_EQ(quest->ItemInstanceId, "given");
    EXPECT_NE(sword->ItemInstanceId, offline->ItemInstanceId);
    // The item handed out must not be the stored one. If the two were shared, this change would
    // turn up in the inventory read below.
    sword->ItemId = "the game's own copy";

    Json data = Json::Object({{"name", "Excalibur"}});
    auto update = [&](std::string id) {
        // The player named in the arguments does not count: the change lands on the item of
        // whoever is logged in.
        return Run("updateUserInventoryItemAllCustomData",
                   Json::Object({{"playFabId", "somebody else"}, {"itemInstanceId", id}, {"data", data}}));
    };
    EXPECT_FALSE(update(sword->ItemInstanceId).result.Error);
    EXPECT_TRUE(update("nothing").result.Error);
    Restart();
    LoginWithDevice("phone");
    auto items = Ask<InventoryResult>(&HostedBackend::GetInventory).result.Inventory;
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0]->ItemId, "SwordDrawing");
    EXPECT_EQ((*items[0]->CustomData)["name"], "Excalibur");

    EXPECT_EQ(Ask<ConsumeResult>(&HostedBackend::ConsumeItem, sword->ItemInstanceId, 1).code,
              Code::InvalidItemProperties);
    Json revoked =
        Json::Object({{"itemsToRevoke", Json::Array({Json::Object({{"ItemInstanceId", "given"}})})}});
    EXPECT_FALSE(Run("revokeInventoryItems", revoked).result.Error);
    EXPECT_EQ(Ask<InventoryResult>(&HostedBackend::GetInventory).result.Inventory.size(), 1u);
    // Resetting the game takes the sword as well, while a function the service does not know comes
    // back with an error.
    EXPECT_FALSE(Run("resetGame").result.Error);
    EXPECT_TRUE(Ask<InventoryResult>(&HostedBackend::GetInventory).result.Inventory.empty());
    EXPECT_TRUE(Run("dropAllTables").result.Error);
}

TEST_F(EmbeddedBackendTest, ItemsRunOutOfUses) {
    std::string id = LoginWithDevice("phone");
    auto potion = Service().PurchaseItem("Potion", "1.0", 0, "GM", "potion");
    // Lets the purchase be finished before the account file is read.
    Step();
    std::string file = "Service/" + id + "/Account.json";
    auto account = *Json::Parse(*Files::Read(file));
    account["Inventory"] = Json::Array({account["Inventory"][0]});
    // The item is taken out, given three uses and put back in a new array. The restart makes the
    // service read the changed file.
    Json item = account["Inventory"][0];
    item["RemainingUses"] = 3;
    account["Inventory"] = Json::Array({item});
    EXPECT_TRUE(Files::Write(file, account.Write()));
    Restart();
    LoginWithDevice("phone");

    auto use = [&](int count) {
        return Ask<ConsumeResult>(&HostedBackend::ConsumeItem, std::string("potion"), count);
    };
    // From 3 uses, taking 2 leaves 1. Asking for 2 again is refused and takes nothing, so the last
    // one can still be used; after that the potion itself is gone, and the error is a different
    // one.
    EXPECT_EQ(use(0).code, Code::InvalidParams);
    EXPECT_EQ(use(2).result.RemainingUses, 1);
    EXPECT_EQ(use(2).code, Code::NoRemainingUses);
    EXPECT_EQ(use(1).result.RemainingUses, 0);
    EXPECT_EQ(use(1).code, Code::InvalidItemProperties);
}

TEST_F(EmbeddedBackendTest, CurrenciesFillUpWithTime) {
    std::string id = LoginWithDevice("phone");
    auto subtract = [&](int amount, std::string code) {
        return Ask<CurrencyResult>(&HostedBackend::SubtractVirtualCurrency, amount, code);
    };
    EXPECT_EQ(Ask<CurrencyResult>(&HostedBackend::AddVirtualCurrency, 7, std::string("GM")).result.Balance,
              7);
    EXPECT_EQ(subtract(3, "GM").result.Balance, 4);
    // An amount of zero is refused, and so is a currency the service does not know.
    EXPECT_EQ(subtract(0, "GM").code, Code::InvalidParams);
    EXPECT_EQ(subtract(1, "XX").code, Code::InvalidParams);

    // A new account starts with 40 of these, so 30 are left and the refill begins.
    EXPECT_EQ(subtract(10, "TO").result.Balance, 30);
    auto recharge =
        Ask<InventoryResult>(&HostedBackend::GetInventory).result.VirtualCurrencyRechargeTimes["TO"];
    EXPECT_EQ(recharge.RechargeMax, 40);
    // One comes back every 600 seconds; the margin of ten allows for the time the test itself
    // takes.
    EXPECT_GT(recharge.SecondsToRecharge, 590);
    EXPECT_LE(recharge.SecondsToRecharge, 600);

    // As if the last look at the tokens were some time ago.
    std::string file = "Service/" + id + "/Account.json";
    // Each case goes on from the balance of the one before. 1250 seconds hold two full spans of
    // 600, so 30 becomes 32; 3100 hold five, so 32 becomes 37. The third stops at the limit of 40.
    // The last puts the count into the future, as if the clock had been set back, and nothing may
    // be lost by it.
    struct {
        double seconds;
        int balance;
    } cases[] = {{1250, 32}, {3100, 37}, {1e9, 40}, {-1e6, 40}};
    for (auto& [seconds, balance] : cases) {
        auto account = *Json::Parse(*Files::Read(file));
        account["Currencies"]["TO"]["CountedAt"] =
            DateTime::Now().PlusSeconds(-seconds).Write("yyyy-MM-dd'T'HH:mm:ss.fff'Z'");
        EXPECT_TRUE(Files::Write(file, account.Write()));
        Restart();
        auto login = Login({LoginMethod::CustomId, "phone"});
        EXPECT_EQ(login.result.InfoResultPayload->UserVirtualCurrency["TO"], balance) << seconds;
    }
}

TEST_F(EmbeddedBackendTest, FriendsFindEachOther) {
    std::string anna = LoginWithDevice("anna");
    AddPassword("Anna", "anna@example.com", "123456");
    std::string ben = LoginWithDevice("ben");
    using Key = HostedBackend::FriendKey;
    auto add = [&](Key key, std::string value) {
        return Ask<Done>(&HostedBackend::AddFriend, key, value).code;
    };
    EXPECT_EQ(add(Key::Username, ""), Code::AccountNotFound);
    // Nobody can be their own friend.
    EXPECT_EQ(add(Key::AccountId, ben), Code::InvalidParams);
    // Four ways to name the same player. Adding her again counts as success but makes no second
    // entry, so the list below has a single friend. The display name finds her although the test
    // gave her just a user name.
    for (auto& [key, value] : std::map<Key, std::string>{{Key::Email, "Anna@example.com"},
                                                         {Key::Username, "anna"},
                                                         {Key::DisplayName, "Anna"},
                                                         {Key::AccountId, anna}})
        EXPECT_EQ(add(key, value), Code::Success) << value;
    auto friends = Ask<FriendInfos>(&HostedBackend::GetFriends).result;
    ASSERT_EQ(friends.size(), 1u);
    EXPECT_EQ(friends[0]->FriendPlayFabId, anna);
    EXPECT_EQ(Ask<Done>(&HostedBackend::RemoveFriend, anna).code, Code::Success);
    EXPECT_TRUE(Ask<FriendInfos>(&HostedBackend::GetFriends).result.empty());
}

TEST_F(EmbeddedBackendTest, GivesWhatShipsWithTheGame) {
    std::string id = LoginWithDevice("phone");
    auto title = Ask<TextMap>(&HostedBackend::GetTitleData).result;
    EXPECT_TRUE(title.contains("GameConfig"));
    // Title data are texts, and this one holds JSON that has to be parsed by itself.
    EXPECT_TRUE(Json::Parse(title["DropData"]));
    EXPECT_EQ(title.size(), 12u);
    // The version is a text: read as a number, 2.10 would become 2.1.
    auto catalog = Ask<CatalogItems>(&HostedBackend::GetCatalogItems, std::string("2.10")).result;
    ASSERT_FALSE(catalog.empty());
    EXPECT_EQ(catalog[0]->CatalogVersion, "2.10");
    auto news = Ask<std::vector<NewsItem>>(&HostedBackend::GetTitleNews).result;
    ASSERT_FALSE(news.empty());
    EXPECT_TRUE(Json::Parse(news[0].Body)->IsObject());

    EXPECT_EQ(Ask<Done>(&HostedBackend::WritePlayerEvent, std::string("rescued_npc"),
                        Json::Object({{"npc", "Owl"}}))
                  .code,
              Code::Success);
    // Events are written to a log in the player's own folder.
    EXPECT_NE(Files::Read("Service/" + id + "/Events.log")->find("rescued_npc"), std::string::npos);
}

TEST_F(EmbeddedBackendTest, StoresThePlayersPictures) {
    std::string id = LoginWithDevice("phone");
    // The length is given because the text has a zero in the middle, where a plain literal would
    // end. The space in the key checks that it survives being put into an address.
    std::string key = "user_data/abc/1/My hero.png",
                bytes = std::string("\x89PNG\0\xFF", 6) + std::string(400'000, 'p');
    // Asks for leave to change one picture. The answer holds the address to post to and the secret
    // that goes with it.
    auto permission = [&](std::string key) {
        return Run("requestCdnOp", Json::Object({{"contentKey", key}})).result;
    };
    // Action, key and player are given apart from the permission, so that a test can send
    // something other than what was allowed.
    auto send = [&](const Json& permission, std::string action, std::string key, std::string player) {
        Json body = Json::Object({{"playerId", player}, {"action", action}, {"env", "live"}});
        body["payload"] = Json::Object({{"contentKey", key}, {"contentBytes", EncodeBase64(bytes)}});
        return Fetch({"POST",
                      permission["url"].AsText(),
                      {{"x-api-key", permission["secret"].AsText()}},
                      body.Write()})
            .code;
    };
    auto download = [&](std::string key) {
        // An address is given out even for a picture that does not exist; the 404 comes when it is
        // fetched.
        auto address = Ask<std::string>(&HostedBackend::GetContentDownloadUrl, key);
        EXPECT_EQ(address.code, Code::Success);
        return Fetch({"GET", address.result});
    };

    EXPECT_EQ(download(key).code, 404);
    Json good = permission(key).FunctionResult;
    EXPECT_EQ(send(good, "save", key, id), 200);
    EXPECT_EQ(download(key).body, bytes);
    EXPECT_EQ(send(good, "delete", key, id), 403) << "a key opens once";
    // Each try takes a fresh permission, since a used one would be refused for that reason alone.
    // A picture or player other than the one it was made for gives 403.
    EXPECT_EQ(send(permission(key).FunctionResult, "save", "other.png", id), 403);
    EXPECT_EQ(send(permission(key).FunctionResult, "delete", key, "somebody else"), 403);
    // Deleting the account needs the player's own id as the key, as in the last request of this
    // test; with a picture's key it is a bad request.
    EXPECT_EQ(send(permission(key).FunctionResult, "delete_account", key, id), 400);
    EXPECT_EQ(Fetch({"POST", good["url"].AsText(), {}, "{}"}).code, 403);
    EXPECT_EQ(Fetch({"GET", good["url"].AsText() + "/guessed"}).code, 403);

    // Keys that climb out of the folder, start at the root or hold an empty part or a backslash
    // are turned down before an address is made, for writing and for reading.
    for (std::string bad : {"", "../Account.json", "a/../../Account.json", "/etc/passwd", "a//b", "a\\b"}) {
        EXPECT_TRUE(permission(bad).Error) << bad;
        EXPECT_EQ(Ask<std::string>(&HostedBackend::GetContentDownloadUrl, bad).code, Code::InvalidParams)
            << bad;
    }
    EXPECT_EQ(download("Json/GameConfig.json").code, 200) << "ships with the game";

    // Nobody else sees it, and it goes with the account.
    EXPECT_EQ(send(permission(key).FunctionResult, "delete", key, id), 200);
    EXPECT_EQ(download(key).code, 404);
    EXPECT_EQ(send(permission(key).FunctionResult, "save", key, id), 200);
    // The same key leads another player to a folder of their own, where there is no such picture.
    LoginWithDevice("another");
    EXPECT_EQ(download(key).code, 404);
    LoginWithDevice("phone");
    // Deleting the account logs the player out, removes the folder and forgets the device, so the
    // next login gets a new id.
    EXPECT_EQ(send(permission(id).FunctionResult, "delete_account", id, id), 200);
    EXPECT_FALSE(Service().IsLoggedIn());
    EXPECT_FALSE(Files::Exists("Service/" + id));
    EXPECT_NE(LoginWithDevice("phone"), id);
}

TEST_F(EmbeddedBackendTest, FailsWhenItIsToldTo) {
    LoginWithDevice("phone");
    auto read = [&] { return Ask<UserDataRecords>(&HostedBackend::GetUserData); };
    // Fails twice and then lets the third call through.
    Service().MakeFail("GetUserData", Code::OverLimit, 2);
    EXPECT_EQ(read().code, Code::OverLimit);
    auto second = read();
    EXPECT_EQ(second.error.ApiEndpoint, "GetUserData");
    EXPECT_FALSE(second.error.ErrorMessage.empty());
    EXPECT_EQ(read().code, Code::Success);

    // A single cloud function can be made to fail by its name, while the others go on working.
    Service().MakeFail("ExecuteCloudScript/resetGame", Code::InvalidApiEndpoint);
    EXPECT_EQ(Run("resetGame").code, Code::InvalidApiEndpoint);
    EXPECT_EQ(Run("enterDungeon").code, Code::Success);

    // This failure meets two different calls and stays until it is replaced by Success. Its
    // HttpCode is 0, because no server has answered.
    Service().MakeFail("", Code::ConnectionError);
    EXPECT_EQ(read().error.HttpCode, 0);
    EXPECT_EQ(Login({LoginMethod::CustomId, "phone"}).code, Code::ConnectionError);
    Service().MakeFail("", Code::Success);
    EXPECT_EQ(read().code, Code::Success);
}

TEST_F(EmbeddedBackendTest, SetsAsideAnAccountOfNoise) {
    ExpectedErrors expected{"A record cannot be read"};
    std::string anna = LoginWithDevice("anna"), ben = LoginWithDevice("ben");
    std::string file = "Service/" + anna + "/Account.json", cut = Files::Read(file)->substr(0, 100);
    // The spare copy has to be finished before the file is spoilt, or there would be nothing to
    // restore from.
    Files::WaitForSpares();
    EXPECT_TRUE(Files::Write(file, cut));
    Restart();
    EXPECT_EQ(LoginWithDevice("anna"), anna) << "from its spare copy";
    // The unreadable file is kept beside the restored one under another name.
    EXPECT_EQ(Files::Read(file + ".broken-1"), cut);

    Files::WaitForSpares();
    // With the spare spoilt too, Anna's account is lost and her device gets a new one. Ben's must
    // not suffer from it.
    for (auto name : {file, file + ".spare"}) EXPECT_TRUE(Files::Write(name, cut));
    Restart();
    EXPECT_EQ(LoginWithDevice("ben"), ben);
    EXPECT_NE(LoginWithDevice("anna"), anna);
}
