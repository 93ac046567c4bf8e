/*
 * Checks how the game's records are written as JSON and read back, from inventories, balances and
 * friends to quests, drops and catalog items. Lists of records are often stored as objects whose
 * keys are the positions. Most tests mix sound values with broken ones, because the readers differ
 * in how they answer: some skip the entry, some put a default in its place, and some throw. Those
 * differences are what a change to the parsing can easily break.
 */
#include "game/foundation/GameJson.h"

#include <gmock/gmock.h>

#include "engine/core/Error.h"
#include "game/backend/TitleDataRecords.h"
#include "game/progress/QuestData.h"

using testing::ElementsAre;
using testing::Pair;

// Missing dates read as some very early moment. This bound lies above both the year 1 and the
// start of 1970, so either passes.
static const DateTime FEBRUARY_1970({1970, 2, 1});

TEST(GameJsonTest, AnInventoryComesBackFromItsText) {
    auto sword = std::make_shared<ItemInstance>();
    sword->ItemId = "SwordDrawing";
    sword->ItemInstanceId = "A1";
    sword->ItemClass = "PremiumDrawing";
    // The accent, the quotes and the line break each need an escape, and the empty value must not
    // turn into null.
    sword->CustomData = {{"name", "Élan \"1\"\n"}, {"empty", ""}};
    sword->PurchaseDate = DateTime({2024, 3, 1, 10, 20, 30, 123});
    sword->RemainingUses = 3;
    // More than a signed 32-bit number can hold.
    sword->UnitPrice = 4000000000u;
    auto key = std::make_shared<ItemInstance>();
    key->ItemId = "Key";

    // The null in the middle is left out, but the key after it still gets its own position, 2. On
    // reading, the gap closes and two items remain.
    std::string text = GameJson::SerializeObject(ItemInstances{sword, nullptr, key});
    EXPECT_EQ(
        text,
        R"({"0":{"Annotation":null,"CatalogVersion":null,"CustomData":{"empty":"","name":"\u00c9lan \"1\"\n"},)"
        R"("DisplayName":null,"Expiration":null,"ItemId":"SwordDrawing","ItemClass":"PremiumDrawing",)"
        R"("ItemInstanceId":"A1","PurchaseDate":"2024-03-01T10:20:30.123Z","RemainingUses":3,)"
        R"("UnitCurrency":null,"UnitPrice":4000000000},)"
        R"("2":{"Annotation":null,"CatalogVersion":null,"CustomData":null,"DisplayName":null,)"
        R"("Expiration":null,"ItemId":"Key","ItemClass":null,"ItemInstanceId":null,"PurchaseDate":null,)"
        R"("RemainingUses":null,"UnitCurrency":null,"UnitPrice":0}})");

    auto back = GameJson::DeserializeInventory(text);
    ASSERT_EQ(back.size(), 2u);
    // The class was written as PremiumDrawing; reading turns it into the plain Drawing.
    EXPECT_EQ(back[0]->ItemClass, "Drawing");
    EXPECT_EQ(back[0]->CustomData, sword->CustomData);
    EXPECT_EQ(back[0]->PurchaseDate, sword->PurchaseDate);
    EXPECT_EQ(back[0]->RemainingUses, 3);
    EXPECT_EQ(back[0]->UnitPrice, 4000000000u);
    EXPECT_EQ(back[1]->ItemId, "Key");
    EXPECT_EQ(back[1]->CustomData, std::nullopt);
    EXPECT_EQ(back[1]->RemainingUses, std::nullopt);
    EXPECT_LT(back[1]->Expiration, FEBRUARY_1970);
}

TEST(GameJsonTest, TextsThatAreNoObjectsReadAsEmpty) {
    // Broken JSON and sound JSON of another kind are treated alike: an empty result and no
    // exception.
    for (const char* text : {"", "{", "[1]", "null", "\"{}\""}) {
        EXPECT_TRUE(GameJson::DeserializeInventory(text).empty()) << text;
        EXPECT_TRUE(GameJson::DeserializeCurrency(text).empty()) << text;
        EXPECT_TRUE(GameJson::DeserializeFriends(text).empty()) << text;
        EXPECT_TRUE(GameJson::DeserializeTitleData(text).empty()) << text;
        EXPECT_TRUE(GameJson::DeserializeNPCQuest(text).empty()) << text;
        EXPECT_TRUE(GameJson::DeserializeCatalogItems(text).empty()) << text;
    }
}

