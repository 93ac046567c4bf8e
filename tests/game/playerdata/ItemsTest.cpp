/*
 * Checks what becomes of a player's items, currencies, progress and settings when they are
 * granted, saved, damaged on disk or refused by it. The Items fixture starts the game, and its
 * tests change PlayerData, start again or rebuild the loop, and compare what comes back. Found
 * plays a reward and forwards to a real InventoryItem, so grants take the game's own path. Several
 * tests narrow the disk inside a block of their own; what follows the block has room again, and
 * that order decides what each of them proves.
 */
#include "engine/data/Disk.h"
#include "engine/data/Files.h"
#include "engine/data/Localization.h"
#include "engine/render/Texture.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Message.h"
#include "game/playerdata/BlueprintItemInstance.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/GuideItemInstance.h"
#include "game/playerdata/IPlayerDataLoader.h"
#include "game/playerdata/InventoryItem.h"
#include "game/playerdata/NotSavedYet.h"
#include "game/playerdata/PersistentData.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/playerdata/SeenTutorialData.h"
#include "game/progress/QuestProgress.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/FailingDisk.h"
#include "tests/support/FullDisk.h"
#include "tests/support/PlayersDevice.h"

// A reward that was found in a certain stage.
struct Found : IInventoryItem {
    InventoryItem item;
    TextMap found = {{"LevelFound", "1x2"}};
    // Lets a test forbid the grant: it is what CanPlayerPurchase answers.
    bool allowed = true;

    std::string GetItemId() const override { return item.GetItemId(); }
    // Passes itself along, so that the inner item can put its questions to this object, such as
    // whether the purchase is allowed, and not just to its own data.
    void GiveItemToPlayer(CurrencyType currency) override { item.GiveItemToPlayer(*this, currency); }
    bool CanPlayerPurchase() const override { return allowed; }
    bool DoesPlayerHave() const override { return item.HasItemInstance(); }
    TextMap GetLevelFoundCustomData() const override { return found; }
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }
};

struct Items : PlayersDevice {
    // The setting has to be on disk before the start reads it. One test below counts on an
    // inventory that holds nothing but the single pencil it grants.
    Items() {
        Settings::SetInteger("HasProDraws", 1);
        Settings::Save();
        Start();
    }
    // Asks for the instance on each call and keeps no reference, because many tests restart the
    // game or replace the loop halfway.
    static PlayerData& Player() { return PlayerData::Instance(); }
    // Sets no more than id and class; custom data, annotation or currency are added by the tests
    // that need them.
    static std::shared_ptr<ItemInstance> Item(const std::string& id, const std::string& itemClass) {
        auto item = std::make_shared<ItemInstance>();
        item->ItemId = id;
        item->ItemClass = itemClass;
        return item;
    }
};

TEST_F(Items, AGrantLeavesOneItemAndWhatComesWithIt) {
    Found gems;
    gems.item.SetItemByItemId("GemPile", "GemPile");
    int told = 0;
    // Adds up the items of each callback. Two grants of one item each make 2; a callback that came
    // twice for one grant would make more.
    gems.item.onPurchaseFinished.push_back([&](auto& items) { told += int(items.size()); });
    gems.GiveItemToPlayer(CurrencyType::None);
    gems.GiveItemToPlayer(CurrencyType::None);
    auto owned = Player().GetInventoryItems("GemPile");
    ASSERT_EQ(owned.size(), 2u);
    for (auto& item : owned)
        EXPECT_NE(item->Annotation, "LocalPurchase") << "was only there until the answer came";
    EXPECT_EQ(told, 2);
    // Two piles bring 10 gems together, and the restart must not hand them out a second time.
    EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::GM), 10);
    EXPECT_EQ((Start(), Player().currencyManager->Balance(CurrencyType::GM)), 10) << "after the next start";
}

