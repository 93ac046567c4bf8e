/*
 * Feeds touches into the running game loop and reads the pixels that paint and glitter leave
 * behind. The fixture builds a camera, a painter's sheet, a glitter sheet nearer to the camera and
 * the manager that keeps the history of both; Touch advances one frame per happening, so a Stroke
 * takes three. Tests give places in screen pixels, and At translates them into the painted
 * texture. The sheet covers x from 280 to 1000 and y from 0 to 720, and many cases depend on which
 * side of those edges a touch falls.
 */
#include "game/drawing/TexturePainter.h"

#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Overlays.h"
#include "engine/ui/Slider.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/GlitterDrawing.h"
#include "game/drawing/ThicknessSlider.h"
#include "game/sketchbook/SketchbookController.h"
#include "tests/support/Fingers.h"
#include "tests/support/World.h"

// A sheet in the middle of the screen, 720 pixels each way, with glitter above the paint.
struct TexturePainterTest : World {
    Ref<DrawingManager> manager;
    Ref<TexturePainter> painter;
    Ref<GlitterDrawing> glitter;
    Ref<SketchbookController> sketchbook = SceneObject::Create()->AddComponent<SketchbookController>();

    Ref<SceneObject> Sheet(float z, int layer) {
        auto sheet = SceneObject::Create("sheet");
        sheet->layer = layer;
        sheet->transform.SetPosition({0, 0, z});
        sheet->transform.SetLocalScale({10, 10, 1});
        sheet->AddComponent<MeshCollider>()->SetMesh(Mesh::Quad());
        return sheet;
    }
    void SetUp() override {
        auto eye = SceneObject::Create("eye");
        eye->tag = "SketchbookCamera";
        eye->transform.SetPosition({0, 0, -10});
        eye->AddComponent<Camera>();
        painter = Sheet(0, 13)->AddComponent<TexturePainter>();
        painter->texturePainterShader = std::make_shared<Shader>("");
        // The mask names only layer 13, the painter's own sheet, and not layer 1, where the
        // glitter lies in front of it.
        painter->paintingLayerMask = 1 << 13;
        glitter = Sheet(-1, 1)->AddComponent<GlitterDrawing>();
        glitter->brushTexture = std::make_shared<Texture>(8, 8, Color32(255, 255, 255));
        manager = SceneObject::Create("manager")->AddComponent<DrawingManager>();
        manager->glitterDrawing = glitter;
        // Taps are ignored shortly after a sheet has come into sight, so the tests start once that
        // time is over.
        Run(1);  // the player has seen it
    }
    void Touch(Input::Happening::Kind kind, Vector2 at) {
        Input::Feed({.kind = kind, .position = at});
        // The frame has to pass before the next happening, otherwise several would be handled
        // together, as in the test of the slow frame.
        Step();
    }
    void Stroke(Vector2 from, Vector2 to) {
        Touch(Input::Happening::TouchDown, from);
        Touch(Input::Happening::TouchMove, to);
        Touch(Input::Happening::TouchUp, to);
    }
    Color32 At(Vector2 screen) {
        // (500, 300) becomes (220, 300) / 720, about (0.306, 0.417), and so pixel (312, 426) of
        // 1024. Places outside the sheet would give pixels outside the texture.
        Vector2 uv = (screen - Vector2{280, 0}) / 720;
        return painter->Result()->GetPixel(int(uv.x * 1024), int(uv.y * 1024));
    }
};

TEST_F(TexturePainterTest, PaintsWhereTheFingerWasAndTakesItBack) {
    const Color32 NOTHING(0, 0, 0, 0), RED(255, 0, 0), BLUE(0, 0, 255);
    painter->ChangeBrush(Color::Red);
    Stroke({400, 300}, {600, 300});
    auto first = painter->Result()->Pixels();
    EXPECT_EQ(At({500, 300}), RED);
    // 20 screen pixels beside the stroke the thin brush has left nothing.
    EXPECT_EQ(At({500, 320}), NOTHING);

    painter->ChangeBrush(Color::Blue);
    painter->UpdateBrushSize(1);
    Stroke({500, 200}, {500, 500});
    EXPECT_EQ(At({500, 300}), BLUE);
    // The wide blue stroke runs along x = 500 and does not reach 60 pixels to the left, so the red
    // one still shows there.
    EXPECT_EQ(At({440, 300}), RED);

    manager->UndoCurrentDrawing(false);
    // Undo must restore what the blue stroke covered, the crossing included, so the whole picture
    // is compared and not just one place.
    EXPECT_EQ(painter->Result()->Pixels(), first);
    EXPECT_TRUE(painter->HasDrawing());
    manager->UndoCurrentDrawing(false);
    EXPECT_FALSE(painter->HasDrawing());
    EXPECT_EQ(painter->Result()->Pixels(), std::vector<Color32>(1024 * 1024, NOTHING));
}