TEST(GameJsonTest, OneUnreadableBalanceDoesNotCostTheOthers) {
    EXPECT_EQ(GameJson::SerializeObject(CurrencyBalances{{CurrencyType::IK, 120}, {CurrencyType::GM, 0}}),
              R"({"IK":120,"GM":0})");
    EXPECT_THAT(
        GameJson::DeserializeCurrency(R"({"IK":120,"GM":1.5,"PG":"x","TO":" -7 ","RM":5000000000,"X":null})"),
        ElementsAre(Pair("IK", 120), Pair("TO", -7)));
}

TEST(GameJsonTest, DatesAreReadInEveryFormThatFilesHold) {
    auto read = [](const std::string& date) {
        // The date is put in with its own quotes, so null and a bare number can be tried too. The
        // value is dereferenced, so even an unreadable date has to yield one.
        return *GameJson::DeserializeInventory(R"({"0":{"Expiration":)" + date + "}}")[0]->Expiration;
    };
    DateTime moment({2023, 11, 14, 22, 13, 20});
    // All of these are one moment. 23:13:20 at +01:00 goes back an hour and 20:43:20 at -0130
    // forward by an hour and a half, whereas the +0100 inside Date( ) changes nothing, since its
    // milliseconds already count from UTC.
    for (const char* date :
         {R"("2023-11-14T22:13:20.000Z")", R"("/Date(1700000000000)/")", R"("\/Date(1700000000000+0100)\/")",
          R"("11/14/2023 22:13:20")", R"("2023-11-14T23:13:20+01:00")", R"("2023-11-14 20:43:20.0 -0130")"})
        EXPECT_EQ(read(date), moment) << date;
    EXPECT_EQ(read(R"("2023-11-14T22:13:20.5Z")"), moment.PlusSeconds(0.5));
    // The fraction may have one digit or seven; .2500000 is a quarter of a second.
    EXPECT_EQ(read(R"("2023-11-14T22:13:20.2500000")"), moment.PlusSeconds(0.25));
    // Without a time the day begins at midnight.
    EXPECT_EQ(read(R"("2023-11-14")"), DateTime({2023, 11, 14}));
    for (const char* date :
         {"null", R"("")", R"("soon")", "7", R"("/Date(0)/")", R"("0001-01-01T00:00:00.000Z")"})
        EXPECT_LT(read(date), FEBRUARY_1970) << date;
}

TEST(GameJsonTest, ThePlayersValuesAreTextsOrNothing) {
    auto records =
        GameJson::DeserializePlayerTitleInternalData(R"({"currentStage":"Level_1x3","n":5,"gone":null})");
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records["currentStage"].Value, "Level_1x3");
    // A number keeps its entry but has no value, whereas null removes the entry altogether.
    EXPECT_EQ(records["n"].Value, std::nullopt);
    // Here numbers and booleans do become text, true with a capital letter, and only null is
    // dropped.
    EXPECT_THAT(GameJson::DeserializeCustomData(R"({"a":"x","b":12,"c":true,"d":null,"e":0.5})"),
                ElementsAre(Pair("a", "x"), Pair("b", "12"), Pair("c", "True"), Pair("e", "0.5")));
}

TEST(GameJsonTest, AFriendKeepsNamesAndTagsButNoAccounts) {
    auto person = std::make_shared<FriendInfo>();
    person->Username = "Zarp";
    person->Tags = {"Confirmed", "Ink"};
    person->Profile = PlayerProfile();
    person->Profile->ContactEmailAddresses = {{"home", "zarp@example.org"}};
    std::string text = GameJson::SerializeObject(FriendInfos{person});
    // Addresses are left out when a friend is written, so they do not end up in the stored text.
    // Reading still accepts them, as the end of this test shows.
    EXPECT_EQ(text.find("example.org"), text.npos);
    auto back = GameJson::DeserializeFriends(text);
    ASSERT_EQ(back.size(), 1u);
    EXPECT_EQ(back[0]->Username, "Zarp");
    EXPECT_EQ(back[0]->Tags, person->Tags);
    EXPECT_TRUE(back[0]->Profile->ContactEmailAddresses.empty());

    back = GameJson::DeserializeFriends(
        R"({"0":{"Profile":{"ContactEmailAddresses":{"0":{"Name":"home","EmailAddress":"a@b.cd"}}}}})");
    EXPECT_EQ(back[0]->Profile->ContactEmailAddresses.at(0).EmailAddress, "a@b.cd");
}

