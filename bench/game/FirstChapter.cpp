#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <map>
#include <utility>

#include "bench/Ratio.h"
#include "engine/core/Loop.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/render/Stage.h"
#include "engine/terrain/Cutout.h"
#include "engine/walkthrough/Walkthrough.h"
#include "game/appflow/GameScreen.h"
#include "game/appflow/LevelLoader.h"
#include "game/backend/PlayerTitleData.h"

// The walkthroughs of the first chapter are played, and every frame of its stages is timed: all that the game
// does, up to the finished list of what to draw. The list is never handed to the graphics driver.
namespace {

constexpr double FRAME_BUDGET = 16.7 / 10;  // milliseconds

struct TimedFrame {
    double milliseconds;
    std::string line;  // of the walkthrough
};
using FramesByStage = std::map<std::string, std::vector<TimedFrame>>;
FramesByStage framesByStage;

// Of this thread alone, so that a busy machine matters little.
double WorkedMilliseconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}

// Not the sketchbook's desk, which has the driver paint its page; nor a change of scenes, which loads ahead.
bool IsStageInPlay() {
    auto loader = LevelLoader::Instance();
    auto screen = GameScreen::Instance();
    if (!Scenes::Active().name.starts_with("Level_1x") || !loader || !loader->ready) return false;
    return screen && !screen->tryingToLoad && !Find::ByName("Sketch");
}

// As other threads do when a picture is painted for the first time, long before somebody taps it.
void ReadWhatIsSeen() {
    for (Renderer* renderer : Renderer::All())
        if (auto drawing = dynamic_cast<Cutout*>(renderer); drawing && drawing->sprite)
            drawing->sprite->texture->InkAt({0, 0});
}

void TimeFrame(float seconds, const std::string& line) {
    bool wasInPlay = IsStageInPlay();
    double start = WorkedMilliseconds();
    Loop::Get().Step(seconds);
    Stage::Get().DrawScreen();
    double worked = WorkedMilliseconds() - start;
    if (wasInPlay && IsStageInPlay()) framesByStage[Scenes::Active().name].push_back({worked, line});
    ReadWhatIsSeen();
}

void PlayTimed(const Sitting& sitting, const std::string& folder) {
    Random::Seed(1);
    Loop loop;
    auto scene = std::ranges::find(sitting.switches, "--scene");
    if (scene == sitting.switches.end()) {
        Scenes::Load("Launcher");
    } else {
        Resources::Load<Template>("Prefabs/Device")->Instantiate();
        PlayerTitleData::Instance().OfflineLogin();
        Scenes::Load(scene[1]);
    }
    std::string playing;
    Walkthrough walkthrough({folder, "Player", [&](float seconds) { TimeFrame(seconds, playing); }});
    for (const ScriptLine& line : sitting.lines) {
        playing = line.Place() + ": " + line.Text();
        if (line.Peek() != "picture") walkthrough.Play({line});
    }
    loop.Quit();
    loop.Step(0);
    PlayerTitleData::Instance().SavePlayerTitleData(false);
}

void Report(const std::string& stage, std::vector<TimedFrame>& frames) {
    constexpr size_t NAMED = 8;
    std::ranges::sort(frames, std::greater(), &TimedFrame::milliseconds);
    auto over = std::ranges::count_if(frames, [](auto& frame) { return frame.milliseconds > FRAME_BUDGET; });
    std::printf("%s: %zu frames, %td over the budget; half within %.2f ms, 99 in 100 within %.2f ms\n",
                stage.c_str(), frames.size(), over, frames[frames.size() / 2].milliseconds,
                frames[frames.size() / 100].milliseconds);
    for (size_t i = 0; i < std::min(NAMED, frames.size()); i++)
        std::printf("  %6.2f ms  %s\n", frames[i].milliseconds, frames[i].line.c_str());
}

FramesByStage PlayOnce() {
    std::string folder = std::filesystem::temp_directory_path() / "chapter-XXXXXX";
    Files::SetFolder(mkdtemp(folder.data()));
    for (std::string name : {"Prologue", "Level_1x1", "Level_1x2", "Level_1x3"})
        for (const Sitting& sitting : Script::Read(WALKTHROUGH_FOLDER "/" + name + ".txt").sittings)
            PlayTimed(sitting, folder);
    Files::WaitForSpares();
    std::filesystem::remove_all(folder);
    return std::exchange(framesByStage, {});
}

// With the same seed each time, and each frame counts as its quickest playing: a hiccup of the machine does
// not hit the same one again and again.
void PlayFirstChapter(benchmark::State& state) {
    constexpr int PLAYINGS = 5;
    for (auto _ : state) {
        FramesByStage quickest = PlayOnce();
        for (int playing = 1; playing < PLAYINGS; playing++)
            for (auto& [stage, frames] : PlayOnce()) {
                auto& before = quickest[stage];
                for (size_t i = 0; i < std::min(frames.size(), before.size()); i++)
                    if (frames[i].line == before[i].line)
                        before[i].milliseconds = std::min(before[i].milliseconds, frames[i].milliseconds);
            }
        for (auto& [stage, frames] : quickest) Report(stage, frames);
        framesByStage = std::move(quickest);
    }
}

double BusiestFrame() {
    double busiest = 0;
    for (auto& [stage, frames] : framesByStage) busiest = std::max(busiest, frames.front().milliseconds);
    return busiest;
}

}  // namespace

BENCHMARK(PlayFirstChapter)->Iterations(1)->Repetitions(1)->Unit(benchmark::kSecond);
static const Excess BUSIEST_FRAME("The busiest frame of the first chapter", "ms", FRAME_BUDGET, BusiestFrame);