TEST_F(Items, WhatIsUniqueUnknownOrForbiddenIsNotGranted) {
    Found pencil;
    pencil.item.SetItemFromPencil(PencilType::Ice);
    // The same reward is tried while it is forbidden, then allowed, then once more when it is
    // already owned. Just the middle try may leave a pencil.
    pencil.allowed = false;
    pencil.GiveItemToPlayer(CurrencyType::None);
    EXPECT_EQ(Player().HasPencil(PencilType::Ice), LoadoutState::None);
    pencil.allowed = true;
    pencil.GiveItemToPlayer(CurrencyType::None);
    pencil.GiveItemToPlayer(CurrencyType::None);
    EXPECT_EQ(Player().GetInventoryCount("IcePencil"), 1);
    EXPECT_EQ(Player().HasPencil(PencilType::Ice), LoadoutState::InLoadout);

    Found nothing;
    nothing.item.SetItemByItemId("Pencil", "NoSuchPencil");
    nothing.GiveItemToPlayer(CurrencyType::None);
    // The one item is the ice pencil from above: an id that the catalog does not know adds
    // nothing.
    EXPECT_EQ(Player().GetInventoryItems("").size(), 1u);
}

TEST_F(Items, AreFoundByWhatTheySayOfThemselves) {
    auto one = Item("Chest", "Treasure"), two = Item("Chest", "Treasure"), bare = Item("Chest", "Treasure");
    one->CustomData = TextMap{{"LevelFound", "1x2"}};
    two->CustomData = TextMap{{"LevelFound", "1x2"}, {"Treasure", "behind the tree"}};
    ItemInstances all = {bare, one, two};
    using namespace InventoryUtils;
    // The first item says nothing about a treasure and is still found, because its level fits. The
    // bare one fits nowhere and is left out, and the order of the list is kept.
    EXPECT_EQ(GetItemsWithCustomData(all, {{"LevelFound", "1x2"}, {"Treasure", "behind the tree"}}),
              (ItemInstances{one, two}));
    EXPECT_TRUE(GetItemsWithCustomData(all, {{"Treasure", "elsewhere"}}).empty());
    // Filled beforehand to show that a failed search empties the text and does not leave the old
    // value standing.
    std::string value = "before";
    EXPECT_FALSE(TryGetCustomData(bare.get(), "LevelFound", value));
    EXPECT_EQ(value, "");
}

TEST_F(Items, IdsTellWhatTheyAre) {
    // The type is checked for failures too, where it must be the value 0. One failing id ends in
    // another word than "Drawing", and the other has nothing in front of it.
    struct Case {
        const char* id;
        DrawingType type;
        bool found;
    } cases[] = {{"PickaxeDrawing", DrawingType::Pickaxe, true},
                 {"SkyObjectDrawing", DrawingType::Object, true},  // the first by value
                 {"Portal_KeyDrawing", DrawingType::Key, true},
                 {"IceSpikesDrawing", DrawingType::IceSpikes, true},
                 {"PickaxeBlueprint", DrawingType(0), false},
                 {"Drawing", DrawingType(0), false}};
    for (auto& [id, expected, found] : cases) {
        DrawingType type{};
        EXPECT_EQ(ItemInstanceWrapper(Item(id, "Drawing")).ParseItemId(type, "Drawing"), found) << id;
        EXPECT_EQ(type, expected) << id;
    }
    BlueprintItemInstance blueprint(Item("PickaxeToolBlueprint", "Blueprint"));
    EXPECT_EQ(blueprint.blueprintType, BlueprintType::Tool);
    EXPECT_EQ(blueprint.sketchbookDrawingType, SketchbookDrawingType::Pickaxe);
    // The id is that of a blueprint, but the class says Guide. The class decides, so there is no
    // item.
    EXPECT_FALSE(BlueprintItemInstance(Item("PickaxeToolBlueprint", "Guide")).GetItem());
    GuideItemInstance guide(Item("CatGuide", "Guide"));
    EXPECT_EQ(guide.sketchbookDrawingType, SketchbookDrawingType::Rararadi);
    EXPECT_TRUE(guide.sprite);
}