TEST(GameJsonTest, AFriendsProfileIsReadToItsDepths) {
    auto friends = GameJson::DeserializeFriends(R"({"0":{"Profile":{"Origination":4,
        "Locations":{"0":{"City":"Inkwell","Latitude":1.5,"Longitude":2},"1":7},
        "Memberships":{"0":{"IsActive":true,"Subscriptions":{"0":{"SubscriptionId":"s"}}}},
        "Statistics":{"0":{"Name":"Trolls","Value":3}}, "Tags":{"0":{"TagValue":"early"}}}}})");
    const PlayerProfile& profile = *friends.at(0)->Profile;
    // The 7 is no location but still takes a place in the list, filled with defaults.
    ASSERT_EQ(profile.Locations.size(), 2u);
    EXPECT_EQ(profile.Locations[0].Latitude, 1.5);
    EXPECT_EQ(profile.Locations[0].Longitude, 0);  // a whole number is no decimal
    EXPECT_EQ(profile.Locations[0].ContinentCode, Continent::AF);
    // Origination is given as a number here and stays empty.
    EXPECT_EQ(profile.Origination, std::nullopt);
    EXPECT_EQ(profile.Memberships.at(0).Subscriptions.at(0).SubscriptionId, "s");
    EXPECT_EQ(profile.Statistics.at(0).Value, 3);
    EXPECT_THAT(profile.Tags, ElementsAre("early"));
}

TEST(GameJsonTest, SettingsKeepTheirOwnJson) {
    // Each value stays JSON text for a later reader: a string keeps its quotes and escapes, 3.0
    // does not become 3, and only the spaces between the parts go. A null entry is dropped.
    EXPECT_THAT(GameJson::DeserializeTitleData(
                    R"({"AdConfig":"a \"b\"","GameConfig":{"x": [1, 2.5, 3.0]},"none":null})"),
                ElementsAre(Pair("AdConfig", R"("a \"b\"")"), Pair("GameConfig", R"({"x":[1,2.5,3.0]})")));
}

TEST(GameJsonTest, OneNameOfAQuestSpeaksOfDrawingToolAndTarget) {
    auto quests = GameJson::DeserializeNPCQuest(R"({"Old":[{},{}],"Quest":[
        {"QuestID":"q1","NPC":"Farmer","QuestType":"Kill","QuestAttribute":"Pickaxe","QuestName":{"en":"Troll!"},
         "QuestDetails":[{"Target":"Troll","Quantity":3}], "Reward":[{"ItemID":"InkPot","Quantity":2}]},
        {"NPC":"3","QuestType":" Kill"}, 7]})");
    // The two entries under Old do not count, and the 7 in the Quest list does: it becomes a quest
    // that was not set up.
    ASSERT_EQ(quests.size(), 3u);
    const NPCQuestData& first = quests[0];
    EXPECT_EQ(first.ID, "q1");
    EXPECT_EQ(first.npcType, NPCType::Farmer);
    EXPECT_EQ(first.ActionType, PlayerActionType::Kill);
    // The single QuestAttribute is looked up in three enumerations, and each finds its own
    // Pickaxe.
    EXPECT_EQ(first.interaction_DrawingType, DrawingType::Pickaxe);
    EXPECT_EQ(first.interaction_ToolType, ToolType::Pickaxe);
    EXPECT_EQ(first.ActionAttribute, PlayerActionAttribute::Pickaxe);
    EXPECT_EQ(first.Name.at("en"), "Troll!");
    EXPECT_EQ(first.Condition.at(0).Quantity, 3);
    EXPECT_EQ(first.Reward.at(0).ItemID, "InkPot");
    // A number or a leading space is enough to miss, unlike with the colours, where both are
    // accepted.
    EXPECT_EQ(quests[1].npcType, NPCType::None);  // only exact names count
    EXPECT_EQ(quests[1].ActionType, PlayerActionType::None);
    EXPECT_EQ(quests[1].interaction_DrawingType, DrawingType::None);
    EXPECT_FALSE(quests[2].setup);

    auto achievements = GameJson::DeserializeAchievements(
        R"({"Achievements":[{"ID":"a1","ActionType":"Drawing","ConditionDetails":[{"Target":"Leaf"}],"ICON":"i"}]})");
    ASSERT_EQ(achievements.size(), 1u);
    EXPECT_EQ(achievements[0].ID, "a1");
    EXPECT_EQ(achievements[0].ActionType, PlayerActionType::Drawing);
    EXPECT_EQ(achievements[0].Condition.at(0).Target, "Leaf");
    EXPECT_EQ(achievements[0].icon, "i");
}

