/*
 * Measures how much longer the longest frame after a save becomes once the player is logged in to
 * the service. One run fills a temporary folder with a player, times the frames while offline,
 * gives the login time to happen and then times the same frames again. Both results are kept in
 * longestFrame, and the Excess at the end reads their difference, so it means something only after
 * the benchmark has run. hasExchanged records whether an exchange was seen in the second
 * measurement; without one the run is reported as an error.
 */
#include <algorithm>
#include <chrono>
#include <filesystem>
#include <limits>
#include <memory>
#include <thread>
#include <vector>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Text.h"
#include "engine/data/Files.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"

namespace {
constexpr int TREASURES = 240, DRAWINGS = 60, SAVES = 40;

struct {
    double offline = 0, loggedIn = 0;  // ms
} longestFrame;
// LongestFrame only ever sets it, so it has to be cleared by hand between the two measurements.
bool hasExchanged = false;

void MakePlayer() {
    auto& player = PlayerData::Instance();
    ItemInstances found;
    for (int i = 0; i < TREASURES; i++) {
        auto& item = found.emplace_back(std::make_shared<ItemInstance>());
        item->ItemClass = item->ItemId = "Treasure";
        item->ItemInstanceId = Format("Treasure{0}", i);
        item->CustomData = TextMap{{"LevelFound", "1x2"}, {"Treasure", "behind the tree"}};
    }
    player.AddPurchasedItemsToInventory(found);
    std::string picture = Texture(256, 256, Color::Red).EncodePng();
    for (int i = 0; i < DRAWINGS; i++) {
        auto drawing = std::make_shared<DrawingData>();
        drawing->type = DrawingType::Tree;
        drawing->name = Format("Tree {0}", i);
        // A drawing for which SavePNGFile returns false is left out of the player.
        if (drawing->SavePNGFile(picture)) player.SaveCopyDrawing(drawing);
    }
    for (int i = 0; i < 200; i++)
        PlayerTitleData::Instance().AddOrUpdatePlayerTitleData(Format("Seen{0}", i), "True");
    player.SavePlayerData();
}

// Of the seconds after a save in mid-play, in which an exchange with the account follows; in ms. After each
// save the same frames do the same work, and each counts with its own quickest time: whatever else the
// machine does only ever makes it longer.
double LongestFrame(Loop& loop) {
    using Clock = std::chrono::steady_clock;
    auto& player = PlayerData::Instance();
    // The largest double gives way to whatever the first save measures. 75 steps of 0.02 s cover
    // 1.5 s of game time after each save.
    std::vector<double> frames(75, std::numeric_limits<double>::max());
    for (int save = 0; save < SAVES; save++) {
        for (size_t frame = 0; frame < frames.size(); frame++) {
            auto start = Clock::now();
            // The purchase and the save lie within the measured time of frame 0, so what they cost
            // this thread counts for that frame.
            if (frame == 0) {
                player.currencyManager->PurchaseCurrency(1, CurrencyType::GM);
                // The padding differs from save to save: '0' for the first, 'W' (48 + 39) for the
                // last. No character in that range needs escaping in JSON.
                PlayerTitleData::Instance().UpdateLevelStateTitleData(
                    R"({"padding":")" + std::string(30'000, char('0' + save)) + "\"}");
                player.SavePlayerData();
            }
            loop.Step(0.02f);
            std::chrono::duration<double, std::milli> took = Clock::now() - start;
            frames[frame] = std::min(frames[frame], took.count());
            hasExchanged |= player.playerLogin->possessions.IsRunning();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // in which the disk works
        }
    }
    return *std::ranges::max_element(frames);
}

void SaveLoggedIn(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / "account-XXXXXX";
    // mkdtemp puts the real name over the X's in the string itself, so folder is also right for
    // remove_all at the end.
    Files::SetFolder(mkdtemp(folder.data()));
    for (auto _ : state) {
        Loop loop;
        PlayerData::Instance();
        PlayerTitleData::Instance().OfflineLogin();
        MakePlayer();
        longestFrame.offline = LongestFrame(loop);
        PlayerData::Instance().playerLogin->WhenLoggedInToService([] {});
        // Ten seconds of game time for the login, none of it measured.
        for (int frame = 0; frame < 500; frame++) loop.Step(0.02f);
        hasExchanged = false;
        longestFrame.loggedIn = LongestFrame(loop);
        if (!hasExchanged) state.SkipWithError("nothing went to the account");
    }
    state.counters["offline, ms"] = longestFrame.offline;
    state.counters["logged in, ms"] = longestFrame.loggedIn;
    Files::WaitForSpares();
    std::filesystem::remove_all(folder);
}
}  // namespace

BENCHMARK(SaveLoggedIn)->Iterations(1)->Repetitions(1)->Unit(benchmark::kMillisecond);
// A lambda, so that the fields are read when it is called and not while statics are set up, when
// both are still 0.
static const Excess ACCOUNT("The longest frame after a save, logged in", "ms", 1,
                            [] { return longestFrame.loggedIn - longestFrame.offline; });
