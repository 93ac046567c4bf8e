/*
 * Checks what a start makes of the player's folder: an empty one, one from an earlier game, one
 * with a damaged file and one left by a killed process. PlayAWhile() fills the folder with a known
 * set of belongings, and the tests then start again and look for exactly these. The damage test
 * restores an untouched copy before each case, so that no case inherits the harm of another.
 * Wherever files are changed from outside, the running game is ended first.
 */
#include <fstream>

#include "engine/data/Settings.h"
#include "engine/render/Texture.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/InventoryItem.h"
#include "game/progress/NPCRewardItem.h"
#include "game/progress/StatManager.h"
#include "tests/support/KilledProcess.h"
#include "tests/support/PlayersDevice.h"

using Type = SketchbookDrawingType;

// Saves only the picture; the drawing is not in the sketchbook until the caller hands it to
// SaveNewDrawing. The picture has one colour all over, so that a single pixel can identify it
// later.
static std::shared_ptr<DrawingData> Draw(DrawingType type, const std::string& name, Color32 color) {
    auto drawing = std::make_shared<DrawingData>();
    drawing->type = type;
    drawing->name = name;
    drawing->lastLineColor = PalloColor::Orange;
    EXPECT_TRUE(drawing->SavePNGFile(Texture(8, 8, color).EncodePng()));
    return drawing;
}

// Goes on to the next drawing of that name if one has no sprite, and returns a default colour when
// none is found, so that a lost picture shows up as a failed comparison and not as a crash.
static Color32 PictureOf(const PlayerData& player, Type type, const std::string& name) {
    for (auto& drawing : player.GetSketchbookDrawings(type))
        if (drawing->name == name)
            if (auto sprite = drawing->GetSprite()) return sprite->texture->GetPixel(99, 99);
    return {};
}

// Empty when no hero is selected; the pointer is only read after GetSelectedData has said yes.
static std::string SelectedHero(PlayerData& player) {
    std::shared_ptr<DrawingData> hero;
    return player.GetSelectedData(Type::Rararadi, hero) ? hero->name : "";
}

static constexpr Color32 RED(200, 0, 0), BLUE(0, 0, 200);

struct PlayersFiles : PlayersDevice {
    // The id of the hero's item instance, which also names the record file and the folder of the
    // picture.
    std::string zoe;

    // Leaves one of each kind of belonging behind: two heroes with the second selected, a tool, a
    // pencil, money and a stage. The checks of the other tests rely on these names, colours and
    // numbers.
    void PlayAWhile() {
        Settings::SetInteger("HasProDraws", 1);  // the ready-made heroes have a test of their own
        Settings::Save();
        auto& player = Start();
        auto hero = Draw(DrawingType::Rararadi, "Zoe", RED);
        player.SaveNewDrawing(Draw(DrawingType::Rararadi, "Max", BLUE));
        player.SaveNewDrawing(hero);
        player.SaveNewDrawing(Draw(DrawingType::Pickaxe, "Digger", BLUE));
        player.SelectDrawing(hero);
        zoe = hero->instanceReference->ItemInstanceId;
        player.currencyManager->PurchaseCurrency(7, CurrencyType::IK);
        player.SaveCurrentStage("Level_1x2");
        NPCRewardItem pencil;
        pencil.item.SetItemFromPencil(PencilType::Fire);
        pencil.GiveItemToPlayer(CurrencyType::None);
    }
};

