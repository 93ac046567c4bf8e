/*
 * Sets up the sketchbook and its drawing desk for tests and offers the player's moves on them.
 * Open starts the game, lets the test prepare data, then builds the book and finds its two
 * controllers; the other helpers need that to have happened. A test typically goes from Edit
 * through Stroke to Keep, and reads the result with Selected, Owned or Entry. A second Open plays
 * the next start and finds what the first one stored.
 */
#pragma once

#include "engine/core/Template.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/InputField.h"
#include "game/appflow/GameScreen.h"
#include "game/drawing/DrawCanvas.h"
#include "game/drawing/DrawingManager.h"
#include "game/gameplay_ui/DialogController.h"
#include "game/hero/Inputs.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/LocalizationData.h"
#include "game/sketchbook/SketchbookController.h"
#include "game/sketchbook/SketchbookMenu.h"
#include "game/sketchbook/grid/BlueprintGridEntry.h"
#include "game/sketchbook/grid/BlueprintSketchbookGridPage.h"
#include "game/sketchbook/spreads/SketchbookSpreadBlueprint.h"
#include "tests/support/Complaints.h"
#include "tests/support/PlayersDevice.h"

// The real book and its drawing mode, without a level.
struct OpenBook : PlayersDevice {
    using Kind = SketchbookDrawingType;
    using Names = std::vector<std::string>;

    // Both are looked up again by Open, so they belong to the latest start.
    Ref<SketchbookMenu> book;
    Ref<SketchbookController> desk;

    void Wait() {  // for everything that moves; long frames, since each one draws
        for (int i = 0; i < 4; i++) loop->Step(0.2f);
    }
    // The next start of the game.
    void Open(const std::function<void()>& beforeTheBook = [] {}) {
        Start();
        // Runs with the game started but no book yet, so drawings stored here are there when the
        // book fills its pages.
        beforeTheBook();
        auto game = SceneObject::Create("Game");
        game->AddComponent<LocalizationData>();
        game->AddComponent<Inputs>();
        game->AddComponent<DrawingManager>();
        game->AddComponent<GameScreen>()->dialogController = game->AddComponent<DialogController>();
        Resources::Load<Template>("Prefabs/Sound")->Instantiate();
        Resources::Load<Template>("Interface/Sketchbook")->Instantiate();
        // The two exist once the prefab has been instantiated, so they are fetched after it.
        book = SketchbookMenu::Instance();
        desk = SketchbookController::Instance();
        Wait();
    }
    // Stores a drawing without using the desk. Its picture has 8 x 8 = 64 pixels, a count the
    // tests use to recognize it untouched.
    static std::shared_ptr<DrawingData> Own(DrawingType type, const std::string& name) {
        auto drawing = std::make_shared<DrawingData>();
        drawing->type = type;
        drawing->name = name;
        // The last letter of the name gives the shade of red, so "Bo" and "Plain" get different
        // pictures. The name must therefore not be empty.
        EXPECT_TRUE(drawing->SavePNGFile(Texture(8, 8, Color32(uint8_t(name.back()), 0, 0)).EncodePng()));
        EXPECT_TRUE(PlayerData::Instance().SaveNewDrawing(drawing));
        return drawing;
    }
    static std::shared_ptr<DrawingData> Selected(Kind kind = Kind::Rararadi) {
        std::shared_ptr<DrawingData> drawing;
        return PlayerData::Instance().GetSelectedData(kind, drawing) ? drawing : nullptr;
    }
    static Names Owned(DrawingType type = DrawingType::Rararadi) {
        return PlayerData::Instance().GetDrawingNames(type);
    }

    Ref<BlueprintSketchbookGridPage> Page(Kind kind = Kind::Rararadi) {
        return book->SketchesSpread()->GetSketchbookPage(kind);
    }
    // Gives the first entry of that name, or an empty reference if the page has none.
    Ref<BlueprintGridEntry> Entry(const std::string& name, Kind kind = Kind::Rararadi) {  // "": an empty slot
        for (auto& entry : Page(kind)->BlueprintEntries())
            if (entry->drawing->name == name) return entry;
        return {};
    }
    void ShowPage(Kind kind = Kind::Rararadi) {
        book->ToggleActive(true);
        book->SketchesSpread()->SetupPageBySketchDrawingType(kind);
        Wait();
    }
    void Tap(const std::string& name, Kind kind = Kind::Rararadi) { Entry(name, kind)->onClick.Raise(); }
    // Tapping an empty slot already starts a new drawing; a stored one is merely chosen by the tap
    // and needs the edit button as well.
    void Edit(const std::string& name, Kind kind = Kind::Rararadi) {
        ShowPage(kind);
        Tap(name, kind);
        if (!name.empty()) book->OnClickEditSketchButton();
        Wait();
    }
    // Three points make four events: down, two moves, and an up that repeats the last point. At
    // least one point is needed.
    void Stroke(std::vector<Vector2> way) {
        for (size_t i = 0; i <= way.size(); i++) {
            using Happening = Input::Happening;
            auto kind = i == 0           ? Happening::TouchDown
                        : i < way.size() ? Happening::TouchMove
                                         : Happening::TouchUp;
            Input::Feed({.kind = kind, .position = way[std::min(i, way.size() - 1)]});
            loop->Step(0.02f);
        }
    }
    // The desk may refuse, for instance an empty page or a name already in use, and then stays
    // open. That is not checked here.
    void Keep(const std::string& name) {
        desk->drawingName->SetValue(name);
        desk->OnClick_CompleteButton();
        Wait();
    }
    // Waits for the dialog to appear and presses the button with the given label in the newest
    // one. A failed ASSERT leaves just this helper; the test itself goes on.
    void Answer(const std::string& name) {
        Wait();
        ASSERT_TRUE(Dialogs::AnyOpen());
        auto dialog = Dialogs::All().back();
        auto& choices = dialog->Request().buttons;
        auto choice = std::ranges::find(choices, name, &DialogChoice::name);
        ASSERT_NE(choice, choices.end());
        // Buttons stand in the order of the choices in the request, so the position of the label
        // is also that of its button.
        dialog->buttons[choice - choices.begin()]->Click();
        Wait();
    }
};