TEST_F(Items, TheCatalogKnowsToolsPencilsAndTheirGuides) {
    auto& catalog = CatalogData::Instance();
    auto expectOne = [](const CatalogItems& items, const std::string& id) {
        // Counts and does not just search, so an entry that stands twice in the catalog fails as
        // well as a missing one.
        EXPECT_EQ(std::ranges::count(items, id, [](auto& item) { return item->ItemId; }), 1) << id;
    };
    for (auto pencil : EnumValues<PencilType>())
        if (pencil != PencilType::None) expectOne(catalog.GetPencils(), ToText(pencil) + "Pencil");
    for (auto tool : Constants::GetSketchbookDrawingTypes(BlueprintType::Tool))
        expectOne(catalog.GetToolBlueprints(), ToText(tool) + "ToolBlueprint");
    EXPECT_TRUE(catalog.GetEnhancements(BlueprintType::None).empty());
    auto drawn = Constants::GetSketchbookDrawingTypes(BlueprintType::Decoration);
    // Guides are needed for more than decorations, so three further types join the list before
    // each one's picture is looked for.
    drawn.insert(drawn.end(), {SketchbookDrawingType::Rararadi, SketchbookDrawingType::Pickaxe,
                               SketchbookDrawingType::Sword});
    for (auto type : drawn) {
        auto data = catalog.GetBlueprintCustomData(type);
        ASSERT_TRUE(data) << ToText(type);
        EXPECT_TRUE(Resources::Load<Sprite>("GuideImage/" + data->GuideImage)) << data->GuideImage;
    }
    for (auto type : EnumValues<SketchbookDrawingType>())
        if (type != SketchbookDrawingType::None) EXPECT_TRUE(catalog.GetCatalogDrawing(type)) << ToText(type);
    for (auto& item : catalog.catalog) {
        auto data = CatalogData::GetDrawingCustomData(item.get());
        // Entries without drawing data or without a file of their own have no picture to check.
        if (!data || data->CDNFile.empty()) continue;
        EXPECT_TRUE(Resources::Exists(data->CDNFile)) << item->ItemId << " has no picture";
    }
}

TEST_F(Items, BalancesAreNotWrittenBeforeTheyWereRead) {
    Player().currencyManager->PurchaseCurrency(50, CurrencyType::IK);
    // The old loop is destroyed before the new one is built. A single assignment would build the
    // new one first, and both would live for a moment.
    loop = nullptr;
    loop = std::make_unique<Loop>();
    Player().currencyManager->PurchaseCurrency(5, CurrencyType::IK);  // earned while the game starts
    // The 50 are not loaded yet, so memory knows of 5 alone, and writing that would lose them. The
    // comma in the searched text matters: without it, the 50 in the file would match too. After
    // the login the two add up to 55.
    EXPECT_EQ(Files::Read("VirtualCurrencies.json")->find("\"IK\":5,"), std::string::npos);
    PlayerTitleData::Instance().OfflineLogin();
    EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::IK), 55);
    EXPECT_EQ((Start(), Player().currencyManager->Balance(CurrencyType::IK)), 55);
}

// A scene that is opened directly may hand out things before anything was loaded.
TEST_F(Items, WhatIsFoundBeforeTheLoadComesToTheRest) {
    Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil")});
    Player().SavePlayerData();
    loop = nullptr;
    loop = std::make_unique<Loop>();
    // Saves before anything was loaded. The inventory in memory is still empty and must not
    // replace the file with the fire pencil.
    Player().SavePlayerData();
    auto tree = std::make_shared<DrawingData>();
    tree->type = DrawingType::Tree;
    tree->name = "Ash";
    Player().SaveNewDrawing(tree);
    Player().AddPurchasedItemsToInventory({Item("IcePencil", "Pencil")});
    Player().SavePlayerData();
    Start();
    // The fire pencil from the first run, and the drawing and the ice pencil from before the load.
    // Either side overwriting the other would leave fewer than three.
    EXPECT_EQ(Player().GetInventoryItems("").size(), 3u);
    EXPECT_EQ(Player().HasPencil(PencilType::Fire), LoadoutState::Has);
    EXPECT_EQ(Player().HasPencil(PencilType::Ice), LoadoutState::Has);
    EXPECT_EQ(Player().HowManySketchbookDrawings(SketchbookDrawingType::Tree), 1);
}

