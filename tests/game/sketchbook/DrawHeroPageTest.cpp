/*
 * Plays the page on which the player draws a hero: drawing, naming, keeping, changing and erasing,
 * plus the colour picker, the repainting of stored pictures and the sounds. Strokes go in as touch
 * events and pass through the frame loop, so the page gets them as it would from a finger. Results
 * are read back from the stored picture file and the player data, often after a second Open that
 * stands for the next start of the game. Most checks count pixels by their alpha, since paper
 * without paint is stored as transparent.
 */
#include "game/sketchbook/DrawHeroPage.h"

#include "engine/core/Scene.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dialogs.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Text.h"
#include "game/audio/VolumeController.h"
#include "game/drawing/ColorPicker.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/TexturePainter.h"
#include "game/hero/RararadiDrawing.h"
#include "game/playerdata/DrawingData.h"
#include "game/sketchbook/BlueprintGridEntry.h"
#include "tests/support/Complaints.h"
#include "tests/support/FullDisk.h"
#include "tests/support/Listening.h"
#include "tests/support/PlayersDevice.h"

struct DrawHeroPageTest : PlayersDevice {
    Ref<DrawHeroPage> page;

    void Wait() {  // for everything that moves; long frames, since each one draws
        for (int i = 0; i < 4; i++) loop->Step(0.2f);
    }

    // Starts the game anew and loads the scene. Since page is looked up again here, a test may
    // call this twice and go on using it, but other references from before the call belong to the
    // earlier start.
    void Open() {
        Start();
        Scenes::Load("DrawHero");
        Wait();
        page = Find::First<DrawHeroPage>();
    }
    // Sends one event more than there are points: two points give a touch down at the first, a
    // move to the second and a touch up, again at the second. The list must hold at least one
    // point.
    void Stroke(std::vector<Vector2> way) {
        for (size_t i = 0; i <= way.size(); i++) {
            using Kind = Input::Happening::Kind;
            Kind kind = i == 0 ? Kind::TouchDown : i < way.size() ? Kind::TouchMove : Kind::TouchUp;
            Input::Feed({.kind = kind, .position = way[std::min(i, way.size() - 1)]});
            // A frame follows each event, so the points arrive one after the other and not all in
            // the same frame.
            loop->Step(0.02f);
        }
    }
    // Null when no hero is selected.
    std::shared_ptr<DrawingData> Selected() {
        std::shared_ptr<DrawingData> drawing;
        return PlayerData::Instance().GetSelectedData(SketchbookDrawingType::Rararadi, drawing) ? drawing
                                                                                                : nullptr;
    }
    // Goes the player's way: the name is asked for, filled in and confirmed. It does not check the
    // outcome, so the caller has to.
    void Keep(const char* name) {
        page->AskName();
        page->nameField->SetValue(name);
        page->Keep();
        Wait();
    }
};

TEST_F(DrawHeroPageTest, TheHeroIsKeptAndLives) {
    Open();
    EXPECT_TRUE(page->IsVisible());
    DrawingManager::instance->SetColor(Color::Red);
    page->SetThickness(1);
    Stroke({{400, 300}, {600, 300}, {600, 350}});
    Wait();
    Keep("Bo");

    Open();  // the next start
    // With a hero in store the page stays away, and the sign carries his name.
    EXPECT_FALSE(page->IsVisible());
    EXPECT_EQ(page->sign->text.Get(), "Bo");
    auto picture = Selected()->LoadTextureFromFile();
    ASSERT_TRUE(picture);
    std::map<uint32_t, int> colors;
    // Packs red, green, blue and alpha from the highest byte to the lowest: opaque red becomes
    // 0xff0000ff and an empty pixel 0. Just two colors also means that the edges of the stroke
    // hold no half-transparent or mixed pixels.
    for (Color32 pixel : picture->Pixels()) colors[pixel.r << 24 | pixel.g << 16 | pixel.b << 8 | pixel.a]++;
    EXPECT_EQ(colors.size(), 2u);  // exactly red, and nothing where the paper was white
    EXPECT_GT(colors[0xff0000ff], 10000);
    EXPECT_GT(colors[0], 900000);

    auto hero = Find::First<RararadiDrawing>();
    ASSERT_TRUE(hero && hero->ImageMesh());
    hero->distortion->SetCheerAnimation();
    // The cheer has to bend the mesh itself, so its vertices are compared across a wait.
    auto before = hero->ImageMesh()->mesh->vertices;
    Wait();
    EXPECT_NE(hero->ImageMesh()->mesh->vertices, before);
}