TEST_F(TexturePainterTest, AStrokeBeginsOnTheSheet) {
    painter->ChangeBrush(Color::Red);
    // x = 100 lies left of the sheet. A stroke that begins there stays without effect even after
    // it has moved onto the paper.
    Stroke({100, 300}, {600, 300});
    EXPECT_FALSE(painter->HasDrawing());
    Stroke({600, 300}, {100, 300});  // over the edge is fine
    EXPECT_TRUE(painter->HasDrawing());
    EXPECT_EQ(At({600, 300}), Color32(255, 0, 0));
    painter->ToggleTextureDrawing(false);
    Stroke({600, 500}, {650, 500});
    // The one entry belongs to the stroke that began on the sheet; neither the one from outside
    // nor the one while painting was off was recorded.
    EXPECT_EQ(manager->actionHistory.size(), 1u);
}

TEST_F(TexturePainterTest, TheTapThatClosesADialogDrawsNothingBelowIt) {
    painter->ChangeBrush(Color::Red);
    sketchbook->EnableGlitterDrawing(true);
    for (bool withinAFrame : {false, true}) {
        auto dialog = Overlays::Open({.name = "a dialog"});
        Step();
        Input::Feed({.kind = Input::Happening::TouchDown, .position = {600, 300}});
        // Either the dialog sees the touch for a frame before it closes, or both happen before the
        // next frame. In both cases the finger is lifted only after the dialog has gone, and the
        // sheet must not take that for a dot.
        if (!withinAFrame) Step();
        dialog.Close();
        Touch(Input::Happening::TouchUp, {600, 300});
        Step();
        EXPECT_FALSE(glitter->HasDrawing()) << withinAFrame;
        EXPECT_FALSE(painter->HasDrawing()) << withinAFrame;
    }
    // Only that one touch is swallowed; the next stroke draws again.
    Stroke({400, 300}, {600, 300});
    EXPECT_TRUE(glitter->HasDrawing());
}

TEST_F(TexturePainterTest, JustAfterTheSheetHasComeIntoSightOnlyStrokesDraw) {
    painter->ChangeBrush(Color::Red);
    auto cover = [this] {
        auto dialog = Overlays::Open({.name = "a dialog"});
        Step();
    };
    // Both sheets are switched off for one frame and on again, the second way of coming into sight
    // besides a dialog that goes away.
    auto putAway = [this] {
        for (bool shown : {false, true}) {
            painter->object.SetActive(shown);
            glitter->object.SetActive(shown);
            Step();
        }
    };
    auto drawn = [this] { return painter->HasDrawing() || glitter->HasDrawing(); };
    // A few pixels of trembling still count as a tap and not as a stroke.
    auto tap = [this] { Stroke({500, 300}, {503, 302}); };
    for (bool glitters : {false, true})
        for (auto& hide : {std::function<void()>(cover), std::function<void()>(putAway)}) {
            sketchbook->EnableGlitterDrawing(glitters);
            painter->ToggleTextureDrawing(!glitters);
            hide();
            tap();
            // 0.2 seconds later a tap is still ignored, while the longer stroke below already
            // draws.
            Run(0.2f);
            tap();
            EXPECT_FALSE(drawn()) << "it was meant for what was there before";
            Stroke({400, 300}, {600, 300});
            EXPECT_EQ(glitter->HasDrawing(), glitters);
            // The beginning is held back until the touch has proved to be a stroke, and must then
            // be painted after all.
            if (!glitters) EXPECT_EQ(At({400, 300}).a, 255) << "from its first point on";
            manager->ClearCurrentDrawing();
            // Now the waiting time is over, and a tap leaves its dot.
            Run(0.5f);
            tap();
            EXPECT_TRUE(drawn()) << "a dot";
            manager->ClearCurrentDrawing();
        }
}

