/*
 * Feeds touches to a page under a camera and checks the lines that come out, their points and
 * size, the limit on vertices, undo and the splitting of a finished drawing. Touch() sends one
 * happening and runs a frame, Stroke() builds a whole line from such touches, and Add() puts in a
 * line without a finger. Tests that need several happenings within one frame feed Input themselves
 * and step afterwards. Two further tests cover the render queue offset and a picture loaded from
 * content.
 */
#include "game/drawing/Drawing.h"

#include "engine/input/Input.h"
#include "game/drawing/DrawingManager.h"
#include "game/drawing/RenderQueueOffset.h"
#include "game/drawing/SketchbookDrawing.h"
#include "game/hero/Inputs.h"
#include "game/playerdata/DrawingData.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/Fingers.h"
#include "tests/support/Screen.h"

// A page under a camera, and a finger.
class DrawingTest : public World {
public:
    Ref<Drawing> drawing;

    void SetUp() override {
        auto camera = SceneObject::Create("camera");
        camera->tag = "MainCamera";
        camera->transform.SetPosition({0, 0, -20});
        camera->AddComponent<Camera>();
        SceneObject::Create("input")->AddComponent<Inputs>();
        drawing = SceneObject::Create("page")->AddComponent<Drawing>();
        // One step runs before the first touch, so the camera, the inputs and the page are set up
        // by then.
        Step();
    }

    void Touch(Input::Happening::Kind kind, Vector2 position) {
        Input::Feed({.kind = kind, .finger = 0, .position = position});
        Step();
    }
    void Stroke(std::vector<Vector2> way) {
        Touch(Input::Happening::TouchDown, way[0]);
        for (size_t i = 1; i < way.size(); i++) Touch(Input::Happening::TouchMove, way[i]);
        // The finger lifts at the last place it moved to, so that place is reported twice.
        Touch(Input::Happening::TouchUp, way.back());
        Step();
    }
    std::shared_ptr<Line> Add(Drawing& to, const std::vector<Vector3>& points) {
        auto line = std::make_shared<Line>(nullptr, to.lineColor, 0.2f, LineMeshType::XY, to.transform);
        line->LoadVector3List(points);
        // The line is completed by hand, as no finger lifts to do it.
        line->Complete();
        to.lines.push_back(line);
        return line;
    }
};

TEST_F(DrawingTest, TheFingerDrawsStrokes) {
    Stroke({{600, 300}, {600, 300}, {601, 300}, {700, 300}, {700, 400}});
    Stroke({{200, 200}, {300, 200}});
    ASSERT_EQ(drawing->lines.size(), 2u);
    auto& line = *drawing->lines[0];
    EXPECT_TRUE(line.complete);
    // Of the places fed, 600, 700 across and 700 down count, and the lift repeats the last: four
    // points. The repeat of 600 and the move to 601 are dropped.
    EXPECT_EQ(line.abstractPoints.size(), 4u);  // what hardly moved adds nothing; the end counts twice
    float unit = 720 / 10.0f;                   // pixels, with a camera that sees five units up and down
    EXPECT_NEAR(Distance(line.abstractPoints[0], line.abstractPoints[1]), 100 / unit, 0.02f);

    drawing->Complete();
    Stroke({{200, 500}, {300, 500}});
    // A completed drawing takes no more strokes, so the count stays at 2.
    EXPECT_EQ(drawing->lines.size(), 2u);
    EXPECT_FLOAT_EQ(drawing->depth, 0.001f);
    // The strokes reach from 200 to 700 pixels across. That is 500 / 72, about 6.94 units, and the
    // line's own width of 0.2 is added.
    EXPECT_NEAR(drawing->width, 500 / unit + 0.2f, 0.03f);
}

TEST_F(DrawingTest, AStrokeGetsEveryPlaceOfASlowFrame) {
    // This is the circle's place at angle 0, 100 to the right of its centre, so the lift at i = 32
    // comes back to it.
    Touch(Input::Happening::TouchDown, {740, 360});
    for (int i = 1; i <= 32; i++) {  // a circle within one frame, closed where the finger lifts
        float angle = 2 * PI * float(i) / 32;
        Input::Feed({.kind = i < 32 ? Input::Happening::TouchMove : Input::Happening::TouchUp,
                     .finger = 0,
                     .position = Vector2{640, 360} + Vector2{std::cos(angle), std::sin(angle)} * 100});
    }
    Step();
    ASSERT_EQ(drawing->lines.size(), 1u);
    auto& points = drawing->lines[0]->abstractPoints;
    EXPECT_TRUE(drawing->lines[0]->complete);
    // One point from the touch down, 31 from the moves and two from the lift make 34, so nothing
    // was lost though all but the first came in a single frame.
    EXPECT_EQ(points.size(), 34u);
    EXPECT_LT(Distance(points.front(), points.back()), 0.01f);
}