TEST_F(PlayersFiles, AnEmptyFolderGivesAPlayerWhoCanPlay) {
    auto& player = Start();
    EXPECT_TRUE(player.playerDataLoaded.Get());
    EXPECT_FALSE(player.playerName.Get().empty());
    EXPECT_GT(CatalogData::Instance().catalog.size(), 20u);
    EXPECT_TRUE(StatManager::Instance().Ready.Get());
    EXPECT_EQ(player.CurrentStage(), "Level_1x1");
    EXPECT_EQ(player.GetPlayerMaxHealth(), 30);
    // An assertion that stops the test, because the loop below would prove nothing for an empty
    // list.
    ASSERT_GE(player.HowManySketchbookDrawings(Type::RararadiPro), 3);
    for (auto& hero : player.GetSketchbookDrawings(Type::RararadiPro)) {
        EXPECT_TRUE(hero->GetSprite()) << hero->name;
        EXPECT_TRUE(hero->GetPNGByte()) << hero->name;
    }
    EXPECT_FALSE(Files::Exists("VirtualCurrencies.json")) << "there is nothing to write yet";

    // The ready-made heroes are given once and not again at each start, and starting over brings
    // back the same number.
    int heroes = player.HowManySketchbookDrawings(Type::RararadiPro);
    EXPECT_EQ(Start().HowManySketchbookDrawings(Type::RararadiPro), heroes);
    PlayerData::Instance().ResetAllDrawings();
    EXPECT_EQ(Start().HowManySketchbookDrawings(Type::RararadiPro), heroes) << "after starting over";
}

TEST_F(PlayersFiles, TheNextStartFindsEverything) {
    PlayAWhile();
    auto& player = Start();
    EXPECT_EQ(SelectedHero(player), "Zoe");
    EXPECT_EQ(PictureOf(player, Type::Rararadi, "Zoe"), RED);
    EXPECT_EQ(PictureOf(player, Type::Rararadi, "Max"), BLUE);
    EXPECT_EQ(PictureOf(player, Type::Pickaxe, "Digger"), BLUE);
    // The tool comes from the drawing "Digger" alone; nothing else here gives a pickaxe.
    EXPECT_EQ(player.HasTool(ToolType::Pickaxe), LoadoutState::Has);
    EXPECT_EQ(player.HasPencil(PencilType::Fire), LoadoutState::Has);
    EXPECT_EQ(player.HasPencil(PencilType::Wind), LoadoutState::None);
    EXPECT_EQ(player.currencyManager->Balance(CurrencyType::IK), 7);
    EXPECT_EQ(player.CurrentStage(), "Level_1x2");
}