TEST_F(TexturePainterTest, AStrokeMayLeaveTheSheetAndComeBack) {
    painter->ChangeBrush(Color::Red);
    Touch(Input::Happening::TouchDown, {900, 300});
    // Both corners lie 100 pixels beyond the right edge at 1000. The way out, the way back and the
    // final stretch up to the lifted finger are painted as far as they cross the sheet.
    for (Vector2 corner : {Vector2{1100, 300}, {1100, 500}}) Touch(Input::Happening::TouchMove, corner);
    Touch(Input::Happening::TouchUp, {600, 500});
    for (Vector2 passed : {Vector2{999, 300}, {999, 500}, {700, 500}}) EXPECT_EQ(At(passed).a, 255);
    // (999, 400) would be painted if the way outside were pulled in to the edge, and (750, 400) if
    // start and end were joined directly, being halfway between them.
    for (Vector2 never : {Vector2{999, 400}, {800, 400}, {750, 400}}) EXPECT_EQ(At(never).a, 0);
}

TEST_F(TexturePainterTest, PaintAndGlitterKeepToTheFingerThatBegan) {
    painter->ChangeBrush(Color::Red);
    sketchbook->EnableGlitterDrawing(true);
    auto sparkles = [&](Vector2 screen) {
        // The glitter's picture has 512 pixels each way, not 1024 like the paint.
        Vector2 place = (screen - Vector2{280, 0}) / 720 * 512;
        return glitter->Picture()->GetPixel(int(place.x), int(place.y)).a > 0;
    };
    for (auto& fingers : Fingers::All()) {
        SCOPED_TRACE(fingers.what);
        fingers.Play();
        for (Vector2 place : fingers.drawn) EXPECT_EQ(At(place).a, 255) << place.x << ", " << place.y;
        if (!fingers.drawn.empty()) EXPECT_TRUE(sparkles(fingers.drawn[0]));
        for (Vector2 place : fingers.clean) {
            EXPECT_EQ(At(place).a, 0) << place.x << ", " << place.y;
            EXPECT_FALSE(sparkles(place));
        }
        // Each case needs empty sheets, or the places that must stay clean would show the strokes
        // of the one before.
        manager->ClearCurrentDrawing();
    }
}

TEST_F(TexturePainterTest, AStrokeThatIsInterruptedKeepsItsColour) {
    painter->ChangeBrush(Color::Red);
    Touch(Input::Happening::TouchDown, {400, 300});
    Touch(Input::Happening::TouchMove, {600, 300});
    // The painter is off when the finger is lifted, so the stroke has to end here. If it stayed
    // open, the blue chosen next could spread to it.
    painter->ToggleTextureDrawing(false);  // something covers the sheet
    Touch(Input::Happening::TouchUp, {600, 300});
    painter->ChangeBrush(Color::Blue);
    painter->ToggleTextureDrawing(true);
    Stroke({600, 500}, {700, 500});
    EXPECT_EQ(At({500, 300}), Color32(255, 0, 0));
    EXPECT_EQ(At({650, 500}), Color32(0, 0, 255));
}

TEST_F(TexturePainterTest, AFastLineHasNoGaps) {
    painter->ChangeBrush(Color::Red);
    for (Vector2 to : {Vector2{950, 650}, {950, 100}, {300, 380}, {640, 700}}) {
        Stroke({640, 360}, to);
        // Each line comes from a single move, so everything between its ends has to be filled in.
        // 1001 samples over at most some 420 pixels leave no gap unnoticed.
        for (int i = 0; i <= 1000; i++) EXPECT_EQ(At(Lerp(Vector2{640, 360}, to, float(i) / 1000)).a, 255);
        // Taken back so that the next line cannot hide its gaps under this one.
        manager->UndoCurrentDrawing(false);
    }
}

