/*
 * Checks how drawings of the sketchbook are saved, selected, renamed, copied and deleted, with
 * real files in a player's folder. Each fixture test begins with a fresh start of the game; Keep
 * writes a picture and then hands the drawing to the player, and Selected asks which one is chosen
 * now. Many tests start the game a second time halfway, so that what they read afterwards has to
 * come from the disk and not from memory. Others cut the room on the disk, put back an older file
 * or plant a strange path, and then check that the saved drawings are still the ones that were
 * there.
 */
#include "engine/core/SceneObject.h"
#include "engine/data/Settings.h"
#include "engine/render/Texture.h"
#include "engine/ui/Image.h"
#include "game/drawing/SketchbookDrawing.h"
#include "game/level/collectibles/CollectDrawing.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/PlayerDataLoader.h"
#include "game/playerdata/PurchaseManager.h"
#include "tests/support/Complaints.h"
#include "tests/support/FullDisk.h"
#include "tests/support/PlayersDevice.h"

using Type = SketchbookDrawingType;

struct Sketchbook : PlayersDevice {
    // Set while the fixture is built, so the game has started before a test's body runs. After a
    // further start the tests go on with the reference that Start() returns or with
    // PlayerData::Instance().
    PlayerData& player = StartWithoutHeroes();

    // The setting is saved before Start(), because the start itself has to see it. One test below
    // relies on the result: with all drawings reset, a start leaves the inventory empty.
    PlayerData& StartWithoutHeroes() {
        Settings::SetInteger("HasProDraws", 1);
        Settings::Save();
        return Start();
    }

    // The picture goes first, so that the record saved after it can name its file. The caller gets
    // the same object the player was given, not a copy, so a later change of name or path acts on
    // the kept drawing.
    std::shared_ptr<DrawingData> Keep(const std::string& name, uint8_t shade = 100,
                                      DrawingType type = DrawingType::Sword) {
        auto drawing = std::make_shared<DrawingData>();
        drawing->type = type;
        drawing->name = name;
        EXPECT_TRUE(drawing->SavePNGFile(Picture(shade)));
        player.SaveNewDrawing(drawing);
        return drawing;
    }
    // One grey for all 16 pixels, encoded the same way each time. Equal shades therefore give
    // equal bytes, and a test can tell whose picture it holds by comparing them whole.
    static std::string Picture(uint8_t shade) {
        return Texture(4, 4, Color32(shade, shade, shade)).EncodePng();
    }
    // Goes through Instance() and not through the member, so it can be used after another start.
    // An empty text stands for "nothing is selected".
    std::string Selected(Type type = Type::Sword) {
        std::shared_ptr<DrawingData> drawing;
        return PlayerData::Instance().GetSelectedData(type, drawing) ? drawing->name : "";
    }
};

TEST_F(Sketchbook, TheSameDrawingStaysSelectedWhateverComesAndGoes) {
    auto m = Keep("M");
    player.SelectDrawing(m);
    // The names lie on both sides of M. In a list ordered by name, M moves from place 0 to place 1
    // when A arrives, so a selection kept as a mere number would now point to A.
    auto a = Keep("A"), z = Keep("Z");
    EXPECT_EQ(Selected(), "M") << "after others came";
    player.purchaseManager->TakeItemFromPlayer(a);
    player.RemoveDrawing(a);
    EXPECT_EQ(Selected(), "M") << "after one before it went";
    // A is already out of the list. A search that finds nothing must not be used as a place, or M
    // or Z would go and the count would fall below 2.
    player.RemoveDrawing(a);
    EXPECT_EQ(player.HowManySketchbookDrawings(Type::Sword), 2) << "what is in no list cannot go";

    // ZZ comes behind Z, so the selected drawing itself moves from place 0 to place 1, and the
    // selection has to move with it.
    m->ChangeName("ZZ");
    player.SaveDrawing(m);
    EXPECT_EQ(Selected(), "ZZ") << "after it changed its place";
    EXPECT_TRUE(player.CheckDrawingSelected(m));
    player.SavePlayerData();
    // The comma runs Start() to its end before Selected() is asked, so the name comes from the
    // reloaded data.
    EXPECT_EQ((Start(), Selected()), "ZZ") << "after the next start";
}