// Each file in turn is damaged in each way. Nothing is lost, and what was there can still be looked at.
TEST_F(PlayersFiles, ADamagedFileLosesNothing) {
    namespace fs = std::filesystem;
    PlayAWhile();
    // The game has to be gone and the spare copies finished before the folder is copied, or the
    // copy could miss what a damaged file is restored from.
    loop.reset();
    Files::WaitForSpares();
    const std::string folder = Files::Folder(), whole = folder + "-whole";
    fs::copy(folder, whole, fs::copy_options::recursive);

    // Makes a damage that exchanges one text for another. Both texts are captured by value because
    // they are gone when it runs, and the file is read in full before opening it for writing
    // empties it.
    auto change = [](std::string from, std::string to) {
        return [=](const std::string& file) {
            std::string text = Replace(*Files::Read(file), from, to);
            std::ofstream(file) << text;
        };
    };
    using Damage = std::function<void(const std::string& file)>;
    // The keys serve twice: they name the case in a failure, and further down they tell these
    // damages from the exchanged words.
    const std::map<std::string, Damage> damages = {
        {"cut off", [](auto& file) { fs::resize_file(file, fs::file_size(file) / 2); }},
        {"empty", [](auto& file) { fs::resize_file(file, 0); }},
        {"noise", [](auto& file) { std::ofstream(file) << "\xFF{]noise"; }},
        {"gone", [](auto& file) { fs::remove(file); }},
        {"a folder",
         [](auto& file) {
             // The file has to go first, since a folder cannot be created under a name that is
             // taken.
             fs::remove(file);
             fs::create_directory(file);
         }},
        {"a link to the outside",
         [](auto& file) {
             // What the link leads to is not a record of the game, so following it must not pass
             // for reading the save.
             fs::remove(file);
             fs::create_symlink("/etc/passwd", file);
         }},
    };
    const std::string record = zoe + ".json",
                      picture = "SketchbookDrawings/user_data/player0/" + zoe + "/Zoe.png";
    // In these five the text stays well formed and only a word is wrong, so a parser alone does
    // not notice.
    std::vector<std::tuple<std::string, std::string, Damage>> cases = {
        {record, "names another picture", change("user_data", "usr_data")},
        {record, "names no picture", change("pngFile", "pngFil")},
        {"Inventory.json", "has a wrong id", change("\"RararadiDrawing\"", "\"RararadiDrawin\"")},
        {"Inventory.json", "has a wrong class", change("\"Drawing\"", "\"Drawin\"")},
        {"Inventory.json", "has a wrong instance", change(zoe, "Somebody")},
    };
    // Six files with six damages each make 36 cases, and with the five above 41.
    for (auto& file : std::vector<std::string>{"Inventory.json", "PlayerTitleData.json",
                                               "VirtualCurrencies.json", "Settings.json", record, picture})
        for (auto& [what, damage] : damages) cases.push_back({file, what, damage});

    for (auto& [file, what, damage] : cases) {
        SCOPED_TRACE(file + ": " + what);
        // The game must be ended and its spares written before the folder is removed, or it could
        // write into the fresh copy.
        loop.reset();
        Files::WaitForSpares();
        fs::remove_all(folder);
        fs::copy(whole, folder, fs::copy_options::recursive);
        damage(folder + "/" + file);

        auto& player = Start();
        EXPECT_EQ(player.HowManySketchbookDrawings(Type::Rararadi), 2);
        EXPECT_EQ(player.HowManySketchbookDrawings(Type::Pickaxe), 1);
        // If the damaged settings were not restored, HasProDraws would be forgotten and the
        // ready-made heroes would appear here.
        EXPECT_EQ(player.HowManySketchbookDrawings(Type::RararadiPro), 0) << "the settings remember them";
        EXPECT_EQ(PictureOf(player, Type::Rararadi, "Zoe"), RED);
        EXPECT_EQ(player.currencyManager->Balance(CurrencyType::IK), 7);
        EXPECT_EQ(player.CurrentStage(), "Level_1x2");
        EXPECT_EQ(SelectedHero(player), "Zoe");
        EXPECT_EQ(player.HasPencil(PencilType::Fire), LoadoutState::Has);
        // Something is set aside only where an unreadable thing stood in the file's place: not
        // when the file was gone, and not for the exchanged words, which are no keys of damages.
        // The link is asked for separately because is_symlink looks at the link itself and not at
        // what it leads to.
        bool wasSomething = damages.contains(what) && what != "gone";
        EXPECT_EQ(Files::Exists(file + ".broken-1") || fs::is_symlink(folder + "/" + file + ".broken-1"),
                  wasSomething);
    }
    fs::remove_all(whole);
}

// Killed at many moments of drawing and saving: every drawing that was finished is there, with its picture.
TEST_F(PlayersFiles, AKillWhileSavingLosesNothingThatWasSaved) {
    PlayAWhile();
    // The first number runs from 1 to 4 twice while the second grows from 0 to 280, so moment 5
    // gives 2 and 200. The loop does not restore the folder, so later rounds build on what the
    // killed games left.
    for (int moment = 0; moment < 8; moment++) {
        loop.reset();
        int finished = KillAfter(moment % 4 + 1, moment * 40, [&](auto& report) {
            auto& player = Start();
            // Endless on purpose: only the kill stops it. A number is reported after
            // SaveNewDrawing has returned, so a drawing cut off halfway is not demanded below.
            for (int i = 0;; i++) {
                player.SaveNewDrawing(Draw(DrawingType::Tree, Format("Tree{0}", i), RED));
                report(i);
            }
        });

        auto& player = Start();
        for (int i = 0; i <= finished; i++)
            EXPECT_EQ(PictureOf(player, Type::Tree, Format("Tree{0}", i)), RED)
                << "killed at moment " << moment;
        EXPECT_EQ(SelectedHero(player), "Zoe");
        EXPECT_EQ(player.currencyManager->Balance(CurrencyType::IK), 7);
    }
}