TEST_F(Items, ARecordThatCannotBeReadIsSetAside) {
    ExpectedErrors expected{"A record cannot be read"};
    // The blanks around the path are meant: the record is read back without them, so they must not
    // become part of the file's name.
    PersistentDataUtilities::WriteJsonData(" Levels/Seen.json ", SeenTutorialData{{"rain"}});
    auto read = [] { return PersistentDataUtilities::ReadJsonData<SeenTutorialData>("Levels/Seen.json"); };
    EXPECT_EQ(read().OnceTutorials, std::vector<std::string>{"rain"});
    EXPECT_TRUE(Files::Write("Levels/Seen.json", "{noise"));
    EXPECT_TRUE(read().OnceTutorials.empty());
    // The reader gets an empty record, but the unreadable text is kept under a new name and not
    // thrown away.
    EXPECT_EQ(Files::Read("Levels/Seen.json.broken-1"), "{noise");
}

TEST_F(Items, ARecordWithAWrongValueComplainsOnce) {
    PersistentDataUtilities::WriteTextData("Seen.json", R"({"OnceTutorials":["rain"],"Later":1})");
    auto read = [] {
        return PersistentDataUtilities::ReadJsonData<SeenTutorialData>("Seen.json").OnceTutorials;
    };
    EXPECT_EQ(read(), std::vector<std::string>{"rain"}) << "another version may know more";
    // A text where a list belongs is valid JSON with a wrong value, unlike the unknown field
    // above, which is passed over.
    PersistentDataUtilities::WriteTextData("Seen.json", R"({"OnceTutorials":"rain"})");
    {
        ExpectedErrors expected{"expected"};
        EXPECT_TRUE(read().empty());
    }
    // Outside the block that expects the error: the same record is read again, and this time there
    // must be no complaint.
    EXPECT_TRUE(read().empty());
}

TEST_F(Items, OldSavesGetInkForTheirPencils) {
    ItemInstances pencils = {Item("FirePencil", "Pencil"), Item("IcePencil", "Pencil")};
    Player().AddPurchasedItemsToInventory(pencils);
    Player().SavePlayerData();
    // Two pencils and no ink yet bring 100. The second start must find that balance and not pay
    // again.
    EXPECT_EQ((Start(), Player().currencyManager->Balance(CurrencyType::IK)), 100);
    EXPECT_EQ((Start(), Player().currencyManager->Balance(CurrencyType::IK)), 100);
}

TEST_F(Items, ABrokenBalanceIsNoOldSave) {
    Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil"), Item("IcePencil", "Pencil")});
    Player().SavePlayerData();
    // The file is there but cannot be read, which is not the same as having none. Taken for an old
    // save, it would bring the 100 ink of the test above.
    ASSERT_TRUE(Files::Write("VirtualCurrencies.json", "{noise"));
    for (int start = 0; start < 2; start++) EXPECT_EQ(Start().currencyManager->Balance(CurrencyType::IK), 0);
}

// Its spare copy is whole.
TEST_F(Items, OneWrongValueInAFileCostsNothing) {
    struct Case {
        // The text to look for and what replaces it. Three rows change the kind of a value: number
        // to text, text to list, text to true. The last one drops the colon inside a record that
        // is itself stored as text, so the outer file can still be read and the inner one cannot.
        const char *file, *good, *wrong;
    } cases[] = {{"VirtualCurrencies.json", "\"IK\":7", "\"IK\":\"x\""},
                 {"Inventory.json", "\"ItemClass\":\"Pencil\"", "\"ItemClass\":[3]"},
                 {"PlayerTitleData.json", "\"FurthestStage\":\"Level_1x3\"", "\"FurthestStage\":true"},
                 {"PlayerTitleData.json", R"({\"achList\":)", R"({\"achList\")"}};
    Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil")});
    Player().currencyManager->PurchaseCurrency(7, CurrencyType::IK);
    Player().SaveCurrentStage("Level_1x3");
    Player().UpdateAchProgress(AchProgress{{"Achievement_1", {}}, AchievementStatus::RewardCollected}, true);
    Player().SavePlayerData();
    for (auto& [file, good, wrong] : cases) {
        SCOPED_TRACE(file);
        // The spare must be complete before its file is damaged, since it is what the next start
        // falls back on.
        Files::WaitForSpares();
        std::string text = Files::Read(file).value();
        // If the text were not there, the replacement would change nothing and the round would
        // prove nothing. It also shows that the round before left a whole file behind.
        ASSERT_NE(text.find(good), text.npos) << text;
        ASSERT_TRUE(Files::Write(file, Replace(text, good, wrong)));
        Start();
        EXPECT_EQ(Player().GetCurrentAchievements().achList.at(0)->status,
                  AchievementStatus::RewardCollected);
        EXPECT_EQ(Player().GetInventoryCount("FirePencil"), 1);
        EXPECT_EQ(Player().HasPencil(PencilType::Fire), LoadoutState::Has);
        EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::IK), 7);
        EXPECT_TRUE(Player().IsPlayerPassedLevel("Level_1x2"));
    }
}