TEST_F(TexturePainterTest, PaintAndGlitterFollowTheWholeWayOfASlowFrame) {
    painter->ChangeBrush(Color::Red);
    sketchbook->EnableGlitterDrawing(true);
    Touch(Input::Happening::TouchDown, {400, 100});
    // No frame passes between these happenings; all of them, up to the lifted finger, are handled
    // in the single long step below.
    for (Vector2 corner : {Vector2{400, 600}, {900, 600}})
        Input::Feed({.kind = Input::Happening::TouchMove, .position = corner});
    Input::Feed({.kind = Input::Happening::TouchUp, .position = {900, 100}});
    loop.Step(0.32f);

    for (Vector2 passed : {Vector2{400, 600}, {650, 600}, {900, 100}}) EXPECT_EQ(At(passed).a, 255);
    // This lies on the straight line from the first touch to the last and stays empty only if the
    // corners were followed.
    EXPECT_EQ(At({650, 100}).a, 0);
    // (400 - 280) / 720 * 512 is 85.3 and 600 / 720 * 512 is 426.7, cut down to whole pixels.
    EXPECT_EQ(glitter->Picture()->GetPixel(85, 426).a, 255);  // the first corner
}

TEST_F(TexturePainterTest, ThicknessBecomesASizeOfTheBrush) {
    // Thickness 0.2 to 1 maps evenly to 0.0225 to 0.1, and values beyond stop at the ends: 0.6 is
    // the middle and gives 0.0225 + 0.0775 / 2 = 0.06125.
    for (auto [thickness, size] : {std::pair{0.1f, 0.0225f}, {0.2f, 0.0225f}, {0.6f, 0.06125f}, {1.5f, 0.1f}})
        EXPECT_NEAR(TexturePainter::ConvertRange(thickness), size, 1e-6f);
}

TEST_F(TexturePainterTest, GlitterAndPaintAreTakenBackOneByOne) {
    auto picture = [&] { return glitter->Picture()->Pixels(); };
    auto clean = picture();
    painter->ChangeBrush(Color::Red);
    Stroke({400, 300}, {600, 300});
    painter->ToggleTextureDrawing(false);
    sketchbook->EnableGlitterDrawing(true);
    Stroke({400, 400}, {600, 400});
    auto sparkling = picture();
    EXPECT_NE(sparkling, clean);

    // The manager keeps one history for both, so the latest stroke goes first, whichever sheet it
    // is on.
    manager->UndoCurrentDrawing(false);
    EXPECT_EQ(picture(), clean);
    EXPECT_TRUE(painter->HasDrawing());
    manager->UndoCurrentDrawing(false);
    EXPECT_FALSE(painter->HasDrawing());

    for (int i = 0; i < 11; i++) Stroke({400, 400}, {600, 400});
    auto all = picture();
    EXPECT_EQ(manager->actionHistory.size(), 10u);
    // Eleven strokes and eleven undos leave the oldest stroke in place, and the surplus call does
    // no harm.
    for (int i = 0; i < 11; i++) glitter->Undo();
    EXPECT_NE(picture(), clean);  // it remembers ten
    manager->ClearCurrentDrawing();
    EXPECT_EQ(picture(), clean);
    EXPECT_FALSE(glitter->HasDrawing());

    // The sprite is centred on the corner: it spans x from -5 to 4 and y from 507 to 516, of which
    // only 0 to 4 and 507 to 511 exist. White pixels take on the given colour.
    glitter->DrawSprite(0, 512, Texture(10, 10, Color32(255, 255, 255)), Color::Green);
    EXPECT_EQ(glitter->Picture()->GetPixel(4, 507), Color32(0, 255, 0));  // only what lies inside
    EXPECT_EQ(glitter->Picture()->GetPixel(5, 507).a, 0);
}

TEST_F(TexturePainterTest, AThicknessThatWasChosenBeforeTheSliderAwokeStays) {
    auto holder = SceneObject::Create()->AddComponent<ThicknessSlider>();
    auto slider = SceneObject::Create("", &holder->object)->AddComponent<Slider>();
    slider->changed.Subscribe(
        [&](float value) { holder->UpdateSliderValue(value); });  // as the desk binds it
    // Set before the first frame. If the waking slider reported its own starting value through the
    // subscription above, this choice would be overwritten.
    holder->thickness = 0.6f;
    Step(2);
    EXPECT_FLOAT_EQ(holder->thickness, 0.6f);
    EXPECT_FLOAT_EQ(slider->Value(), 0.6f);
}