TEST_F(Sketchbook, WhenTheSelectedDrawingGoesItsNeighbourFollows) {
    auto a = Keep("A"), b = Keep("B"), c = Keep("C");
    player.SelectDrawing(c);
    // C is the last in the list, so no drawing follows it and the one before it steps in. Below, A
    // is the first, and B moves up into its place.
    player.RemoveDrawing(c);
    EXPECT_EQ(Selected(), "B");
    player.SelectDrawing(a);
    player.RemoveDrawing(a);
    EXPECT_EQ(Selected(), "B");
    player.RemoveDrawing(b);
    EXPECT_EQ(Selected(), "");
    // No key was kept in this test, and still one is selected: this type has an answer without a
    // drawing of the player's own, unlike the swords just above.
    EXPECT_EQ(Selected(Type::Portal_Key), "portalkey");
}

TEST_F(Sketchbook, ADrawingIsSavedInItsOwnPlace) {
    auto a = Keep("A", 10), b = Keep("B", 20);
    player.SelectDrawing(a);
    auto repainted = DrawingData::Copy(*b);
    // With the reference of b the copy stands for b's record. Saving it while A is selected must
    // overwrite B: a third sword would mean it was added, and a lost A that it went to the
    // selected place.
    repainted->instanceReference = b->instanceReference;
    EXPECT_TRUE(player.SaveSelectedDrawing(Type::Sword, repainted));
    EXPECT_EQ(player.HowManySketchbookDrawings(Type::Sword), 2);
    EXPECT_EQ(Selected(), "A");

    // The picture of the selected drawing is removed behind the game's back. The replacement below
    // has its own picture written already, and clearing away the missing old one must not take
    // that along.
    ASSERT_TRUE(Files::Delete("SketchbookDrawings/" + a->pngFileName));
    auto inItsPlace = std::make_shared<DrawingData>();
    inItsPlace->type = DrawingType::Sword;
    inItsPlace->name = "New";
    ASSERT_TRUE(inItsPlace->SavePNGFile(Picture(30)));
    EXPECT_TRUE(player.SaveSelectedDrawing(Type::Sword, inItsPlace));
    EXPECT_EQ(inItsPlace->GetPNGByte(), Picture(30)) << "the lost picture took the new one along";
}

TEST_F(Sketchbook, EachPlayerOfADeviceKeepsTheirHero) {
    player.SelectDrawing(Keep("Zoe", 10, DrawingType::Rararadi));
    ASSERT_TRUE(ChangePlayer("anna", "ben"));
    // Ben overwrites the setting that anna's selection had filled. When she returns, the start has
    // to set it again from her own selected hero.
    Settings::SetText("SelectedRararadiType", "RararadiPro");  // ben's choice
    Settings::Save();
    ASSERT_TRUE(ChangePlayer("ben", "anna"));
    Start();
    EXPECT_EQ(Settings::GetText("SelectedRararadiType"), "Rararadi");
}

TEST_F(Sketchbook, OnlyHeroesAreAnnounced) {
    int announced = 0;
    // The first value of the stream is passed over, so that the count begins at 0 and grows by
    // what the selections below send.
    player.playerDataNewRararadiSelected.AsStream().Skip(1).Subscribe([&](bool) { announced++; });
    player.SelectDrawing(Keep("Blade"));
    EXPECT_EQ(announced, 0);
    player.SelectDrawing(Keep("Hero", 1, DrawingType::Rararadi));
    EXPECT_EQ(announced, 1);
    EXPECT_EQ(Settings::GetText("SelectedRararadiType"), "Rararadi");
}

// Two drawings of one name, a copy, a renamed one: each has a picture of its own.
TEST_F(Sketchbook, DrawingsNeverShareAPicture) {
    auto first = Keep("Twin", 10), second = Keep("Twin", 20);
    auto copy = DrawingData::Copy(*first);
    // The copy is saved while it has no picture of its own yet. The shade written next must land
    // in another file than that of the first, which is still expected to show shade 10.
    player.SaveCopyDrawing(copy);
    EXPECT_TRUE(copy->SavePNGFile(Picture(30)));
    second->ChangeName("Other");
    EXPECT_TRUE(second->SavePNGFile(Picture(40)));
    player.SaveDrawing(second);

    EXPECT_EQ(first->GetPNGByte(), Picture(10));
    EXPECT_EQ(copy->GetPNGByte(), Picture(30));
    EXPECT_EQ(second->GetPNGByte(), Picture(40));
    // Counts the drawings for each file name after a reload. Three drawings with three different
    // names mean that no file is used twice.
    std::map<std::string, int> pictures;
    for (auto& drawing : Start().GetSketchbookDrawings(Type::Sword)) {
        pictures[drawing->pngFileName]++;
        EXPECT_TRUE(drawing->GetPNGByte()) << drawing->pngFileName;
    }
    EXPECT_EQ(pictures.size(), 3u);
}