TEST_F(DrawHeroPageTest, ChangingAHeroLeavesTheOthersAlone) {
    Open();
    // There may be drawings from the start, so the counts below are relative to this one.
    size_t brought = PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Rararadi).size();
    Stroke({{400, 300}, {600, 300}});
    Keep("First");
    page->DrawNewHero();
    Wait();
    Stroke({{400, 500}, {600, 500}});
    // The drawing is stored here before it has its final name. Keeping it later must update that
    // same drawing; a further copy would make the count brought + 3.
    DrawingManager::instance->SaveCurrentSketchbookDrawing();  // as sharing does
    Wait();
    Stroke({{450, 300}, {450, 500}});
    Keep("Second");
    auto second = Selected();
    EXPECT_EQ(second->name, "Second");
    EXPECT_EQ(PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Rararadi).size(),
              brought + 2);
    auto painted = second->LoadTextureFromFile()->Pixels();

    page->ChangeHero();
    Wait();
    // The new stroke joins the two older lines. Alpha must grow in more than 1000 pixels and
    // shrink in none, which shows that the stored picture was painted on and not replaced.
    Stroke({{550, 300}, {550, 500}});
    Keep("Second");
    EXPECT_EQ(PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Rararadi).size(),
              brought + 2);
    auto changed = Selected()->LoadTextureFromFile()->Pixels();
    size_t more = 0, gone = 0;
    for (size_t i = 0; i < painted.size(); i++)
        more += changed[i].a > painted[i].a, gone += changed[i].a < painted[i].a;
    EXPECT_GT(more, 1000u);
    EXPECT_EQ(gone, 0u);

    // Opening and keeping without a stroke must give the same pixels, or a hero would change a
    // little whenever he is looked at.
    page->ChangeHero();  // only to look at it
    Wait();
    Keep("Second");
    EXPECT_TRUE(Selected()->LoadTextureFromFile()->Pixels() == changed);
}

TEST_F(DrawHeroPageTest, OnAFullDiskTheDrawingStaysOnThePage) {
    ExpectedErrors expected{"cannot be written"};
    Open();
    // Tries to keep the page on a full disk, then again with room, and returns how many pixels the
    // stored picture has painted. It runs once for a new hero and once for a changed one.
    auto keepWhenThereIsRoom = [&](const char* name) {
        // The hero's name is the player's too, so a failed attempt must leave this one as it was.
        std::string before = PlayerData::GetPlayerName();
        page->AskName();
        page->nameField->SetValue(name);
        {
            // The disk is full just inside these braces; the Keep further down finds room again.
            FullDisk full;
            page->Keep();
        }
        Wait();
        EXPECT_TRUE(page->IsVisible());
        EXPECT_TRUE(Dialogs::AnyOpen()) << "the player is told";
        EXPECT_EQ(PlayerData::GetPlayerName(), before);
        Dialogs::HideAll(true);
        // Nothing is drawn again before the second attempt, so the strokes must have stayed on the
        // page.
        Keep(name);
        Open();
        EXPECT_EQ(page->sign->text.Get(), name);
        auto pixels = Selected()->LoadTextureFromFile()->Pixels();
        return std::ranges::count_if(pixels, [](Color32 pixel) { return pixel.a > 0; });
    };
    Stroke({{400, 300}, {600, 300}});
    auto painted = keepWhenThereIsRoom("Bo");
    EXPECT_GT(painted, 1000);

    page->ChangeHero();
    Wait();
    Stroke({{400, 500}, {600, 500}});
    // The second line adds at least 1000 pixels to the first one's count. The hero was changed
    // under a new name, and still there is one drawing, not two.
    EXPECT_GT(keepWhenThereIsRoom("Sir Bo"), painted + 1000);
    EXPECT_EQ(PlayerData::Instance().HowManySketchbookDrawings(SketchbookDrawingType::Rararadi), 1);
}