TEST(GameJsonTest, DropsTreesAndDialogs) {
    auto drops = GameJson::DeserializeDropsData(
        R"({"DropData":[{"ObjectId":"Bucket","Drops":[{"ItemId":"InkPot","Amount":2,"AmountRange":3,"DropRate":"0,5"}]}]})");
    ASSERT_EQ(drops.size(), 1u);
    EXPECT_EQ(drops[0].Drops.at(0).AmountRange, 3);
    // The rate arrives as text with a decimal comma.
    EXPECT_EQ(drops[0].Drops.at(0).DropRate, 0.5f);
    // Drops without their list are an error, not an empty list.
    EXPECT_THROW(GameJson::DeserializeDropsData(R"({"DropData":[{"ObjectId":"Bucket"}]})"), Error);

    auto rewards = GameJson::DeserializeRewardDropsData(
        R"({"a":[{"RewardId":"AdPages","DropRates":[{"Rate":1,"Items":[{"ItemId":"PG","Amount":5}]}]}]})");
    EXPECT_EQ(rewards.at(0).DropRates.at(0).Items.at(0).Amount, 5);

    auto trees =
        GameJson::DeserializeTreeData(R"({"HeartTree":[{"level":1,"cooldown":60,"production":2}],"2":[{}]})");
    EXPECT_EQ(trees["HeartTree"].at(0).cooldown, 60);
    // The type comes from the key and not from the entry. A number works as well as a name, and 2
    // leads to InkTree.
    EXPECT_EQ(trees["HeartTree"].at(0).type, TreeType::HeartTree);
    EXPECT_EQ(trees["2"].at(0).type, TreeType::InkTree);
    // An unknown tree throws even though its list is empty, because the key is read first.
    EXPECT_THROW(GameJson::DeserializeTreeData(R"({"Oak":[]})"), Error);

    auto dialogs = GameJson::DeserializeNPCDialog(R"({"Farmer":{"hello":"Hi","n":3},"Mayor":"?"})");
    EXPECT_THAT(dialogs,
                ElementsAre(Pair(NPCType::Farmer, ElementsAre(Pair("hello", "Hi"), Pair("n", "3")))));
    // The character's name must match exactly; a small first letter throws.
    EXPECT_THROW(GameJson::DeserializeNPCDialog(R"({"farmer":{}})"), Error);
}

TEST(GameJsonTest, CatalogItemsHavePricesThatFit) {
    auto items = GameJson::DeserializeCatalogItems(
        R"({"x":{"ItemId":"Axe","Tags":["Tool",5],"CustomData":"{\"a\":[\"b\",\"c\"]}",
        "VirtualCurrencyPrices":{"GM":4000000000,"IK":-1,"PG":1.5},"Bundle":{"BundledVirtualCurrencies":{"IK":7}}}})");
    ASSERT_EQ(items.size(), 1u);
    // Prices are unsigned 32-bit numbers: 4000000000 fits below 4294967295, while -1 and 1.5 are
    // left out rather than bent into shape.
    EXPECT_THAT(items[0]->VirtualCurrencyPrices, ElementsAre(Pair("GM", 4000000000u)));
    EXPECT_THAT(items[0]->Bundle.BundledVirtualCurrencies, ElementsAre(Pair("IK", 7u)));
    // A tag that is no text leaves an empty one in its place, so the list keeps its length.
    EXPECT_THAT(items[0]->Tags, ElementsAre("Tool", ""));
    // The custom data is JSON inside a text, and the type asked for decides what fits: the list
    // can be read as a vector, but as a string it gives an empty one.
    EXPECT_THAT(GameJson::DeserializeCatalogCustomData<std::vector<std::string>>("a", items[0]->CustomData),
                ElementsAre("b", "c"));
    EXPECT_EQ(GameJson::DeserializeCatalogCustomData<std::string>("a", items[0]->CustomData), "");
}