TEST_F(Items, WhatAFullDiskRefusedIsSavedLater) {
    ExpectedErrors expected{"cannot be written"};
    {
        FullDisk full;
        Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil")});
        Player().currencyManager->PurchaseCurrency(7, CurrencyType::IK);
        Player().SaveCurrentStage("Level_1x3");
        Player().SavePlayerData();
        // The game runs on while the disk still refuses. The login that follows must not load the
        // older files over what is waiting in memory.
        Run(15);
        PlayerTitleData::Instance().OfflineLogin();  // by way of the title screen
    }
    // Now there is room, and this run gives the game time to try again. No new change is made that
    // could cause the save by itself.
    Run(11);
    EXPECT_EQ(Start().GetInventoryCount("FirePencil"), 1);
    EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::IK), 7);
    EXPECT_EQ(Player().CurrentStage(), "Level_1x3");
}

// There is room for the small file with the balances, but not for the one with the items.
TEST_F(Items, NobodyPaysForWhatTheDiskRefuses) {
    Player().currencyManager->PurchaseCurrency(7, CurrencyType::IK);
    {
        FullDisk full(100);
        // The item and its price belong together. The small balance would fit on the disk, but
        // written alone it would take the 7 ink for a pencil that is lost.
        Player().SaveTogether([] {
            Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil")});
            Player().SavePlayerData();
            Player().currencyManager->SubstractVirtualCurrency(7, CurrencyType::IK);
        });
        // Ends the game while the disk is still full, so that no later try can put things right.
        End();
    }
    EXPECT_EQ((Start(), Player().currencyManager->Balance(CurrencyType::IK)), 7);
}

// There is room for the story's progress, but not for the items.
TEST_F(Items, NoStageIsPassedWithoutItsPencil) {
    ExpectedErrors expected{"cannot be written"};
    Run(5);
    {
        FullDisk full(20000);
        auto pencil = Item("FirePencil", "Pencil");
        // This text alone is as long as the room, so the inventory with it cannot fit, while the
        // progress can.
        pencil->Annotation = std::string(20000, '.');
        Player().AddPurchasedItemsToInventory({pencil});
        Player().SavePlayerData();
        Files::WaitForSaves();  // the disk has answered before the stage ends
        Run(1);
        Player().SaveFurthestStageReached("Level_2x1");
        Run(5);
        End();
    }
    Start();
    EXPECT_EQ(Player().HasPencil(PencilType::Fire), LoadoutState::None);
    // Reaching 2x1 would count 1x3 as passed. That must not be kept when the pencil found on the
    // way was not.
    EXPECT_FALSE(Player().IsPlayerPassedLevel("Level_1x3"));
}