TEST_F(DrawHeroPageTest, AnErasedPageIsNoHero) {
    Open();
    EXPECT_TRUE(page->hint->IsActive());
    Stroke({{400, 300}, {600, 300}});
    Wait();
    EXPECT_FALSE(page->hint->IsActive());
    // White erases. The stroke runs from 380 to 620, 20 beyond each end of the red line, so that
    // nothing is left at its rounded ends either.
    DrawingManager::instance->SetColor(Color::White);
    page->SetThickness(1);
    Stroke({{380, 300}, {620, 300}});
    Wait();
    // A page without paint gets no name card; the hint returns and the button is off.
    page->AskName();
    Wait();
    EXPECT_FALSE(page->nameCard->IsVisible());
    EXPECT_TRUE(page->hint->IsActive());
    EXPECT_FALSE(page->keep->interactable);

    DrawingManager::instance->SetColor(Color::Red);
    Stroke({{400, 300}, {600, 300}});
    Wait();
    page->AskName();
    Wait();
    // Both points are the same, so this is a tap: it closes the card and must leave no mark.
    Stroke({{40, 40}, {40, 40}});  // beside the card: not done yet
    Wait();
    EXPECT_FALSE(page->nameCard->IsVisible());
    Stroke({{400, 500}, {600, 500}});
    // The two are the red line drawn after the erasing and the one just made. The tap does not
    // count, nor do the strokes from before the page was empty.
    EXPECT_EQ(DrawingManager::instance->actionHistory.size(), 2u);
    // The name holds slashes and dots as a path would. It must appear unchanged on the sign, and
    // the picture must still be found.
    Keep("Sir Bo/../Bo");
    EXPECT_EQ(page->sign->text.Get(), "Sir Bo/../Bo");
    EXPECT_TRUE(Selected()->LoadTextureFromFile());
}

TEST_F(DrawHeroPageTest, ThePickerOffersWhatThePlayerOwns) {
    Open();
    auto picker = ColorPicker::instance;
    auto& values = PlayerTitleData::Instance();
    const char* key = PlayerTitleData::PlayerTitleData_Key_LastColorPicked;
    struct Case {
        const char* stored;
        ColorPaletteType palette;
        PalloColor color;
    };
    // A known color brings its own palette along; a word that is no color and "None" both end at
    // black in the black and white palette.
    for (auto& one : {Case{"Green", ColorPaletteType::Green, PalloColor::Green},
                      Case{"Nonsense", ColorPaletteType::BlackAndWhite, PalloColor::PaletteBlack},
                      Case{"None", ColorPaletteType::BlackAndWhite, PalloColor::PaletteBlack}}) {
        values.AddOrUpdatePlayerTitleData(key, one.stored);
        picker->SetPlayerDefaults();
        EXPECT_EQ(picker->PaletteType(), one.palette);
        EXPECT_EQ(picker->SelectedPalloColor(), one.color);
    }
    picker->SetPalette(ColorPaletteType::Special);  // nothing in it is the player's
    EXPECT_EQ(picker->PaletteType(), ColorPaletteType::BlackAndWhite);
    EXPECT_EQ(picker->Buttons().size(), 3u);  // eraser, black, white
    // White is the eraser here, so the picker reports no color of its own while the manager does
    // paint with white.
    picker->SelectColor(Color::White);
    EXPECT_EQ(picker->SelectedPalloColor(), PalloColor::None);
    EXPECT_EQ(DrawingManager::instance->selectedColor, Color::White);
}

