/*
 * Plays stories of accounts on several devices against one service and compares the games that
 * come out. Do() turns a deed such as "earn 7 IK" into calls on the player's classes, the table of
 * stories strings deeds together, and the tests at the end use the same deeds to prepare a state
 * before they cut the work off at one disk change after another. A device is a folder: one is in
 * hand, the others lie in the drawer, and the Service folder moves along with the one in hand, so
 * that the devices share their accounts. Game() puts the outcome into one line for comparison.
 * Files are moved or copied only while the game is stopped, and it has to be started again before
 * the next deed that plays.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <functional>
#include <map>

#include "engine/core/Log.h"
#include "engine/render/Texture.h"
#include "engine/services/HostedBackend.h"
#include "game/backend/LastExchange.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/level/NPC.h"
#include "game/menus/missions/NPCRebuildDialog.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/PurchaseManager.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/Finds.h"
#include "game/progress/NPCQuestController.h"
#include "game/progress/StatManager.h"
#include "tests/game/backend/AccountDevice.h"
#include "tests/support/FailingDisk.h"

// Two devices and one service, and what Anna does with them, a deed a line.
struct TwoDevices : AccountDevice {
    using Type = SketchbookDrawingType;

    // The drawer lies beside the device's folder and holds the other devices and the backup. If it
    // stayed, a later test with the same folder would find devices that have already played.
    ~TwoDevices() override { std::filesystem::remove_all(drawer); }

    // The files of the other device lie in a drawer meanwhile.
    void PickUp(const std::string& device) {
        namespace fs = std::filesystem;
        // The game goes first and then the file work that is still under way, because anything
        // written after the renames would land in the folder of the other device.
        loop.reset();
        Files::WaitForSpares();
        fs::create_directories(drawer);
        // With A in hand, "on B" moves the folder to drawer/A, hands Service from there to
        // drawer/B and makes drawer/B the folder. The device in hand has no folder in the drawer,
        // so the first rename finds its place free. "on A" with A in hand goes there and back and
        // amounts to a restart.
        fs::rename(Files::Folder(), drawer / inHand);
        // Does nothing for a device that has been used before; a new one gets an empty folder and
        // so begins a new game. The name "backup" is taken by the deed of that name and cannot be
        // a device.
        fs::create_directories(drawer / device);
        if (fs::exists(drawer / inHand / "Service") && device != inHand)
            fs::rename(drawer / inHand / "Service", drawer / device / "Service");
        fs::rename(drawer / device, Files::Folder());
        inHand = device;
        Start();
    }

    // All but the service, over what lies there.
    void CopyFiles(const std::filesystem::path& from, const std::filesystem::path& to) {
        namespace fs = std::filesystem;
        // Leaves the game stopped. The deed after a backup or restore has to be one that starts
        // it, such as gate or restart.
        loop.reset();
        Files::WaitForSpares();
        fs::create_directories(to);
        // Service stays out so that a restored game meets its account as it is by now, not as it
        // was at the time of the backup. Files that exist only at the target are kept.
        for (auto& file : fs::directory_iterator(from))
            if (file.path().filename() != "Service")
                fs::copy(file, to / file.path().filename(),
                         fs::copy_options::recursive | fs::copy_options::overwrite_existing);
    }

    // Does the work again and again from the same files. Each time the disk refuses one change, or the game
    // is killed there, and what is left is looked at after the next start.
    void CutOffAnywhere(const std::function<void()>& work, int step, const std::function<void()>& look) {
        // Ends the game first, so that the copy holds its last saves. Unlike CopyFiles this copy
        // includes Service, and so an attempt begins with the same account as well as the same
        // device.
        End();
        const std::string before = folder + "-before";
        constexpr auto ALL = std::filesystem::copy_options::recursive;
        std::filesystem::copy(folder, before, ALL);
        // Returns how many changes the work made to the disk. The number in "at" says which change
        // is refused: with Refuses::One the game lives on after it, with AllFromThere nothing gets
        // written from that change on, as if the game had been killed.
        auto attempt = [&](int at, FailingDisk::Refuses refuses) {
            bool killed = refuses != FailingDisk::Refuses::One;
            SCOPED_TRACE(Format("change {0}, killed {1}", at, killed));
            // An empty listener for the log of this attempt, in which a refusing disk gives plenty
            // of reason to complain.
            Log::Listening deaf([](LogLevel, std::string_view) {});
            End();
            std::filesystem::remove_all(folder);
            std::filesystem::copy(before, folder, ALL);
            Start();
            int changes = 0;
            {
                // The block limits how long the disk refuses. A killed game has to end inside it,
                // or its shutdown would save what a kill would have lost. The changes are read
                // before that End(), so they count the work alone.
                FailingDisk disk(at, refuses);
                work();
                changes = disk.Changes();
                if (killed) End();
            }
            // The disk works again from here on. The folder is set and claimed anew before look()
            // starts the game from it.
            Files::SetFolder(folder);
            Files::Claim();
            look();
            return changes;
        };
        // No work gets as far as change 1,000,000, so this attempt is refused nothing. It counts
        // the changes and shows that look() is content with an undisturbed run. Without changes
        // the loop below would try nothing, which the next check rules out.
        int changes = attempt(1'000'000, FailingDisk::Refuses::One);
        EXPECT_GT(changes, 4);  // a busy machine saves several of them together
        // With 12 changes and a step of 5, for example, the changes 1, 6 and 11 are refused, first
        // singly and then with all that follow: six attempts.
        for (auto refuses : {FailingDisk::Refuses::One, FailingDisk::Refuses::AllFromThere})
            for (int at = 1; at <= changes; at += step) attempt(at, refuses);
        std::filesystem::remove_all(before);
    }

    // Null if nobody has the name. Draw and delete look out for that; rename and decorate need a
    // hero who is there.
    static std::shared_ptr<DrawingData> Hero(const std::string& name) {
        for (auto& hero : PlayerData::Instance().GetSketchbookDrawings(BlueprintType::Rararadi))
            if (hero->name == name) return hero;
        return nullptr;
    }

    // Draws over the hero of that name, who stays the same object, or makes a new one. The shade
    // is the red of the whole picture, from 0 to 255, and lets Game() and SetAside() tell from one
    // pixel which version they have.
    static void Draw(const std::string& name, int shade) {
        auto hero = Hero(name) ? Hero(name) : std::make_shared<DrawingData>();
        hero->type = DrawingType::Rararadi;
        hero->name = name;
        hero->lastModified = DateTime::Now();
        EXPECT_TRUE(hero->SavePNGFile(Texture(4, 4, Color32(uint8_t(shade), 0, 0)).EncodePng()));
        EXPECT_TRUE(PlayerData::Instance().SaveDrawing(hero));
    }

    // What lies in the folder Replaced: a picture as its shade, such as "shade10", and other
    // files, or a picture that cannot be decoded, as their plain content. The deed "aside"
    // searches the joined text, so "shade1" would be found in "shade10" too.
    static std::vector<std::string> SetAside() {
        std::vector<std::string> contents;
        for (auto& file : Files::List("Replaced")) {
            std::string content = *Files::Read("Replaced/" + file);
            auto picture = file.ends_with(".png") ? Texture::DecodePng(content) : nullptr;
            contents.push_back(picture ? Format("shade{0}", int(picture->GetPixel(0, 0).r)) : content);
        }
        return contents;
    }

    // Notes the quest as begun at this moment, in local time and in the pattern of
    // NPCQuestController. The deed "midnight" later moves that date a day back.
    static void NoteQuest(const std::string& quest, NPCQuestStatus status) {
        std::string now = DateTime::LocalNow().Write(NPCQuestController::startDatePattern);
        PlayerData::Instance().UpdateNPCQuestProgress({{quest}, now, status}, true);
        PlayerData::Instance().SavePlayerData();
    }

    // "Level_1x2 7IK 0GM Pip Zoe:10 FirePencil"
    static std::string Game() {
        auto& player = PlayerData::Instance();
        std::vector<std::string> things;
        // Drawn heroes are listed with their shade, such as "Zoe:10", so that an old picture under
        // the right name is noticed. Other drawings appear by name alone, and one whose picture
        // does not load is marked as blank.
        for (auto& hero : player.GetSketchbookDrawings(BlueprintType::Rararadi)) {
            auto picture = hero->LoadTexture();
            if (!picture)
                things.push_back(hero->name + ":blank");
            else if (hero->type == DrawingType::Rararadi)
                things.push_back(Format("{0}:{1}", hero->name, int(picture->GetPixel(0, 0).r)));
            else
                things.push_back(hero->name);
        }
        // Has to stand before the other items are added, while the list holds nothing but
        // drawings. In this way each "has" also checks that drawings and inventory agree in
        // number.
        EXPECT_EQ(things.size(), player.GetInventoryByItemClass("Drawing").size())
            << "an item for each drawing";
        // Drawings are in the list by name already, so their items are passed over.
        for (auto& item : player.GetInventoryItems(""))
            if (item->ItemClass != "Drawing") things.push_back(item->ItemId);
        // Makes the line independent of the order in the files. A story has to name things in the
        // same plain order of characters: "Bolt FireEnhancement HeartCrystal Mimi Pip".
        std::ranges::sort(things);
        return Format("{0} {1}IK {2}GM {3}",
                      PlayerTitleData::Instance().TryGetPlayerTitleData("FurthestStage").value_or("none"),
                      player.currencyManager->Balance(CurrencyType::IK),
                      player.currencyManager->Balance(CurrencyType::GM), Join(things, " "));
    }

    // The service reads it with the next start.
    std::string AccountFile() {
        // The id comes from the running game, which must have logged in, so it is read before the
        // loop goes. The game then stays stopped, and the caller can change the file without being
        // overwritten.
        std::string id = PlayerData::Instance().LastLoginResult()->PlayFabId;
        loop.reset();
        Files::WaitForSpares();
        return Format("Service/{0}/Account.json", id);
    }

    // Carries out one deed. For "earn 7 IK" the first word picks the entry, rest is "7 IK",
    // words[1] is "7" and words[2] is "IK".
    void Do(const std::string& deed) {
        auto words = Split(deed, ' ');
        // The min is for deeds of one word: "login" has 5 characters, and substr(6) would throw,
        // while substr(5) gives an empty rest.
        std::string rest = deed.substr(std::min(words[0].size() + 1, deed.size()));
        // Asks for the player anew at each use, since a deed may start the game over between two
        // of them.
        auto player = []() -> PlayerData& { return PlayerData::Instance(); };
        auto number = [&](size_t word) { return int(*ParseInteger(words.at(word))); };
        const std::map<std::string, std::function<void()>> deeds = {
            {"on", [&] { PickUp(rest); }},
            {"restart",
             [&] {
                 Start();
                 Run(3);
             }},
            {"title", [&] { ShowTitleScreen(); }},
            {"login", [&] { StartAfterReconnecting(); }},
            {"register",
             [&] {
                 // Goes online first, because the name is added to the account that the device is
                 // logged in to.
                 StartAfterReconnecting();
                 EXPECT_EQ(AddPassword(rest), ConnectResultCode::SUCCESS);
             }},
            {"unregister",
             [&] {
                 StartAfterReconnecting();
                 PlayFabWrapper::Instance().DeleteMasterAccount();
                 Run(1);
                 EXPECT_FALSE(player().playerLogin->accountChange.HasAccount());
             }},
            {"link", [&] { EXPECT_EQ(LinkTo(rest, "open " + rest), ConnectResultCode::SUCCESS); }},
            {"halflinked",  // by the service, but the connection breaks before it says so
             [&] {
                 // The game is told that the link has failed. A login made directly at the service
                 // and a second TryLinkDeviceToAccount then make the link after all, since the
                 // failure was ordered for one call. The short runs let the login be answered
                 // before the link is asked for.
                 HostedBackend::Get().MakeFail("LinkDevice", ServiceErrorCode::ConnectionError, 1);
                 EXPECT_EQ(LinkTo(rest, "open " + rest), ConnectResultCode::COMMON_FAILED);
                 HostedBackend::Get().Login({LoginMethod::Username, rest, "open " + rest},
                                            [](auto&, auto*) {});
                 Run(0.1f);
                 PlayFabWrapper::Instance().TryLinkDeviceToAccount(true);
                 Run(0.1f);
             }},
            {"switch", [&] { EXPECT_EQ(ChangeTo(rest, "open " + rest), ConnectResultCode::SUCCESS); }},
            {"gate",  // the castle's, which asks for a login in the middle of play; the farmer looks on
             [&] {
                 // Starts the game itself, and can therefore follow a backup or restore. The
                 // farmer must be in the scene before the login, and the three seconds afterwards
                 // leave time for the exchange.
                 Start();
                 SceneObject::Create("Farmer")->AddComponent<NPC>()->type = NPCType::Farmer;
                 Run(1);
                 player().playerLogin->WhenLoggedInToService([] {}, [] {});
                 Run(3);
             }},
            {"backup", [&] { CopyFiles(folder, drawer / "backup"); }},
            {"restore", [&] { CopyFiles(drawer / "backup", folder); }},
            {"wait", [&] { Run(float(number(1))); }},
            {"fail", [&] { HostedBackend::Get().MakeFail(rest, ServiceErrorCode::ConnectionError, 1); }},
            {"unanswered",  // the service gets what has changed, but the game is killed before it hears so
             [&] {
                 // Keeps the record as it is when Exchange calls back, lets the exchange finish
                 // within a second and then puts the old record back. The next start finds an
                 // exchange that seems unanswered. In the story 20 IK and 5 more must still make
                 // 25, not 30.
                 std::string record;
                 player().playerLogin->possessions.Exchange(
                     [&] { record = Files::Read(LastExchange::POSSESSIONS_FILE).value(); });
                 Run(1);
                 EXPECT_TRUE(Files::Write(LastExchange::POSSESSIONS_FILE, record));
             }},
            {"halfstart",  // killed when the new account has logged in, before its game has come
             [&] {
                 ShowTitleScreen();
                 PlayerTitleData::Instance().OfflineLogin();
                 // Goes frame by frame and stops at the first one with a login result, because a
                 // longer run would let the account's game arrive too. It gives up after 100
                 // frames, two seconds.
                 for (int frame = 0; frame < 100 && !player().LastLoginResult(); frame++) loop->Step(0.02f);
             }},
            {"halfmoved",  // killed while the present player's files went away, or came back
             [&] {
                 ShowTitleScreen();
                 // Moves two of the player's files and leaves the rest, with the mark of a change
                 // set and saved: a state between two moves. Its story uses this after "link
                 // anna", when ben's game is leaving, and again with no link pending, when anna's
                 // game has to come back whole.
                 std::string away = Format("Players/{0}/", Settings::GetText("playfab_files_of"));
                 for (const char* file : {"SketchbookDrawings", "Inventory.json"})
                     EXPECT_TRUE(Files::Move(file, away + file));
                 Settings::SetInteger("playfab_changing_account", 1);
                 Settings::Save();
             }},
            {"playon",  // the service fails at the start, and the player does not wait for it
             [&] {
                 ShowTitleScreen();
                 // The failing call is the rest of the deed: Login, GetInventory or GetUserData,
                 // so the start breaks off at different points. Without a count the failure lasts,
                 // and the data count as loaded only once the player chooses to play on.
                 HostedBackend::Get().MakeFail(rest, ServiceErrorCode::ConnectionError);
                 PlayerTitleData::Instance().OfflineLogin();
                 Run(3);
                 EXPECT_FALSE(PlayerTitleData::Instance().dataLoaded.Get());
                 player().playerLogin->accountChange.PlayOnHere();
                 Run(1);
                 EXPECT_TRUE(PlayerTitleData::Instance().dataLoaded.Get());
             }},
            {"agree", [&] { player().playerLogin->accountChange.Agree(); }},
            {"named", [&] { EXPECT_TRUE(player().playerLogin->accountChange.HasName()); }},
            {"nameless", [&] { EXPECT_FALSE(player().playerLogin->accountChange.HasName()); }},
            {"damage",  // the account's inventory becomes this
             [&] {
                 std::string file = AccountFile();
                 const Json account = *Json::Parse(*Files::Read(file));
                 // Builds the account anew member by member and swaps the inventory alone. The
                 // rest must be valid JSON, even if of the wrong kind: the story uses the string
                 // "x" and an empty list.
                 Json damaged = Json::Object();
                 for (auto& [key, value] : account.AsMembers())
                     damaged.Append(key, key == "Inventory" ? *Json::Parse(rest) : value);
                 EXPECT_TRUE(Files::Write(file, damaged.Write()));
             }},
            {"build",
             [&] {
                 auto house = *ParseEnum<NPCType>(words[1]);
                 // Pays the game's own price and then notes the house. In TheFirstHouseIsNoGift
                 // 900 IK become 800, so Farmer costs 100. In AHouseIsPaidOnce both devices pay
                 // for it, yet 450 are left; paid twice, it would be 350.
                 player().currencyManager->SubstractVirtualCurrency(NPCRebuildDialog::CostOf(house),
                                                                    CurrencyType::IK);
                 player().UpdateNPCBuildingRebuildStatus(house, false, true);
             }},
            {"houses",
             [&] {
                 std::vector<std::string> houses;
                 for (auto house : player().GetRebuiltBuildings()) houses.push_back(ToText(house));
                 // Sorted, so the deed has to name the houses in alphabetical order.
                 std::ranges::sort(houses);
                 EXPECT_EQ(Join(houses, " "), rest);
             }},
            {"lose", [&] { Files::Delete(rest); }},
            {"eggs",
             [&] {
                 // Reports the eggs one by one, as play would. In WhatBothDevicesAchieveAddsUp 11
                 // come from B and 3 from A, 14 together, which neither device has alone.
                 for (int egg = 0; egg < number(1); egg++)
                     StatManager::Instance().OnItemInteracts({}, DrawingType::Egg, ToolType::None);
                 player().SavePlayerData();
             }},
            {"offer", [&] { NoteQuest(rest, NPCQuestStatus::Open); }},
            {"accept", [&] { NoteQuest(rest, NPCQuestStatus::InProgress); }},
            {"finish",  // quests, without taking their rewards
             [&] {
                 for (auto& quest : Split(rest, ' ')) {
                     // A finished quest is noted twice, in the progress of the day and in the list
                     // of completed quests. NoteQuest saves before the second note is made, hence
                     // the save after the loop.
                     NoteQuest(quest, NPCQuestStatus::Completed);
                     player().UpdateCompletedNPCQuests(quest);
                 }
                 player().SavePlayerData();
             }},
            {"quests",  // of the day
             [&] {
                 // Keeps the order of the quest list, unlike "rewards", which sorts.
                 std::vector<std::string> quests;
                 for (auto& quest : player().GetCurrentNPCQuest().questList) quests.push_back(quest->questID);
                 EXPECT_EQ(Join(quests, " "), rest);
             }},
            {"rewards",  // that wait
             [&] {
                 // Completed means earned but not yet collected. Badges and quests are sorted
                 // together, which puts "Achievement_10" with its capital before "a" or
                 // "farmer_rain".
                 std::vector<std::string> earned;
                 for (auto& badge : player().GetCurrentAchievements().achList)
                     if (badge->status == AchievementStatus::Completed) earned.push_back(badge->questID);
                 for (auto& quest : player().GetCurrentNPCQuest().questList)
                     if (quest->status == NPCQuestStatus::Completed) earned.push_back(quest->questID);
                 std::ranges::sort(earned);
                 EXPECT_EQ(Join(earned, " "), rest);
             }},
            {"midnight",  // strikes
             [&] {
                 // Instead of moving the clock, moves the start of the current quests back by 24
                 // hours, so that they count as yesterday's. In AQuestIsPaidOnce the finished
                 // farmer_rain must then have brought 30 IK once, even after another gate.
                 auto quests = player().GetCurrentNPCQuest();
                 for (auto& quest : quests.questList)
                     quest->startDate = DateTime::LocalNow()
                                            .PlusSeconds(-24 * 3600)
                                            .Write(NPCQuestController::startDatePattern);
                 player().UpdateNPCQuestProgress(quests, true);
                 player().SavePlayerData();
             }},
            {"collect", [&] { AchievementManager::Instance().OnRewardCollection(rest); }},
            {"reach",
             [&] {
                 player().SaveCurrentStage(rest);
                 player().SavePlayerData();
             }},
            {"earn",
             [&] {
                 player().currencyManager->PurchaseCurrency(number(1), *ParseEnum<CurrencyType>(words[2]));
             }},
            {"spend",
             [&] { player().currencyManager->SubstractVirtualCurrency(number(1), CurrencyType::IK); }},
            {"sell",
             [&] { player().currencyManager->SellCurrencyForDefaultCurrency(number(1), CurrencyType::GM); }},
            {"find",
             [&] {
                 // Gives the item the way a reward does, while "pick" adds a find as a stage does.
                 NPCRewardItem reward;
                 reward.item.SetItemByItemId(rest, rest);
                 reward.GiveItemToPlayer(CurrencyType::None);
             }},
            {"pick",  // up, in a stage: it has no id before the first exchange
             [&] {
                 auto find = Finds::NewInstance(rest, rest);
                 // Both devices note the same place, 1x2. AFindOfBothDevicesCountsOnce depends on
                 // it: a HeartCrystal picked up on A and on B must end as a single one.
                 find->CustomData = TextMap{{"LevelFound", "1x2"}};
                 player().AddPurchasedItemsToInventory({find});
                 player().SavePlayerData();
             }},
            {"buy", [&] { CatalogData::Instance().GetEnhancement(BlueprintType::Tool, rest)->Purchase({}); }},
            {"draw", [&] { Draw(words[1], number(2)); }},
            {"rename",
             [&] {
                 // Changes the same drawing and does not make another, so the other device must
                 // end with Ada and without Zoe.
                 auto hero = Hero(words[1]);
                 hero->ChangeName(words[2]);
                 EXPECT_TRUE(player().SaveDrawing(hero));
             }},
            {"delete",
             [&] {
                 auto hero = Hero(rest);
                 // Ends this deed if there is no such hero, but the story goes on with the next
                 // one.
                 ASSERT_TRUE(hero);
                 // The item goes as well as the drawing, otherwise the count in Game() would no
                 // longer agree.
                 player().purchaseManager->TakeItemFromPlayer(hero);
                 player().RemoveDrawing(hero);
             }},
            {"decorate",
             [&] {
                 // The decoration keeps the drawing's instance id, not its name. "decorated"
                 // follows that id on the other device and must arrive at the hero of the given
                 // name there.
                 player().SetDecoration("Hen", Hero(rest)->InstanceId());
                 Run(0.1f);
             }},
            {"decorated",
             [&] { EXPECT_EQ(player().FindDrawing(player().GetDecoration("Hen")), Hero(rest)) << rest; }},
            {"enhance",
             [&] {
                 // Takes the first enhancement in the inventory and the first tree in the
                 // sketchbook. A story has to uncover a tree and buy an enhancement beforehand, or
                 // at(0) throws.
                 auto bought = player().GetInventoryByItemClass("Enhancement").at(0);
                 player().GetSketchbookDrawings(Type::Tree).at(0)->AddEnhancement(bought->ItemInstanceId);
             }},
            {"gems", [&] { EXPECT_EQ(player().currencyManager->Balance(CurrencyType::GM), number(1)); }},
            {"enhanced",
             [&] {
                 EXPECT_TRUE(
                     player().GetSketchbookDrawings(Type::Tree).at(0)->GetEnhancement(BlueprintType::Tool));
             }},
            {"uncover",
             [&] {
                 // Queues the drawing and has the queue taken in at once, which gives "enhance"
                 // its tree.
                 player().CollectDrawings.push_back({Type::Tree, rest});
                 player().UpdateCollectDrawings();
             }},
            {"has", [&] { EXPECT_EQ(Game(), rest); }},
            {"aside", [&] { EXPECT_NE(Join(SetAside(), " ").find(rest), std::string::npos); }},
            {"untouched", [&] { EXPECT_EQ(Join(SetAside(), " "), ""); }},
        };
        // A misspelt deed throws here and fails its story instead of being passed over.
        deeds.at(words[0])();
    }

    // Beside the folder and not inside it, because PickUp renames the folder into the drawer, and
    // a folder cannot be moved into itself.
    std::filesystem::path drawer = Files::Folder() + "-drawer";
    // The device that is there from the start, before any "on".
    std::string inHand = "A";
};

// The name becomes part of the test's name, so it must be unique and made of letters, digits or
// underscores. The deeds are separated by semicolons.
struct AccountStory {
    const char* name;
    const char* deeds;
};

// A new game owns Bolt, Mimi and Pip, which is why they turn up in nearly each "has".
// BothDevicesPlay shows how games are joined: both begin with 20 IK, B earns 5 and A spends 8, and
// both must end with 17. Level_2x1 wins over Level_1x3, which must be found among the files set
// aside. "untouched" demands that nothing was set aside.
static constexpr AccountStory ACCOUNT_STORIES[] = {
    {"ANewAccountTakesOverTheGame",
     "on A; reach Level_1x2; earn 7 IK; draw Zoe 10; register anna; has Level_1x2 7IK 0GM Bolt Mimi Pip "
     "Zoe:10;"
     "on B; switch anna; has Level_1x2 7IK 0GM Bolt Mimi Pip Zoe:10; restart; has Level_1x2 7IK 0GM Bolt "
     "Mimi Pip Zoe:10;"
     "login; untouched; on A; login; untouched"},
    {"ADeviceThatDidNotPlayChangesNothing",
     "on A; reach Level_1x2; register anna; on B; switch anna; reach Level_3x3; earn 500 IK; login;"
     "on A; login; has Level_3x3 500IK 0GM Bolt Mimi Pip; aside Level_1x2; on B; login; has Level_3x3 500IK "
     "0GM Bolt Mimi Pip"},
    {"QuitBetweenLinkingAndLoading",
     "on B; reach Level_3x3; earn 500 IK; register anna; on A; reach Level_1x2; draw Max 1; link anna; "
     "restart;"
     "has Level_3x3 500IK 0GM Bolt Mimi Pip; login; on B; login; has Level_3x3 500IK 0GM Bolt Mimi Pip"},
    {"KilledWhileTheAccountsGameComes",
     "on B; reach Level_3x3; earn 500 IK; register anna; on A; draw Max 1; link anna; halfstart; restart;"
     "has Level_3x3 500IK 0GM Bolt Mimi Pip"},
    {"KilledWhileFilesMove",
     "on B; reach Level_3x3; earn 500 IK; register anna; on A; reach Level_1x2; draw Max 1; register ben;"
     "link anna; halfmoved; restart; has Level_3x3 500IK 0GM Bolt Mimi Pip; draw Zoe 10; halfmoved; restart;"
     "has Level_3x3 500IK 0GM Bolt Mimi Pip Zoe:10; switch ben; has Level_1x2 0IK 0GM Bolt Max:1 Mimi Pip"},
    {"WhatIsEarnedAfterASwitchStays",
     "on A; earn 15 GM; register anna; on B; register ben; switch anna; earn 50 IK; find HeartCrystal; buy "
     "FireEnhancement;"
     "restart; has none 50IK 5GM Bolt FireEnhancement HeartCrystal Mimi Pip;"
     "login; has none 50IK 5GM Bolt FireEnhancement HeartCrystal Mimi Pip;"
     "on A; login; has none 50IK 5GM Bolt FireEnhancement HeartCrystal Mimi Pip"},
    {"ACatalogDrawingKeepsItsEnhancement",
     "on A; uncover OakTreeDrawing; earn 15 GM; register anna; on B; switch anna; buy FireEnhancement; "
     "enhance; login;"
     "on A; login; restart; enhanced; on C; switch anna; restart; enhanced"},
    {"TheVillageIsDecoratedOnEveryDevice",
     "on A; draw Zoe 10; draw Max 2; decorate Zoe; register anna; on B; switch anna; decorated Zoe;"
     "decorate Max; login; on A; login; restart; decorated Max"},
    {"WhatIsSoldGoesOnce",
     "on A; earn 5 GM; register anna; sell 2; wait 1; login; login; has none 0IK 3GM Bolt Mimi Pip"},
    {"BothDevicesPlay",
     "on A; earn 20 IK; register anna; on B; switch anna; restart; reach Level_2x1; earn 5 IK; draw Max 2;"
     "on A; reach Level_1x3; spend 8; find HeartCrystal; on B; login; on A; login; aside Level_1x3;"
     "has Level_2x1 17IK 0GM Bolt HeartCrystal Max:2 Mimi Pip; on B; login; has Level_2x1 17IK 0GM Bolt "
     "HeartCrystal Max:2 Mimi Pip"},
    {"AChangedHeroTravels",
     "on A; draw Zoe 10; register anna; on B; switch anna; draw Zoe 20; rename Zoe Ada; draw Max 2; wait 3;"
     "on A; login; restart; has none 0IK 0GM Ada:20 Bolt Max:2 Mimi Pip; aside shade10"},
    {"BothChangeOneHero",
     "on A; draw Zoe 10; register anna; on B; switch anna; draw Zoe 20; login; on A; draw Zoe 30; login; "
     "aside shade20;"
     "on B; login; has none 0IK 0GM Bolt Mimi Pip Zoe:30"},
    {"WhatWasDeletedStaysAway",
     "on A; draw Zoe 10; register anna; on B; switch anna; on A; delete Zoe; delete Pip; restart; has none "
     "0IK 0GM Bolt Mimi;"
     "login; login; has none 0IK 0GM Bolt Mimi; on B; login; has none 0IK 0GM Bolt Mimi; aside shade10;"
     "draw Max 2; delete Max; wait 3; login; has none 0IK 0GM Bolt Mimi"},
    {"ASwitchOnTheTitleScreenMixesNothing",
     "on A; delete Pip; register anna; on B; draw Max 2; title; switch anna; restart; has none 0IK 0GM Bolt "
     "Mimi"},
    {"ALostFileIsNoDeletion",
     "on A; reach Level_1x2; earn 7 IK; find HeartCrystal; draw Zoe 10; register anna; lose Inventory.json;"
     "lose VirtualCurrencies.json; lose PlayerTitleData.json; login; has Level_1x2 7IK 0GM Bolt HeartCrystal "
     "Mimi Pip Zoe:10"},
    {"WhatWasSentWithoutAnAnswerCountsOnce",
     "on A; earn 20 IK; register anna; earn 5 IK; unanswered; login; has none 25IK 0GM Bolt Mimi Pip;"
     "on B; switch anna; spend 8; unanswered; on A; earn 1 IK; login;"
     "on B; login; has none 18IK 0GM Bolt Mimi Pip"},
    {"WhoDoesNotWaitForTheServicePlaysOn",
     "on B; reach Level_3x3; earn 500 IK; register anna; on A; reach Level_1x2; draw Max 1; register ben;"
     "link anna; playon Login; has Level_1x2 0IK 0GM Bolt Max:1 Mimi Pip; named; draw Zoe 10;"
     "playon GetInventory; has Level_1x2 0IK 0GM Bolt Max:1 Mimi Pip Zoe:10;"
     "playon GetUserData; has Level_1x2 0IK 0GM Bolt Max:1 Mimi Pip Zoe:10;"
     "restart; has Level_3x3 500IK 0GM Bolt Mimi Pip; link ben; playon Login;"
     "has Level_1x2 0IK 0GM Bolt Max:1 Mimi Pip Zoe:10; login; has Level_1x2 0IK 0GM Bolt Max:1 Mimi Pip "
     "Zoe:10"},
    {"AGameWithoutANameThatWasPlayedOnMakesRoomOnlyAfterAnotherQuestion",
     "on B; earn 500 IK; register anna; on A; draw Max 1; link anna; playon Login; earn 7 IK; draw Zoe 10;"
     "restart; has none 7IK 0GM Bolt Max:1 Mimi Pip Zoe:10; gate; has none 7IK 0GM Bolt Max:1 Mimi Pip "
     "Zoe:10;"
     "agree; restart; has none 500IK 0GM Bolt Mimi Pip"},
    {"WhoIsToldThatTheLinkFailedPlaysOnAndLosesNothing",
     "on B; earn 500 IK; register anna; on A; draw Max 1; halflinked anna; draw Zoe 10;"
     "restart; has none 0IK 0GM Bolt Max:1 Mimi Pip Zoe:10; agree; restart; has none 500IK 0GM Bolt Mimi "
     "Pip"},
    {"WhatIsFoundBeforeTheRestartBelongsToWhoFoundIt",
     "on B; register anna; on A; register ben; link anna; find HeartCrystal; restart; has none 0IK 0GM Bolt "
     "Mimi Pip; switch ben; has none 0IK 0GM Bolt HeartCrystal Mimi Pip"},
    {"WhoSignsInAgainInsteadOfStartingComesBackToThatGame",
     "on C; register carl; on B; reach Level_3x3; register anna; on A; draw Max 1; register ben; link anna; "
     "halfstart; title; link anna; restart; has Level_3x3 0IK 0GM Bolt Mimi Pip; link carl; playon Login; "
     "has Level_3x3 0IK 0GM Bolt Mimi Pip"},
    {"AGameWhoseAccountWasDeletedMixesWithNone",
     "on B; register anna; on C; register ben; on A; draw Max 1; link anna; restart; unregister; restart; "
     "draw Zoe 10; link ben; playon Login; has none 0IK 0GM Bolt Mimi Pip Zoe:10"},
    {"TheGameKnowsItsName",
     "on A; nameless; login; nameless; register anna; restart; named; on B; login; nameless; switch anna; "
     "restart; named"},
    {"AnAccountThatHasLostThingsGetsThemBack",
     "on A; find HeartCrystal; draw Zoe 10; earn 7 IK; register anna; login; damage \"x\"; login;"
     "has none 7IK 0GM Bolt HeartCrystal Mimi Pip Zoe:10; untouched; damage []; login;"
     "has none 7IK 0GM Bolt HeartCrystal Mimi Pip Zoe:10; untouched;"
     "on B; switch anna; has none 7IK 0GM Bolt HeartCrystal Mimi Pip Zoe:10"},
    {"AHouseIsPaidOnce",
     "on A; earn 900 IK; register anna; on B; switch anna; build Farmer; build Hunter;"
     "on A; build Farmer; build OldMiner; login; on B; login; houses Farmer Hunter OldMiner; "
     "on A; login; houses Farmer Hunter OldMiner; has none 450IK 0GM Bolt Mimi Pip"},
    {"TheFirstHouseIsNoGift",
     "on A; earn 900 IK; register anna; on B; switch anna; build Farmer; login; on A; login; houses Farmer; "
     "has none 800IK 0GM Bolt Mimi Pip"},
    {"AnInkIsPaidOnce",
     "on A; uncover OakTreeDrawing; earn 25 GM; register anna; on B; switch anna; buy FireEnhancement; "
     "enhance; on A; buy FireEnhancement; enhance; login; enhanced; gems 15; on B; login; enhanced; gems 15; "
     "on A; login; enhanced; gems 15"},
    {"AFindOfBothDevicesCountsOnce",
     "on A; register anna; on B; switch anna; pick HeartCrystal; gate; on A; pick HeartCrystal; gate;"
     "has none 0IK 0GM Bolt HeartCrystal Mimi Pip; on B; gate; has none 0IK 0GM Bolt HeartCrystal Mimi Pip"},
    {"WhatBothDevicesAchieveAddsUp",
     "on A; register anna; on B; switch anna; eggs 11; finish a b c d e f; login; rewards Achievement_10 a b "
     "c d e f;"
     "collect Achievement_10; wait 4; on A; eggs 3; finish g h i j k; gate; rewards Achievement_15 a b c d "
     "e f g h i j k;"
     "on B; login; rewards Achievement_15 a b c d e f g h i j k; has none 40IK 0GM Bolt Mimi Pip"},
    {"AQuestIsPaidOnce",
     "on A; reach Level_2x1; finish farmer_rain; register anna; midnight; wait 4; gate; has Level_2x1 30IK "
     "0GM Bolt Mimi Pip"},
    {"AQuestThatWasFinishedElsewhereWaitsForItsReward",
     "on A; reach Level_2x1; earn 100 IK; build Farmer; register anna; quests farmer_rain;"
     "on B; switch anna; finish farmer_rain; login; on A; gate;"
     "rewards Achievement_1 Achievement_5 farmer_rain"},
    {"AQuestThatWasPaidElsewhereIsNotOfferedAgain",
     "on A; reach Level_2x1; earn 100 IK; register anna; build Farmer; restart; quests farmer_rain;"
     "on B; switch anna; finish farmer_rain; midnight; login; on A; gate; quests farmer_mushrooms"},
    {"TodaysOffersStayWhateverWasAcceptedYesterday",
     "on A; reach Level_2x1; register anna; on B; switch anna; accept farmer_rain; midnight; wait 4;"
     "on A; offer farmer_rain; gate; quests farmer_rain"},
    {"ABackupFromBeforeTheFirstLoginComesBack",
     "on A; reach Level_1x2; earn 7 IK; pick HeartCrystal; draw Zoe 10; backup; gate; delete Zoe; draw Max 2;"
     "earn 20 IK; pick FirePencil; reach Level_3x3; gate; restore; gate;"
     "has Level_3x3 27IK 0GM Bolt FirePencil HeartCrystal Max:2 Mimi Pip Zoe:10; restart; gate;"
     "has Level_3x3 27IK 0GM Bolt FirePencil HeartCrystal Max:2 Mimi Pip Zoe:10"},
    {"ABackupOnASharedDeviceMixesWithNobody",
     "on B; earn 500 IK; find HeartCrystal; register anna; on A; earn 7 IK; draw Max 1; backup; gate;"
     "switch anna; restore; gate; has none 7IK 0GM Bolt Max:1 Mimi Pip"},
    {"WhatFailedIsSentOnceLater",
     "on A; register anna; fail AddVirtualCurrency; fail PutItems; earn 3 GM; draw Zoe 10; wait 130;"
     "on B; switch anna; has none 0IK 3GM Bolt Mimi Pip Zoe:10"},
};

// Adds the story as a parameter, while the tests further down use TwoDevices without one.
struct Accounts : TwoDevices, testing::WithParamInterface<AccountStory> {};

TEST_P(Accounts, Hold) {
    // Grows with the story, so that a failure shows the deeds up to and including the one that
    // failed.
    std::string done;
    for (auto& deed : Split(GetParam().deeds, ';')) {
        done += deed + ";";
        SCOPED_TRACE(done);
        // Trimmed because a space follows most semicolons. With it the first word would be empty,
        // and no deed has that name.
        Do(std::string(Trim(deed)));
    }
}

// Names a test after its story instead of its number in the table, so that one story can be picked
// out by a filter.
INSTANTIATE_TEST_SUITE_P(TwoDevices, Accounts, testing::ValuesIn(ACCOUNT_STORIES),
                         [](auto& info) { return info.param.name; });

// While the account's part comes.
TEST_F(TwoDevices, AnExchangeIsCutOffAnywhereAndCountsOnce) {
    // B has sent its 5 IK, Max and the loss of Zoe, and A holds 1 IK that the account does not
    // know yet. The exchange that is cut off therefore has something to do in both directions.
    for (const char* deed : {"on A", "earn 20 IK", "draw Zoe 10", "register anna", "on B", "switch anna",
                             "earn 5 IK", "draw Max 2", "delete Zoe", "wait 3", "on A", "earn 1 IK"})
        Do(deed);
    // Like the deed "gate" but without a start, which the attempt has just made.
    auto exchange = [&] {
        PlayerData::Instance().playerLogin->WhenLoggedInToService([] {});
        Run(3);
    };
    // Whatever was cut off, the next login has to arrive at 20 + 5 + 1 = 26 IK: less would be a
    // loss, and more would be something counted twice. Zoe must stay deleted.
    CutOffAnywhere(exchange, FailingDisk::Step(), [&] {
        StartAfterReconnecting();
        EXPECT_EQ(Game(), "none 26IK 0GM Bolt Max:2 Mimi Pip");
    });
}

TEST_F(TwoDevices, ABackupMeetsItsAccountAndIsCutOffAnywhere) {
    // The account ends with 27 IK, a FirePencil and no Zoe. The restored device has the 7 IK and
    // Zoe of the backup and then earns 5 more.
    for (const char* deed : {"on A", "earn 7 IK", "draw Zoe 10", "backup", "gate", "delete Zoe", "earn 20 IK",
                             "pick FirePencil", "gate", "restore", "restart", "earn 5 IK"})
        Do(deed);
    auto meet = [&] {
        PlayerData::Instance().playerLogin->WhenLoggedInToService([] {});
        Run(3);
    };
    // The account's 27 IK are expected to stand, neither replaced by the backup's balance nor
    // added to it. The pencil comes from the account, and Zoe returns with the backup.
    CutOffAnywhere(meet, FailingDisk::Step(), [&] {
        StartAfterReconnecting();
        EXPECT_EQ(Game(), "none 27IK 0GM Bolt FirePencil Mimi Pip Zoe:10");
    });
}

// While another player's game takes the place of this one.
TEST_F(TwoDevices, AChangeOfAccountIsCutOffAnywhereAndNoGameIsLost) {
    for (const char* deed : {"on B", "reach Level_3x3", "earn 20 IK", "draw Zoe 10", "register anna", "on A",
                             "reach Level_1x2", "draw Max 2", "register ben"})
        Do(deed);
    // The two whole games as Game() writes them. They differ in stage, ink and drawing, so a
    // mixture of them matches neither.
    const std::string anna = "Level_3x3 20IK 0GM Bolt Mimi Pip Zoe:10",
                      ben = "Level_1x2 0IK 0GM Bolt Max:2 Mimi Pip";
    // The result of LinkTo is not checked, since the disk may refuse a change in the middle of it.
    auto change = [&] {
        LinkTo("anna", "open anna");
        PlayerTitleData::Instance().OfflineLogin();
        Run(2);
    };
    // Tries places five times as far apart as the other tests do; one look starts the game three
    // times.
    CutOffAnywhere(change, 5 * FailingDisk::Step(), [&] {
        Start();
        Run(2);
        // After the cut either player's game may be there, as long as it is whole.
        EXPECT_THAT(Game(), testing::AnyOf(anna, ben));
        // Then each of the two is asked for in turn and must come back complete, which shows that
        // the game that was not in place had been kept. The link takes effect with the start that
        // follows it.
        for (auto& [name, game] : {std::pair("ben", ben), std::pair("anna", anna)}) {
            LinkTo(name, Format("open {0}", name));
            Start();
            Run(2);
            EXPECT_EQ(Game(), game);
        }
    });
}
