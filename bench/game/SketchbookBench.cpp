/*
 * Times the opening of a sketchbook with many drawings and with few, to show whether the cost
 * grows with the whole book. OpenSketchbook fills a temporary folder with copies of one picture;
 * each run then closes the book, drops the pictures and opens it again, and just the opening is
 * timed.
 */
#include <filesystem>

#include "bench/Ratio.h"
#include "engine/core/Template.h"
#include "engine/data/Files.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayerTitleData.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/PlayerData.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"

// From the tap until every picture in view is there, none of which has been read before.
static void OpenSketchbook(benchmark::State& state, int drawings) {
    constexpr int FRAMES = 15;
    std::string folder = std::filesystem::temp_directory_path() / "book-XXXXXX";
    // mkdtemp writes the real name over the X's in place, so from here on folder names the new
    // directory.
    Files::SetFolder(mkdtemp(folder.data()));
    {
        // Ends with this block, before the folder is removed.
        Loop loop;
        auto& player = PlayerData::Instance();
        PlayerTitleData::Instance().OfflineLogin();
        std::string picture = Resources::Load<Texture>("RararadiPro/Pip")->EncodePng();
        for (int i = 0; i < drawings; i++) {
            auto drawing = std::make_shared<DrawingData>();
            drawing->type = DrawingType::Rararadi;
            drawing->name = "Hero" + ToText(i);
            if (!drawing->SavePNGFile(picture) || !player.SaveNewDrawing(drawing))
                state.SkipWithError("no room");
        }
        Resources::Load<Template>("Interface/Sketchbook")->Instantiate();
        auto book = SketchbookMenu::Instance();

        for (auto _ : state) {
            state.PauseTiming();
            book->ToggleActive(false);
            // 1.5 seconds of game time, for the book to finish closing.
            for (int i = 0; i < FRAMES; i++) loop.Step(0.1f);
            for (auto& drawing : player.GetSketchbookDrawings(SketchbookDrawingType::Rararadi))
                drawing->sprite = nullptr;
            // After the sprites are dropped and while the book is closed, so that the entries let
            // go of the old pictures outside the timed part.
            for (auto& entry : Find::All<BlueprintGridEntry>()) entry->Refresh(false);
            state.ResumeTiming();
            book->ToggleActive(true);
            for (int i = 0; i < FRAMES; i++) loop.Step(0.02f);
        }
    }
    Files::WaitForSpares();

    std::filesystem::remove_all(folder);
}

static void OpenFullSketchbook(benchmark::State& state) { OpenSketchbook(state, 300); }
static void OpenThinSketchbook(benchmark::State& state) { OpenSketchbook(state, 12); }
// A fixed count keeps the library from calling the function again, and saving all the drawings
// anew, just to find one.
BENCHMARK(OpenFullSketchbook)->Iterations(3)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenThinSketchbook)->Iterations(3)->Unit(benchmark::kMillisecond);

// 300 is 25 times 12, so a cost in step with the book's size would lie far above 1.5.
static const Ratio OPENING_THE_BOOK("Opening a sketchbook of 300 drawings against one of 12",
                                    "OpenFullSketchbook", "OpenThinSketchbook", 1.5);
