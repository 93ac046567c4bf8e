/*
 * Measures loading a large player from its files, and saving a change to it. LongPlayed writes
 * that player into a temporary folder, and UseLongPlayed makes it at the first call and points
 * Files to it, so a benchmark has to call that before it touches a file. Loading is compared with
 * merely reading and parsing the same files, saving with the fixed length of a frame.
 */
#include <filesystem>

#include "bench/Ratio.h"
#include "engine/core/Error.h"
#include "engine/core/Loop.h"
#include "engine/core/Text.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

// A player of many hours: 2,000 items, 300 of them drawings with a file each.
static const Ratio LOAD("Loading a player of 2,000 items", "LoadPlayer", "ReadAndParse", 2);
static const Ratio SAVE("A save within a frame of 1/60 s", "SaveInFrame", "WholeFrame", 0.5);

namespace {
// Stops everything at the first failed write, so that nothing is measured with half a player.
void Require(bool written) {
    if (!written) throw Error("the player cannot be written");
}

struct LongPlayed {
    std::string folder = std::filesystem::temp_directory_path() / "player-XXXXXX";
    // The constructor writes these three by their index, so their order matters. The 300 drawings
    // add their files behind them, and ReadAndParse then goes through all 303.
    std::vector<std::string> files = {"Inventory.json", "PlayerTitleData.json", "VirtualCurrencies.json"};

    LongPlayed() {
        folder = mkdtemp(folder.data());
        Files::SetFolder(folder);
        Settings::SetInteger("HasProDraws", 1);
        Settings::Save();
        ItemInstances items;
        for (int i = 0; i < 2000; i++) {
            auto item = std::make_shared<ItemInstance>();
            bool drawn = i < 300;
            item->ItemClass = drawn ? "Drawing" : "Treasure";
            item->ItemId = drawn ? "TreeDrawing" : "Treasure";
            // The index makes each id unique, as in TreeDrawing0 or Treasure300. For a drawing it
            // also names the file.
            item->ItemInstanceId = Format("{0}{1}", item->ItemId, i);
            item->CatalogVersion = "1.0";
            item->CustomData = TextMap{{"LevelFound", "1x2"}, {"Treasure", "behind the tree"}};
            items.push_back(item);
            // The rest of the loop is for the first 300 items only.
            if (!drawn) continue;
            DrawingData drawing;
            drawing.type = DrawingType::Tree;
            drawing.name = Format("Tree {0}", i);
            drawing.pngFileName = Format("user_data/player0/{0}/Tree {1}.png", item->ItemInstanceId, i);
            files.push_back(item->ItemInstanceId + ".json");
            Require(Files::WriteQuickly(files.back(), GameJson::SerializeObject(drawing)));
        }
        TextMap values;
        for (int i = 0; i < 300; i++) values[Format("SeenCutSceneFlyThrough_1x1_{0}", i)] = "True";
        values["LevelState"] = R"({"padding":")" + std::string(50'000, 'x') + "\"}";
        Require(Files::WriteQuickly(files[0], GameJson::SerializeObject(items)));
        Require(Files::WriteQuickly(files[1], GameJson::SerializeObject(values)));
        Require(Files::Write(files[2], GameJson::SerializeObject(CurrencyBalances{{CurrencyType::IK, 5}})));
    }
    ~LongPlayed() { std::filesystem::remove_all(folder); }
};
// Written once, and settled: a disk that is still busy with 300 new files slows whichever side runs first.
const LongPlayed& UseLongPlayed() {
    // Built at the first call and destroyed when the process ends, which is when the folder is
    // removed.
    static const LongPlayed device;
    // The folder holds for the whole process, so it is set at each call, in case another benchmark
    // has chosen its own since.
    Files::SetFolder(device.folder);
    return device;
}
}  // namespace

static void LoadPlayer(benchmark::State& state) {
    UseLongPlayed();
    for (auto _ : state) {
        state.PauseTiming();
        auto loop = std::make_unique<Loop>();
        // Fetched anew under each loop and not used after loop.reset(), so no reference is carried
        // from one iteration to the next.
        auto& player = PlayerData::Instance();
        state.ResumeTiming();
        player.LoadPlayerData();
        state.PauseTiming();
        // As many as LongPlayed writes, all of them trees; the two numbers have to change
        // together. The check runs while the timing is paused.
        if (player.HowManySketchbookDrawings(SketchbookDrawingType::Tree) != 300)
            state.SkipWithError("not everything was loaded");
        loop.reset();
        state.ResumeTiming();
    }
}

static void ReadAndParse(benchmark::State& state) {
    auto& device = UseLongPlayed();
    // The parsed values are used for nothing, and DoNotOptimize keeps the compiler from leaving
    // them out.
    for (auto _ : state)
        for (auto& file : device.files) benchmark::DoNotOptimize(Json::Parse(*Files::Read(file)));
}

static void SaveInFrame(benchmark::State& state) {
    UseLongPlayed();
    Loop loop;
    PlayerData::Instance().LoadPlayerData();
    int stage = 1;
    // The stage is a new one each time (Level_1x1, Level_1x2 and so on), so each save has a
    // changed value to write.
    for (auto _ : state) {
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData("currentStage",
                                                               Format("Level_1x{0}", stage++));
        PlayerTitleData::Instance().SavePlayerTitleData(false);
    }
    // After the loop, so the waiting is not counted as part of a save.
    Files::WaitForSpares();
}

static void WholeFrame(benchmark::State& state) {
    // Does nothing and reports the 16.7 ms of a frame as its time.
    for (auto _ : state) state.SetIterationTime(1 / 60.0);
}

// Many single runs: on a busy machine one of them gets through undisturbed, which no half second does.
BENCHMARK(LoadPlayer)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(40);
BENCHMARK(ReadAndParse)->Unit(benchmark::kMillisecond)->Iterations(1)->Repetitions(40);
BENCHMARK(SaveInFrame)->Unit(benchmark::kMillisecond);
BENCHMARK(WholeFrame)->UseManualTime()->Unit(benchmark::kMillisecond);