TEST_F(DrawingTest, EveryPlaceIsDrawnInTheFrameInWhichItArrives) {
    // The division is between integers, so A_FRAME is 33, and 20 frames bring 660 moves.
    constexpr int FRAMES = 20, PLACES_A_SECOND = 1000, A_FRAME = PLACES_A_SECOND / 30;
    auto placeAt = [](int i) {
        float angle = float(i) / 60;
        // The radius grows by about 19 pixels a turn, so the path never runs over itself.
        // Neighbouring places are about 4 pixels apart, enough for each to count as a move.
        return Vector2{640, 360} + Vector2{std::cos(angle), std::sin(angle)} * (250 + 3 * angle);
    };
    Touch(Input::Happening::TouchDown, placeAt(0));
    for (int frame = 1; frame <= FRAMES; frame++) {
        for (int i = 1; i <= A_FRAME; i++)
            Input::Feed({.kind = Input::Happening::TouchMove,
                         .finger = 0,
                         .position = placeAt((frame - 1) * A_FRAME + i)});
        loop.Step(1 / 30.0f);
        auto& points = drawing->lines[0]->abstractPoints;
        ASSERT_EQ(points.size(), size_t(frame * A_FRAME + 1));
        // The last point is projected back to the screen and compared with the newest touch, so a
        // line that trails the finger by a frame would fail.
        EXPECT_LT(Distance(drawing->mainCamera->WorldToScreen(points.back()).XY(), placeAt(frame * A_FRAME)),
                  0.1f);
    }
}

TEST_F(DrawingTest, AStrokeBelongsToTheFingerThatBeganIt) {
    auto button = SceneObject::Create("button", &Screen::MakeCanvas()->object);
    button->AddComponent<Image>();
    // The button covers a 100 by 100 corner of the screen, so a touch there can meet the interface
    // and not the page.
    Screen::Put(button, {0, 0, 100, 100});
    auto isDrawn = [&](Vector2 place) {
        for (auto& line : drawing->lines)
            for (size_t i = 1; i < line->abstractPoints.size(); i++) {
                Vector2 from = drawing->mainCamera->WorldToScreen(line->abstractPoints[i - 1]).XY(),
                        to = drawing->mainCamera->WorldToScreen(line->abstractPoints[i]).XY();
                // A place lies on a segment when the way through it is hardly longer than the
                // segment. With one pixel of slack and a segment of 100, a place 5 beside its
                // middle passes (100.5) and one 10 beside it does not (102).
                if (Distance(from, place) + Distance(place, to) < Distance(from, to) + 1) return true;
            }
        return false;
    };
    for (auto& fingers : Fingers::All()) {
        SCOPED_TRACE(fingers.what);
        fingers.Play();
        for (Vector2 place : fingers.drawn) EXPECT_TRUE(isDrawn(place)) << place.x << ", " << place.y;
        for (Vector2 place : fingers.clean) EXPECT_FALSE(isDrawn(place)) << place.x << ", " << place.y;
        EXPECT_EQ(drawing->lines.size(), fingers.strokes);
        // The page is emptied so that the next set of fingers is counted from zero.
        drawing->Clear();
    }
}

TEST_F(DrawingTest, AnEmptyDrawingStillHasASize) {
    drawing->Complete();
    // Without lines each side falls back to 0.001, so no size is ever zero here.
    EXPECT_EQ(Vector3(drawing->width, drawing->height, drawing->depth), Vector3::One * 0.001f);
}

TEST_F(DrawingTest, AQueueOffsetMovesOnlyItsOwnObject) {
    auto shared = std::make_shared<Material>();
    auto sprite = SceneObject::Create()->AddComponent<SpriteRenderer>();
    auto plain = SceneObject::Create()->AddComponent<SpriteRenderer>();
    auto mesh = SceneObject::Create()->AddComponent<MeshRenderer>();
    sprite->material = mesh->material = shared;
    const Ref<Renderer> renderers[] = {sprite, plain, mesh};
    for (auto& renderer : renderers) renderer->object.AddComponent<RenderQueueOffset>()->offset = 2;
    Step();
    // The default queue of 3000 plus 2 gives 3002, also for the sprite that was given no material.
    // The shared material must stay at 3000, or other objects that use it would move too.
    for (auto& renderer : renderers) EXPECT_EQ(renderer->Queue(), 3002);
    EXPECT_EQ(shared->queue, 3000);
}