// Pictures of an old version lie under "default", several drawings to one name.
TEST_F(Sketchbook, AnOldPictureSurvivesANewDrawingOfItsName) {
    auto old = Keep("Tom", 10);
    std::string shared = DrawingData::GetDefaultCDNPathAndFileName("Tom");
    // Builds the old layout by hand: the file is written under the shared name and the drawing is
    // pointed to it. The next drawing called Tom must choose another file, or shade 60 would
    // replace shade 50.
    EXPECT_TRUE(Files::Write("SketchbookDrawings/" + shared, Picture(50)));
    old->pngFileName = shared;
    EXPECT_EQ(old->GetPNGByte(), Picture(50));
    auto young = Keep("Tom", 60);
    EXPECT_EQ(old->GetPNGByte(), Picture(50));
    EXPECT_EQ(young->GetPNGByte(), Picture(60));
}

TEST_F(Sketchbook, ADeletedDrawingLeavesNothingBehind) {
    auto gone = Keep("Gone", 10), stays = Keep("Stays", 20);
    std::string record = gone->instanceReference->ItemInstanceId + ".json";
    // Cuts the file's name off the path and keeps the folder. It is worked out before the renaming
    // and used after it, so the folder must not depend on the drawing's name.
    std::string pictures = "SketchbookDrawings/" + gone->pngFileName.substr(0, gone->pngFileName.rfind('/'));
    EXPECT_TRUE(Files::Exists(record));
    gone->ChangeName("Renamed");
    player.SaveDrawing(gone);
    // Exactly one file may be left: the picture under its new name, without the one under the old
    // name beside it.
    EXPECT_EQ(Files::List(pictures), std::vector<std::string>{"Renamed.png"});
    player.ResetAllDrawings();
    EXPECT_FALSE(Files::Exists(record));
    EXPECT_TRUE(Files::List(pictures).empty());
    EXPECT_EQ(player.HowManySketchbookDrawings(Type::Sword), 0);
    EXPECT_EQ(Start().HowManySketchbookDrawings(Type::Sword), 0);
}

// The disk takes nothing at all, or just the small picture and not its record.
TEST_F(Sketchbook, AFailedWriteLeavesTheSavedDrawing) {
    ExpectedErrors expected{"cannot be written"};
    Keep("Old", 10);
    for (rlim_t room : {0, 150}) {
        for (bool repainted : {false, true}) {
            SCOPED_TRACE(Format("{0} bytes, repainted {1}", room, repainted));
            // Fetched anew in each of the four rounds, because the round before renamed its object
            // to "New" in memory. All rounds share one disk, so a write that slipped through would
            // also show in the next one.
            auto drawing = Start().GetSketchbookDrawings(Type::Sword).at(0);
            auto another = std::make_shared<DrawingData>();
            another->type = DrawingType::Sword;
            another->name = "Another";
            // Written while there is still room. Only the record of this drawing fails later, and
            // its picture has to stay for another try.
            ASSERT_TRUE(another->SavePNGFile(Picture(30)));
            bool saved = false;
            {
                // The limit lasts to the end of this block, so the checks and the start after it
                // have a normal disk again.
                FullDisk full(room);
                drawing->ChangeName("New");
                saved = repainted ? drawing->SavePNGFile(Picture(20))
                                  : PlayerData::Instance().SaveDrawing(drawing);
                // Unlike a logical or, this runs the second save in any case and keeps a success
                // of either one.
                saved |= PlayerData::Instance().SaveNewDrawing(another);
            }
            EXPECT_FALSE(saved);
            // The refused drawing must not stay in the list in memory either; only "Old" counts.
            EXPECT_EQ(PlayerData::Instance().GetInventoryItems("").size(), 1u);
            EXPECT_EQ(another->GetPNGByte(), Picture(30)) << "for the next try";

            auto& swords = Start().GetSketchbookDrawings(Type::Sword);
            ASSERT_EQ(swords.size(), 1u);
            EXPECT_EQ(swords[0]->name, "Old");
            EXPECT_EQ(swords[0]->GetPNGByte(), Picture(10));
        }
    }
}