// Stands in for a grid entry and notes the drawing it is handed, by whichever of the two calls it
// comes. A null shown means that its picture is not ready yet.
struct WaitingEntry : BlueprintGridEntry {
    std::shared_ptr<DrawingData> shown;
    void SetDrawing(std::shared_ptr<DrawingData> drawing) override { shown = drawing; }
    void SetupDrawing(std::shared_ptr<DrawingData> drawing) override { shown = drawing; }
};

TEST_F(DrawHeroPageTest, StoredDrawingsGetTheirPicturesAgain) {
    Open();
    auto manager = DrawingManager::instance;
    manager->SetColor(Color::Red);
    page->SetThickness(1);
    Stroke({{400, 200}, {600, 200}, {600, 260}});
    Keep("Bo");
    auto painted = Selected()->LoadTextureFromFile()->Pixels();
    size_t owned = PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Rararadi).size();

    // Nothing that goes wrong holds up the next one.
    auto rig = std::exchange(manager->DrawingCapture, nullptr);
    // The first request has no rig at all and the next one a rig without any parts; both must end
    // without blocking those behind them.
    manager->GeneratePNGFromLineData(Selected(), {});
    loop->Step(0.2f);
    manager->DrawingCapture = Template::Of(SceneObject::Create("empty rig"));
    manager->GeneratePNGFromLineData(Selected(), {});
    loop->Step(0.2f);
    manager->DrawingCapture = rig;
    manager->GeneratePNGFromLineData(Selected(), {});
    loop->Step(0.2f);
    // The third request has its rig in the scene by now. Destroying it takes the work away
    // halfway.
    Find::ByTag("Drawing")->Parent()->Destroy();
    auto unpainted = std::make_shared<DrawingData>();
    unpainted->type = DrawingType::Sword;
    // A drawing without lines is the last of the requests that lead nowhere.
    manager->GeneratePNGFromLineData(unpainted, {});

    auto first = SceneObject::Create("first")->AddComponent<WaitingEntry>();
    auto second = SceneObject::Create("second")->AddComponent<WaitingEntry>();
    manager->GeneratePNGFromLineData(Selected(), first);
    manager->GeneratePNGFromLineData(Selected(), second);
    // Gives up after 20 frames, 4 seconds of game time, so a stuck queue fails the test instead of
    // hanging it.
    for (int i = 0; i < 20 && !first->shown; i++) loop->Step(0.2f);
    // Requests are worked off singly and in order: when the first entry has its picture, the
    // second still waits.
    EXPECT_FALSE(second->shown);
    for (int i = 0; i < 20 && !second->shown; i++) loop->Step(0.2f);
    ASSERT_TRUE(second->shown);
    EXPECT_EQ(second->shown, Selected());
    EXPECT_TRUE(Selected()->LoadTextureFromFile()->Pixels() == painted);
    // Painting a picture again must not add a drawing to the player's.
    EXPECT_EQ(PlayerData::Instance().GetSketchbookDrawings(SketchbookDrawingType::Rararadi).size(), owned);
    loop->Step(0.2f);
    EXPECT_FALSE(Find::ByTag("Drawing"));
}

TEST_F(DrawHeroPageTest, PencilAndButtonsAreHeard) {
    Open();
    Audio::StartRecording();
    // Lets earlier sounds die away, throws away what was recorded until then, and returns the
    // loudest sample heard during the deed.
    auto peakWhile = [&](std::function<void()> deed) {
        Wait();
        Audio::TakeRecording();
        deed();
        return Heard::Take().peak;
    };
    // Music would drown the comparison. Without it, silence lies below 0.0001 and a sound must
    // exceed 0.01, a hundred times as much.
    VolumeController::SetMusicVolume(0.0f);
    EXPECT_LT(peakWhile([&] { Wait(); }), 1e-4f);
    EXPECT_GT(peakWhile([&] {
                  Stroke({{400, 300}, {450, 300}, {500, 320}, {550, 350}, {600, 300}});
              }),
              0.01f);
    // The pencil has to fall silent once the finger is up.
    EXPECT_LT(peakWhile([&] { Wait(); }), 1e-4f);
    EXPECT_GT(peakWhile([&] {
                  page->undo->Click();
                  Wait();
              }),
              0.01f);
}