TEST_F(Items, ThePlayerIsToldOnceWhileTheDiskRefusesAndItIsTriedAgain) {
    ExpectedErrors expected{"cannot be written"};
    // The plus sign below turns the lambda into a plain function pointer, which works only without
    // captures, so the counter is static. It keeps its value between runs and is therefore set to
    // 0 first.
    static int told;
    told = 0;
    auto shownInABox = ShowMessage;
    AnswerTo counting(
        ShowMessage, +[](const Message&) { return ++told > 0; });
    auto isSaved = [&] {
        // Asks the disk itself by the full path. A file that does not exist counts as not saved.
        return Disk::Read(folder + "/Inventory.json").value_or("").find("FirePencil") != std::string::npos;
    };
    {
        FullDisk full;
        Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil")});
        Player().SavePlayerData();
        Files::WaitForSaves();
        // Long enough for more than one try, yet the message may come just once.
        Run(25);
        EXPECT_EQ(told, 1);
    }
    ShowMessage = shownInABox;
    EXPECT_FALSE(isSaved());
    // Steps on until a later try has worked. The limit of 1000 lets the test fail instead of
    // running for ever.
    for (int tries = 0; tries < 1000 && !isSaved(); tries++) Run(1);
    EXPECT_TRUE(isSaved());
}

TEST_F(Items, OnlyAFullDiskIsCalledFull) {
    ExpectedErrors expected{"cannot be written"};
    const std::string TERM = "Drawing/NotKept_Message";
    std::string full = Localization::Get(TERM), locked = Localization::Get(TERM + "_Locked");
    // If both texts were the same, the comparisons below could not tell the reasons apart.
    EXPECT_NE(full, locked);
    // Two rounds, so that each reason also follows the other one: the explanation must belong to
    // the latest refusal and not to the first.
    for (int time = 0; time < 2; time++) {
        // A name of 300 letters is longer than usual file systems allow, so the write fails
        // although there is room.
        EXPECT_FALSE(Files::Write(std::string(300, 'a'), "a name that no disk takes"));
        EXPECT_EQ(ExplainRefusal(TERM), locked);
        FailingDisk disk(1, FailingDisk::Refuses::AllFromThere);
        EXPECT_FALSE(Files::Write("drawing", "no room"));
        EXPECT_EQ(ExplainRefusal(TERM), full);
    }
}

TEST_F(Items, InkThatTheDiskRefusedIsSavedBeforeAnotherPlayerComes) {
    {
        FullDisk full;
        Files::Together([] { Player().currencyManager->PurchaseCurrency(7, CurrencyType::IK); });
    }
    // By now the disk has room, but the ink is still waiting in memory. It has to be written for
    // anna before ben's data takes its place.
    ASSERT_TRUE(ChangePlayer("anna", "ben"));
    Start();
    ASSERT_TRUE(ChangePlayer("ben", "anna"));
    EXPECT_EQ(Start().currencyManager->Balance(CurrencyType::IK), 7);
}

TEST_F(Items, ASettingThatTheDiskRefusedIsSavedLater) {
    ExpectedErrors expected{"cannot be written"};
    Run(5);
    {
        FullDisk full;
        Settings::SetText("Choice", "new");
        Settings::SaveInBackground();
    }
    Run(11);
    // Drops what memory holds and reads the file, so the new choice can only come from the disk.
    Settings::Reload();
    EXPECT_EQ(Settings::GetText("Choice"), "new");
}

TEST_F(Items, WithoutAServiceEverythingIsKeptHereButNoPassword) {
    auto& loader = *PlayerData::Loader();
    loader.AddUsernamePassword("anna", "open sesame", "anna@example.com");
    for (auto& name : Files::List(""))
        if (!name.ends_with('/')) EXPECT_EQ(Files::Read(name)->find("sesame"), std::string::npos) << name;
    EXPECT_EQ(Player().playerProfileInfo.Get()->at("username"), "anna");

    loader.AddFriend(InputFieldType::PlayFabId, "F1");
    loader.AddFriend(InputFieldType::PlayFabId, "F2");
    loader.RemoveFriend("F1");
    Start();
    // Added right after a restart, before this run asked for the list. F3 has to join the stored
    // F2 and not replace it; F1 must stay removed.
    PlayerData::Loader()->AddFriend(InputFieldType::PlayFabId, "F3");
    Start();
    PlayerData::Loader()->GetFriends();
    ASSERT_EQ(Player().playerFriends.Get()->size(), 2u);
    EXPECT_EQ(Player().playerFriends.Get()->front()->FriendPlayFabId, "F2");
}