TEST_F(Sketchbook, ASelectionIsSavedAtOnce) {
    Keep("A");
    // Nothing asks for a save between the selection and the next start, so selecting has to do it.
    player.SelectDrawing(Keep("B"));
    Start();
    EXPECT_EQ(Selected(), "B");
}

TEST_F(Sketchbook, AKillBetweenTheListAndThePlaceInItSelectsNoOther) {
    Keep("A");
    player.SelectDrawing(Keep("B"));
    // Taken while the list is A, B. When "0" comes in front, B moves from place 1 to place 2, and
    // a place of 1 from the old file would now mean A.
    auto oldPlace = Files::Read(FileService::File_JSON_PlayerTitleData);
    Keep("0");
    ASSERT_TRUE(oldPlace && Files::Write(FileService::File_JSON_PlayerTitleData, *oldPlace));
    Start();
    EXPECT_EQ(Selected(), "B");
}

TEST_F(Sketchbook, ADrawingOfTheCatalogStaysHoweverItWasFound) {
    // Two ways to the same drawing: through a pick-up in the scene, and through the list of
    // collected drawings when the pick-up is no longer there. Both must leave a record that a
    // restart finds.
    std::function<void(PlayerData&)> ways[] = {
        [](PlayerData& player) {
            auto pickUp = SceneObject::Create()->AddComponent<CollectDrawing>();
            pickUp->drawing = pickUp->item.SetItemFromNamedDrawing(Type::Tree, "OakTreeDrawing");
            player.CollectInventoryItem(pickUp.Get());
        },
        [](PlayerData& player) {
            player.CollectDrawings.push_back({Type::Tree, "OakTreeDrawing"});  // its pick-up has gone
            player.UpdateCollectDrawings();
        },
    };
    for (auto& find : ways) {
        find(Start());
        EXPECT_EQ(PlayerData::Instance().HowManySketchbookDrawings(Type::Tree), 1);
        auto& later = Start();
        ASSERT_EQ(later.HowManySketchbookDrawings(Type::Tree), 1);
        EXPECT_TRUE(later.GetSketchbookDrawings(Type::Tree)[0]->GetSprite());
        // Clears the ground for the next way. The empty inventory after one more start shows that
        // the item went too, not just its place in the sketchbook.
        later.ResetAllDrawings();
        EXPECT_TRUE(StartWithoutHeroes().GetInventoryItems("").empty());
    }
}

TEST_F(Sketchbook, ADrawingOfTheCatalogIsGivenOnceAndShownEverywhere) {
    auto give = [](PlayerData& to) {
        to.CollectDrawings.push_back({Type::Tree, "OakTreeDrawing"});
        to.UpdateCollectDrawings();
    };
    give(player);
    auto oak = player.GetSketchbookDrawings(Type::Tree).at(0);
    // Two images ask one after the other. The second meets a drawing whose sprite may be there
    // already, and must get it as well.
    for (const char* place : {"first", "second"}) {
        auto image = SceneObject::Create(place)->AddComponent<Image>();
        oak->SetSprite(image);
        EXPECT_TRUE(image->sprite.Get()) << place;
    }
    auto figure = SceneObject::Create()->AddComponent<SketchbookDrawing>();
    figure->LoadDrawing(oak, true, false, false);
    EXPECT_TRUE(figure->HasDrawing());

    auto& later = Start();
    // The same gift after a restart. The drawing must be recognised from the reloaded data, in the
    // sketchbook and in the inventory alike.
    give(later);
    EXPECT_EQ(later.HowManySketchbookDrawings(Type::Tree), 1);
    EXPECT_EQ(later.GetInventoryItems("").size(), 1u);
}

