/*
 * Times how long a text takes to be read into the game's records and written out again, and how
 * long nlohmann's ordered_json needs for it. The game's own writer makes the text before the
 * timing starts, once for an inventory and once for a drawing. Repeat also makes sure that the
 * records lose nothing on the way, as a reader that skips fields would win unfairly.
 */
#include <nlohmann/json.hpp>

#include "bench/Ratio.h"
#include "engine/core/Reflection.h"
#include "engine/core/Text.h"
#include "game/drawing/LineData.h"
#include "game/foundation/GameJson.h"

// Reading and writing the player's records, against the JSON library alone doing the same with the same text.
static const Ratio INVENTORY("An inventory of 10,000 items", "Inventory", "InventoryBare", 1.2);
static const Ratio DRAWING("A drawing of 10,000 points", "Drawing", "DrawingBare", 1.2);

static std::string InventoryText() {
    ItemInstances items;
    for (int i = 0; i < 10'000; i++) {
        ItemInstance item;
        item.ItemId = "PickaxeDrawing";
        item.ItemClass = "Drawing";
        // Counting from 1,000,000 keeps the number at seven digits, so the ids are all equally
        // long.
        item.ItemInstanceId = Format("5F3A{0}", 1'000'000 + i);
        item.CatalogVersion = "1.0.0";
        item.DisplayName = "A pickaxe";
        item.CustomData = {{"LevelFound", "1x2"},
                           {"CDNFile", "user_data/player0/5F3A/pickaxe.png"},
                           {"lastModified", "2024-03-01T10:20:30.123Z"}};
        // The last field runs from 0 to 999 and then starts over, so neighbouring items differ in
        // their dates.
        item.PurchaseDate = DateTime({2024, 3, 1, 10, 20, 30, i % 1000});
        item.Expiration = DateTime({2030, 1, 1});
        item.RemainingUses = 1;
        items.push_back(std::make_shared<ItemInstance>(item));
    }
    return GameJson::SerializeObject(items);
}

static std::string DrawingText() {
    LineData line;
    // Gives numbers with several decimals and of both signs: x climbs to about 130, y falls from 5
    // to about -2.
    for (int i = 0; i < 10'000; i++) line.points.push_back({i * 0.013f, 5 - i * 0.0007f, 0});
    return WriteRecord(line);
}

template <class F>
static void Repeat(benchmark::State& state, const std::string& text, F readAndWrite) {
    // Tried once before the timing, and compared character by character: even another order of the
    // members or another way to write a number counts as a failure.
    if (readAndWrite(text) != text) return state.SkipWithError("it does not come back as it was");
    for (auto _ : state) benchmark::DoNotOptimize(readAndWrite(text));
}

static void RepeatBare(benchmark::State& state, const std::string& text) {
    // The ordered kind keeps the members as they were read, where plain nlohmann::json would sort
    // them by key.
    for (auto _ : state) benchmark::DoNotOptimize(nlohmann::ordered_json::parse(text).dump());
}

static void Inventory(benchmark::State& state) {
    Repeat(state, InventoryText(),
           [](auto& text) { return GameJson::SerializeObject(GameJson::DeserializeInventory(text)); });
}
static void InventoryBare(benchmark::State& state) { RepeatBare(state, InventoryText()); }

static void Drawing(benchmark::State& state) {
    Repeat(state, DrawingText(), [](auto& text) {
        // A new record each time, so that no points of an earlier reading are left in it.
        LineData line;
        ReadRecord(text, line);
        return WriteRecord(line);
    });
}
static void DrawingBare(benchmark::State& state) { RepeatBare(state, DrawingText()); }

BENCHMARK(Inventory)->Unit(benchmark::kMillisecond);
BENCHMARK(InventoryBare)->Unit(benchmark::kMillisecond);
BENCHMARK(Drawing)->Unit(benchmark::kMillisecond);
BENCHMARK(DrawingBare)->Unit(benchmark::kMillisecond);