// Start is pressed again after a restart of the game's first scene.
TEST_F(Items, ASecondStartInOneRunSavesFirst) {
    Player().AddPurchasedItemsToInventory({Item("FirePencil", "Pencil")});
    Player().SaveCurrentStage("Level_1x3");
    // Puts the flag back as if nothing had been loaded, while the pencil and the stage were not
    // explicitly saved. Loading again must not bring back the state from before them.
    Player().playerDataLoaded = false;
    int announced = 0;
    // Adds the flag itself, so a false counts 0 and only a finished load counts 1.
    Player().playerDataLoaded.AsStream().Subscribe([&](bool loaded) { announced += loaded; });
    PlayerTitleData::Instance().OfflineLogin();
    EXPECT_EQ(announced, 1);
    EXPECT_EQ(Player().GetInventoryCount("FirePencil"), 1);
    EXPECT_EQ(PlayerTitleData::Instance().TryGetPlayerTitleData("FurthestStage"), "Level_1x3");
}

TEST_F(Items, PlayersOfOneDeviceKeepTheirDrawingsApart) {
    auto draw = [&](const std::string& name) {
        auto drawing = std::make_shared<DrawingData>();
        drawing->type = DrawingType::Tree;
        drawing->name = name;
        // Any bytes will do as a picture here, because they are compared and not shown. The text
        // names its drawing, so a mix-up can be read off the result.
        EXPECT_TRUE(drawing->SavePNGFile("picture of " + name));
        Player().SaveNewDrawing(drawing);
    };
    auto trees = [&] {
        std::string all;
        // Joins each name with its picture, such as "Ash:picture of Ash;". A lost file would read
        // "nothing", and a drawing of the other player would make the text longer.
        for (auto& tree : Player().GetSketchbookDrawings(SketchbookDrawingType::Tree))
            all += tree->name + ":" + tree->GetPNGByte().value_or("nothing") + ";";
        return all;
    };
    draw("Ash");
    Player().currencyManager->PurchaseCurrency(9, CurrencyType::IK);
    EXPECT_TRUE(ChangePlayer("anna", "ben"));
    // Loads within the same run and without a restart, so whatever anna left in memory has to be
    // cleared for ben.
    Player().LoadPlayerData();
    EXPECT_EQ(trees(), "");
    EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::IK), 0);
    draw("Beech");
    EXPECT_TRUE(ChangePlayer("ben", "anna"));
    Player().LoadPlayerData();
    EXPECT_EQ(trees(), "Ash:picture of Ash;");
    EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::IK), 9);
    EXPECT_TRUE(ChangePlayer("anna", "ben"));
    Player().LoadPlayerData();
    EXPECT_EQ(trees(), "Beech:picture of Beech;");
}

TEST_F(Items, ACurrencyMayBeNamedByItsNumber) {
    int pages = Player().currencyManager->Balance(CurrencyType::PG);
    // "3" and "PG" mean the same currency, so 2 + 1 = 3 are added. The number 77 belongs to none
    // and must not disturb the others.
    InventoryItem().SyncPurchasedItemCurrenciesLocal({{"3", 2}, {"PG", 1}, {"77", 5}});
    EXPECT_EQ(Player().currencyManager->Balance(CurrencyType::PG), pages + 3);
    auto item = Item("Key", "Treasure");
    item->UnitCurrency = "0";
    EXPECT_EQ(ItemInstanceWrapper(item).GetItemPriceType(), CurrencyType::IK);
}

TEST_F(Items, ATextOfTheContentIsReadWithoutItsByteOrderMark) {
    ContentFolder content;
    // The three bytes in front are the UTF-8 byte order mark. The escape ends before the H because
    // that is no hex digit; a text beginning with A to F would be drawn into it.
    content.Write("Note.txt", "\xEF\xBB\xBFHello");
    EXPECT_EQ(StreamingDataUtilities::ReadTextDataSync("Note.txt"), "Hello");
    // The second argument is the answer for a file that is not there.
    EXPECT_EQ(StreamingDataUtilities::ReadTextDataSync("Lost.txt", "None"), "None");
}