TEST_F(DrawingTest, APictureIsCutToItsPaintAndStandsUpright) {
    ContentFolder content;
    Texture picture(16, 16);
    picture.SetPixel(4, 6, Color32(255, 0, 0));
    picture.SetPixel(11, 9, Color32(255, 0, 0));
    content.Write("portal_key.png", picture.EncodePng());
    content.Write("Material/SketchbookMaterial.material", "{}");
    auto data = std::make_shared<DrawingData>();
    data->fromResource = true;

    auto hand = SceneObject::Create("hand");
    hand->transform.SetRotation(Quaternion::Euler(0, 50, 0));
    auto key = SceneObject::Create("key", hand)->AddComponent<SketchbookDrawing>();
    key->LoadDrawing(data, false, false, false);
    ASSERT_TRUE(key->imageMat);
    // The paint reaches from column 4 to 11 and from row 6 to 9, both ends included, which gives 8
    // by 4.
    EXPECT_EQ(key->imageMat->texture->Width(), 8);
    EXPECT_EQ(key->imageMat->texture->Height(), 4);
    // The hand is turned by 50 degrees, yet the key must face straight forward in the world.
    EXPECT_EQ(key->transform.Forward(), Vector3::Forward);
}

TEST_F(DrawingTest, UndoStepsBackAndLiftsTheLimit) {
    EXPECT_EQ(drawing->Undo(), UndoResult::UndoFailed);
    Add(*drawing, {{0, 0}, {1, 0}});
    // The second line's mesh is blown up to the full limit, so the page is full without thousands
    // of real points. The next stroke is refused until an undo takes this line away.
    Add(*drawing, {{0, 0}, {1, 0}})->mesh->vertices.resize(Drawing::MAX_VERTICES);
    Stroke({{200, 200}, {300, 200}});
    EXPECT_EQ(drawing->lines.size(), 2u);  // no more fits
    EXPECT_EQ(drawing->Undo(), UndoResult::LineRemoved);
    Stroke({{200, 200}, {300, 200}});
    EXPECT_EQ(drawing->lines.size(), 2u);
    drawing->Undo();
    // One line is left at this point, and removing it gives a result of its own, different from
    // LineRemoved.
    EXPECT_EQ(drawing->Undo(), UndoResult::FinalLineRemoved);
    EXPECT_FALSE(drawing->DrawingStarted());
}

// What each drawing holds in the end, as the numbers of its lines.
TEST_F(DrawingTest, SplitsIntoWhatBelongsTogether) {
    // LEFT and CROSSING fill the same box and meet at (1, 1, 1), but their ends are at least 2
    // apart. That is why ByIntersection joins them and ByDistance does not.
    const std::vector<Vector3> LEFT{{0, 0, 0}, {2, 2, 2}}, CROSSING{{0, 2, 2}, {2, 0, 0}},
        FAR{{9, 9, 0}, {10, 10, 1}};
    // It begins 0.05 above the end of FAR, near enough for ByDistance to join the two.
    const std::vector<Vector3> ALSO_FAR{{10, 10.05f, 1}, {11, 12, 3}};
    struct Case {
        DrawingSplitMode mode;
        std::vector<std::vector<Vector3>> lines;
        std::vector<int> touched;  // which object each line touched; 0: none
        std::string expected;      // pieces, with the split drawing first
    };
    using Mode = DrawingSplitMode;
    const Case CASES[] = {
        {Mode::None, {LEFT, FAR}, {}, "01"},
        {Mode::PerLine, {LEFT, CROSSING, FAR}, {}, "0 1 2"},
        {Mode::LineAABB, {LEFT, FAR, CROSSING}, {}, "1 02"},
        {Mode::LineAABB, {LEFT, LEFT, LEFT}, {}, "012"},
        {Mode::LineAABB, {}, {}, ""},
        {Mode::ByIntersection, {LEFT, FAR, CROSSING}, {}, "- 02 1"},
        {Mode::ByDistance, {LEFT, FAR, ALSO_FAR, CROSSING}, {}, "0 12 3"},
        {Mode::ByDistance, {}, {}, "-"},
        {Mode::ByInteractable, {LEFT, CROSSING, FAR}, {1, 0, 1}, "1 02"},
        {Mode::ByInteractable, {LEFT, FAR}, {1, 1}, "- 01"},
    };
    Ref<SceneObject> thing = SceneObject::Create("thing");
    for (auto& one : CASES) {
        auto split = SceneObject::Create("split")->AddComponent<Drawing>();
        split->splitMode = one.mode;
        for (auto& points : one.lines) Add(*split, points);
        for (size_t i = 0; i < one.touched.size(); i++)
            if (one.touched[i]) split->lines[i]->interactionObject = thing;
        // The list is copied before Complete spreads the lines over the pieces, as the indices are
        // looked up in it afterwards.
        auto all = split->lines;
        split->Complete();
        std::string found;
        for (auto& piece : Find::All<Drawing>()) {
            if (piece == drawing) continue;
            EXPECT_TRUE(piece->completed);
            // A destroyed drawing is still found here because no step has run since Complete.
            if (piece->object.IsDestroyed()) found += "-";
            for (auto& line : piece->lines)
                found += ToText(std::find(all.begin(), all.end(), line) - all.begin());
            found += " ";
            // The pieces are destroyed and a step is run, or the next case would find them among
            // its own.
            piece->object.Destroy();
        }
        EXPECT_EQ(Trim(found), one.expected) << ToText(one.mode);
        Step();
    }
}