TEST_F(Sketchbook, AFilesContentCannotNameAPathOutside) {
    // Pictures are looked up below SketchbookDrawings, so this file lies one folder above them,
    // just where "../Secret.png" would lead.
    EXPECT_TRUE(Files::Write("Secret.png", Picture(1)));
    auto drawing = Keep("Spy");
    // A step upwards, an absolute path, steps hidden behind a folder, the bare parent and no name
    // at all. Each is read and then deleted, since both would use the path.
    for (std::string path : {"../Secret.png", "/etc/passwd", "user_data/../../Secret.png", "..", ""}) {
        drawing->pngFileName = path;
        EXPECT_NE(drawing->GetPNGByte(), Picture(1)) << path;
        drawing->DeletePicture();
    }
    EXPECT_TRUE(Files::Exists("Secret.png"));
    // Slashes are dropped and the rest is joined: "a", ".." and "b" become "a..b", which is a
    // plain name. Where nothing or only ".." is left, "default" takes its place.
    EXPECT_EQ(DrawingData::GetValidFilename("a/../b"), "a..b");
    EXPECT_EQ(DrawingData::GetValidFilename("///"), "default");
    EXPECT_EQ(DrawingData::GetValidFilename(".."), "default");
}

TEST_F(Sketchbook, AnItemsIdCannotNameAPathOutside) {
    auto drawing = Keep("Spy");
    // The id becomes the name of the record's file, so this one would put Spy.json beside the
    // player's folder. Both saves have to refuse, and the picture saved before, with Keep's shade
    // of 100, has to stay.
    drawing->instanceReference->ItemInstanceId = "../Spy";
    EXPECT_FALSE(drawing->SavePNGFile(Picture(7)));
    EXPECT_FALSE(player.SaveDrawing(drawing));
    EXPECT_FALSE(std::filesystem::exists(Files::Folder() + "/../Spy.json"));
    EXPECT_EQ(drawing->GetPNGByte(), Picture(100));
    player.purchaseManager->TakeItemFromPlayer(drawing);
    EXPECT_NO_THROW(Start());
}

TEST_F(Sketchbook, ACopyOfACatalogDrawingKeepsItsPicture) {
    auto& catalog = CatalogData::Instance();
    std::shared_ptr<DrawingData> oak;
    ASSERT_TRUE(
        catalog.GetDrawingFromCatalogItem(Type::Tree, catalog.Find("OakTreeDrawing", "PremiumDrawing"), oak));
    EXPECT_TRUE(oak->GetSprite());
    // The copy becomes the player's own drawing. After the reload it no longer leans on the
    // catalog, yet it must still have its name and a sprite.
    auto copy = DrawingData::CopyCatalogDrawing(*oak);
    player.SaveCopyDrawing(copy);
    auto& trees = Start().GetSketchbookDrawings(Type::Tree);
    ASSERT_EQ(trees.size(), 1u);
    EXPECT_EQ(trees[0]->name, "Oldoak");
    EXPECT_FALSE(trees[0]->useCatalogData);
    EXPECT_TRUE(trees[0]->GetSprite());
}

TEST(DrawingNames, AreCountedUpAndStayShort) {
    struct Case {
        // The third field lists the names in use. Only the last digit is counted up: "Tree19" is
        // "Tree1" and 9, which gives "Tree110". Names stop at 15 letters, so the number pushes
        // letters out: "ABCDEFGHIJKLMN9" loses its N to make room for 10. Numbers in use are
        // skipped, as from "Tree" to "Tree3".
        const char *name, *expected;
        std::vector<std::string> taken;
    } cases[] = {
        {"", "1", {}},
        {"Tree", "Tree", {"Bush"}},
        {"Tree", "Tree1", {"Tree"}},
        {"Tree", "Tree3", {"Tree", "Tree1", "Tree2"}},
        {"Tree9", "Tree10", {"Tree9"}},
        {"Tree19", "Tree110", {"Tree19"}},
        {"ABCDEFGHIJKLMN9", "ABCDEFGHIJKLM10", {"ABCDEFGHIJKLMN9"}},
        {"ABCDEFGHIJKLMNO", "ABCDEFGHIJKLMN1", {"ABCDEFGHIJKLMNO"}},
        {"ÄÖÜ", "ÄÖÜ1", {"ÄÖÜ"}},
    };
    for (auto& [name, expected, taken] : cases)
        EXPECT_EQ(PlayerData::GetUniqueSketchbookDrawingName(name, taken), expected);
}

