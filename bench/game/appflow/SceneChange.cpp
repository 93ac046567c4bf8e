#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "bench/Ratio.h"
#include "engine/core/Memory.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/render/Camera.h"
#include "engine/terrain/Terrain.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LevelLoader.h"
#include "game/backend/PlayerTitleData.h"

namespace {

constexpr double WAITS = 0.5 + 0.5 + 0.25 + 0.1;  // seconds that a change spends on purpose
constexpr double FRAME = 1 / 60.0;
constexpr int CHANGES = 20;

struct {
    double longestChange = 0, longestFrame = 0;  // seconds
    double growth = 0;                           // of the process, from the second change to the last
} measured;

// Without what was freed, of which more or less may have gone back by now.
double PagesInUse() {
    Memory::GiveBackFree();
    double all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident;
}

// What a player waits for: a frame of the display, or the work when that takes longer.
double ShowFrame(Loop& loop, double lastFrame) {
    using Clock = std::chrono::steady_clock;
    auto start = Clock::now();
    loop.Step(float(lastFrame));
    std::vector<const PlacedMesh*> seen;
    if (auto terrain = Terrain::Active(); terrain && Camera::Main()) terrain->Offer(*Camera::Main(), seen);
    std::this_thread::sleep_until(start + std::chrono::duration<double>(FRAME));
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Between the village and the playground, until all in it is ready and its terrain painted; without the
// graphics side.
void ChangeScenes(benchmark::State& state) {
    std::string folder = std::filesystem::temp_directory_path() / "changes-XXXXXX";
    Files::SetFolder(mkdtemp(folder.data()));
    double allChanges = 0;
    for (auto _ : state) {
        Loop loop;
        Resources::Load<Template>("Prefabs/Device")->Instantiate();
        PlayerTitleData::Instance().OfflineLogin();
        Scenes::Load("Level_9x1");
        ShowFrame(loop, FRAME);  // this one came without a change, and is painted now
        double afterSecond = 0;
        for (int change = 1; change <= CHANGES; change++) {
            for (int frame = 0; frame < 300; frame++) loop.Step(FRAME);
            std::string target = change % 2 ? "PlayerHub" : "Level_9x1";
            GameScreen::Instance()->LoadSceneByDefaults(target);
            double seconds = 0, frame = FRAME;
            while (Scenes::Active().name != target || !LevelLoader::Instance()->ready) {
                frame = ShowFrame(loop, frame);
                measured.longestFrame = std::max(measured.longestFrame, frame);
                seconds += frame;
            }
            measured.longestChange = std::max(measured.longestChange, seconds);
            allChanges += seconds;
            if (change == 2) afterSecond = PagesInUse();
        }
        measured.growth = PagesInUse() / afterSecond;
    }
    state.counters["longest frame, ms"] = measured.longestFrame * 1000;
    state.counters["mean change, x waits"] = allChanges / CHANGES / WAITS;
    Files::WaitForSpares();
    std::filesystem::remove_all(folder);
}

}  // namespace

BENCHMARK(ChangeScenes)->Iterations(1)->Repetitions(1)->Unit(benchmark::kMillisecond);
static const Excess CHANGE_TIME("The longest scene change", "x its waits", 1.2,
                                [] { return measured.longestChange / WAITS; });
static const Excess CHANGE_GROWTH("The process after 20 scene changes", "x that after 2", 1.1,
                                  [] { return measured.growth; });
