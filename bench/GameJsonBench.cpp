/*
 * Times the game's own reading and writing of two large JSON texts, an inventory and a drawn line,
 * against a parse and dump by the JSON library. Compare gets one function that makes the text and
 * one that makes the round trip. It checks that the trip gives back the identical text, lets the
 * benchmark loop run, and then takes its own times of both ways for the ratio it reports.
 */
#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdio>
#include <functional>
#include <nlohmann/json.hpp>

#include "engine/core/Reflection.h"
#include "engine/core/Text.h"
#include "game/drawing/LineData.h"
#include "game/foundation/GameJson.h"

// How much longer the game's own records take than the JSON library alone needs for the same text. Both read
// and write it; at most 1.2 times is what we allow ourselves.

static std::string ReadAndWriteByLibrary(const std::string& text) {
    // The ordered variant keeps the keys as they stand in the text; plain json would sort them.
    return nlohmann::ordered_json::parse(text).dump();
}

static std::string Inventory() {
    ItemInstances items;
    for (int i = 0; i < 10'000; i++) {
        ItemInstance item;
        item.ItemId = "PickaxeDrawing";
        item.ItemClass = "Drawing";
        item.ItemInstanceId = Format("5F3A{0}", 1'000'000 + i);
        item.CatalogVersion = "1.0.0";
        item.DisplayName = "A pickaxe";
        item.CustomData = {{"LevelFound", "1x2"},
                           {"CDNFile", "user_data/player0/5F3A/pickaxe.png"},
                           {"lastModified", "2024-03-01T10:20:30.123Z"}};
        // The last field runs from 0 to 999, so that item 1,234 gets 234 and neighbouring dates
        // differ.
        item.PurchaseDate = DateTime({2024, 3, 1, 10, 20, 30, i % 1000});
        item.Expiration = DateTime({2030, 1, 1});
        item.RemainingUses = 1;
        items.push_back(std::make_shared<ItemInstance>(item));
    }
    return GameJson::SerializeObject(items);
}

static std::string Drawing() {
    LineData line;
    // The points run from (0, 5) to about (129.99, -2), which gives numbers with many digits to
    // write and read.
    for (int i = 0; i < 10'000; i++) line.points.push_back({i * 0.013f, 5 - i * 0.0007f, 0});
    return WriteRecord(line);
}

static std::string ReadAndWriteInventory(const std::string& text) {
    return GameJson::SerializeObject(GameJson::DeserializeInventory(text));
}

static std::string ReadAndWriteDrawing(const std::string& text) {
    LineData line;
    ReadRecord(text, line);
    return WriteRecord(line);
}

using Trip = std::string (*)(const std::string&);

// Returns the shortest of the given number of runs, in seconds. The start value of 1e9 only has to
// be longer than a run can take.
static double BestOf(Trip trip, const std::string& text, int rounds) {
    double best = 1e9;
    while (rounds-- > 0) {
        auto start = std::chrono::steady_clock::now();
        benchmark::DoNotOptimize(trip(text));
        best =
            std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

static void Compare(benchmark::State& state, const char* what, std::string (*make)(), Trip ours) {
    std::string text = make();
    // A trip that lost something would have less to do and look fast, so a differing text ends the
    // benchmark before anything is timed.
    if (ours(text) != text) return state.SkipWithError("it does not come back as it was");
    for (auto _ : state) benchmark::DoNotOptimize(ours(text));
    // The ratio rests on these times and not on the loop above, so that both ways are measured
    // alike, by the best of 20 runs.
    double mine = BestOf(ours, text, 20), library = BestOf(ReadAndWriteByLibrary, text, 20);
    state.counters["ratio"] = mine / library;
    std::printf("%s: %.2f times the JSON library alone (%.1f against %.1f ms)\n", what, mine / library,
                mine * 1e3, library * 1e3);
}

static void InventoryOf10000Items(benchmark::State& state) {
    Compare(state, "inventory of 10,000 items", Inventory, ReadAndWriteInventory);
}
static void DrawingOf10000Points(benchmark::State& state) {
    Compare(state, "drawing of 10,000 points", Drawing, ReadAndWriteDrawing);
}
BENCHMARK(InventoryOf10000Items)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK(DrawingOf10000Points)->Iterations(20)->Unit(benchmark::kMillisecond);
BENCHMARK_MAIN();