TEST_F(Sketchbook, ALongNameHasAnyNumberOfCopies) {
    // Has 14 letters, so one digit fits within 15. From copy 10 on one letter has to go, from copy
    // 100 on two. Each new name joins the list, so the number grows by one each time.
    std::vector<std::string> names{"ABCDEFGHIJKLMN"};
    for (int copy = 1; copy <= 120; copy++)
        names.push_back(PlayerData::GetUniqueSketchbookDrawingName(names[0], names));
    EXPECT_EQ(names[20], "ABCDEFGHIJKLM20");
    EXPECT_EQ(names[120], "ABCDEFGHIJKL120");
}

TEST_F(Sketchbook, ACopyLeavesTheLoadoutAlone) {
    auto copy = DrawingData::Copy(*Keep("Flame"));
    // Puts the sword out of the loadout first, so that a copy which equipped itself would show.
    player.HasTool(ToolType::Sword, LoadoutState::Has);
    copy->name = player.GetUniqueSketchbookDrawingName(*copy);
    ASSERT_TRUE(copy->SavePNGFile(Picture(50)));
    ASSERT_TRUE(player.SaveCopyDrawing(copy));
    EXPECT_EQ(player.HasTool(ToolType::Sword), LoadoutState::Has);
    EXPECT_EQ(player.HowManySketchbookDrawings(Type::Sword), 2);
    // "Flame" is in use, so the copy became "Flame1" and stands behind it, at place 1.
    EXPECT_EQ(Start().GetDrawingData(Type::Sword, 1)->name, "Flame1");
}

TEST_F(Sketchbook, ADrawingIsDeletedByItsPlace) {
    Keep("A");
    player.SelectDrawing(Keep("B"));
    Keep("C");
    // Three drawings have the places 0 to 2, so 3 is just past the end and must be refused.
    EXPECT_FALSE(player.DeleteDrawing(Type::Sword, 3));
    EXPECT_TRUE(player.DeleteDrawing(Type::Sword, 0));
    EXPECT_EQ(Selected(), "B");
    // With A gone, place 2 is past the end as well. The answer there is a drawing of type None and
    // not a null pointer.
    EXPECT_EQ(player.GetDrawingData(Type::Sword, 2)->type, DrawingType::None);
}

TEST_F(Sketchbook, AnItemMayCarryItsDrawingsRecord) {
    auto& loader = dynamic_cast<PlayerDataLoader&>(player.GetDataLoader());
    auto item = std::make_shared<ItemInstance>();
    // One entry that can be read and one that is no JSON; for the pickaxe there is none. Just the
    // sword may succeed, and the broken text must not stop the loop.
    item->CustomData = TextMap{{"sword", R"({"type":"Sword","name":"Carried"})"}, {"axe", "broken"}};
    for (auto type : {Type::Pickaxe, Type::Axe, Type::Sword})
        EXPECT_EQ(loader.AddSketchbookDrawing_DrawingJSON(type, item, false, false), type == Type::Sword);
    EXPECT_EQ(Selected(), "Carried");
}

TEST_F(Sketchbook, AnEnhancementIsPaidOnceAndStaysWithItsDrawing) {
    auto sword = Keep("Flame");
    auto fire = CatalogData::Instance().GetEnhancement(BlueprintType::Tool, "FireEnhancement");
    // The sums below hold only for a price of 10: 9 is too little, and 9 + 6 - 10 leaves 5.
    ASSERT_TRUE(fire && fire->defaultCost == 10);
    int bought = 0;
    auto buy = [&] {
        // The callback runs only after a purchase that worked. It ties the bought item to the
        // sword by its instance id, and that link has to be found again after the restart.
        fire->Purchase([&](auto& item) {
            bought++;
            sword->AddEnhancement(item->ItemInstanceId);
        });
    };
    player.currencyManager->PurchaseCurrency(9, CurrencyType::GM);
    buy();
    EXPECT_EQ(bought, 0) << "nine gems do not pay ten";
    player.currencyManager->PurchaseCurrency(6, CurrencyType::GM);
    buy();
    EXPECT_EQ(bought, 1);
    EXPECT_EQ(player.currencyManager->Balance(CurrencyType::GM), 5);

    auto& later = Start();
    EXPECT_EQ(later.GetInventoryByItemClass("Enhancement").size(), 1u);
    auto enhancement = later.GetSketchbookDrawings(Type::Sword).at(0)->GetEnhancement(BlueprintType::Tool);
    ASSERT_TRUE(enhancement);
    EXPECT_EQ(enhancement->catalogItem->ItemId, "FireEnhancement");
}
