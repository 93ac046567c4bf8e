/*
 * Checks where rectangles end up on the screen, from anchors, pivots and canvas scaling to layout
 * groups, sprite borders and canvases placed in the world or before a camera. Most tests build a
 * small tree by Make or Fill and compare screen places through ExpectPlace. Layout is expected to
 * be right as soon as a place or size is read, so the tests of lists, groups and grids never let a
 * frame pass, while changes to a canvas or its camera are followed by Step(). The numbers rest on
 * a screen of 1280 by 720 with y pointing up.
 */
#include "engine/render/Window.h"
#include "engine/ui/Rectangle.h"

#include "engine/core/SceneFile.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "tests/support/Screen.h"

struct RectangleTest : Screen {
    // Its lower left corner on the screen, with its size.
    static Rect Place(const Rectangle& area) {
        auto corners = area.Corners();
        // Opposite corners suffice as long as nothing is turned: 0 is the lower left, 2 the upper
        // right.
        return Rect::FromCorners(corners[0].XY(), corners[2].XY());
    }
    // The order in the result is the order of the children, and the names are their numbers.
    std::vector<Ref<Rectangle>> Fill(Ref<SceneObject> parent, int count, Vector2 size) {
        std::vector<Ref<Rectangle>> made;
        for (int i = 0; i < count; i++) {
            made.push_back(SceneObject::Create(std::to_string(i), parent)->AddComponent<Rectangle>());
            made.back()->SetSize(size);
        }
        return made;
    }
};

static void ExpectPlace(const Rectangle& area, Rect expected) {
    Rect place = RectangleTest::Place(area);
    EXPECT_EQ(place.Min(), expected.Min()) << area.object.name << " at " << place.x << " " << place.y;
    EXPECT_EQ(place.Size(), expected.Size())
        << area.object.name << " of " << place.width << " " << place.height;
}

TEST_F(RectangleTest, HangsBetweenItsAnchors) {
    auto& parent = Make<Rectangle>("parent", {100, 100, 400, 200})->object;
    auto child = SceneObject::Create("child", &parent)->AddComponent<Rectangle>();
    // The parent spans 100 to 500 and 100 to 300, so the anchors enclose 300 to 500 across and the
    // full height, 200 by 200.
    child->SetAnchors({0.5f, 0}, {1, 1});
    // Relative to the room between the anchors: 200 - 20 = 180 and 200 - 50 = 150. The pivot is
    // still in the middle, so half of the loss falls on each side: 310 and 125.
    child->SetRelativeSize({-20, -50});
    ExpectPlace(*child, {310, 125, 180, 150});
    EXPECT_EQ(child->OffsetMin(), (Vector2{10, 25}));
    EXPECT_EQ(child->OffsetMax(), (Vector2{-10, -25}));

    // With the pivot in the lower left corner the position counts from the lower left of the
    // anchors, at 300, 100, so 5, 5 gives 305, 105.
    child->SetPivot({0, 0});
    child->SetAnchoredPosition({5, 5});
    ExpectPlace(*child, {305, 105, 180, 150});
    child->SetSize({100, 100});
    // 100 is 100 less than the 200 between the anchors.
    EXPECT_EQ(child->RelativeSize(), (Vector2{-100, -100}));

    child->transform.SetPosition({200, 150, 0});
    // 200 - 300 = -100 and 150 - 100 = 50.
    EXPECT_EQ(child->AnchoredPosition(), (Vector2{-100, 50}));
    parent.transform.SetLocalScale({2, 2, 1});  // about its middle, at 300, 200
    // The corner at 200, 150 moves twice as far from the middle: 300 - 2 * 100 = 100 and 200 - 2 *
    // 50 = 100.
    ExpectPlace(*child, {100, 100, 200, 200});

    // 50 pixels from the corner are 25 units at double scale.
    EXPECT_EQ(child->FromScreen({150, 150}), (Vector2{25, 25}));
    EXPECT_TRUE(child->ContainsScreen({299, 299}));
    EXPECT_FALSE(child->ContainsScreen({301, 299}));
}

TEST_F(RectangleTest, ACopyHangsWhereTheOriginalDoes) {
    auto& parent = Make<Rectangle>("parent", {100, 100, 400, 200})->object;
    auto child = SceneObject::Create("child", &parent)->AddComponent<Rectangle>();
    // Uneven anchors, pivot and offsets, so that a copy which loses one of them would stand
    // elsewhere.
    child->SetAnchors({0.25f, 0}, {1, 0.5f});
    child->SetPivot({1, 0.2f});
    child->SetOffsets({10, 20}, {-30, 40});
    auto copy = SceneObject::Instantiate(child->object, &parent)->GetComponent<Rectangle>();
    ExpectPlace(*copy, Place(*child));
    auto whole = SceneObject::Instantiate(parent, &canvas->object);
    ExpectPlace(*whole->GetComponent<Rectangle>(), {100, 100, 400, 200});
    // Child 1 is the copy made above, which was copied along with its parent.
    ExpectPlace(*whole->Child(1)->GetComponent<Rectangle>(), Place(*child));

    child->object.SetParent(&canvas->object);  // keeps its place on the screen
    EXPECT_EQ(child->transform.Position(), copy->transform.Position());
}

TEST_F(RectangleTest, TheScalerMatchesWidthAndHeight) {
    struct Case {
        float match;
        Vector2 reference, size;
    };
    // The screen is 1280 by 720. Matching the width gives 1280 / 640 = 2 and so 640 by 360;
    // matching the height gives 720 / 720 = 1. Halfway between 1280 / 320 = 4 and 720 / 720 = 1
    // the scale is 2, the geometric mean, where the plain mean would be 2.5.
    for (auto& c : {Case{0, {640, 720}, {640, 360}}, Case{1, {640, 720}, {1280, 720}},
                    Case{0.5f, {320, 720}, {640, 360}}}) {
        canvas->matchHeight = c.match;
        canvas->referenceSize = c.reference;
        Step();
        EXPECT_EQ(canvas->object.GetComponent<Rectangle>()->Size(), c.size);
        // In pixels the canvas fills the screen whatever its scale.
        ExpectPlace(*canvas->object.GetComponent<Rectangle>(), {0, 0, 1280, 720});
    }
}

TEST_F(RectangleTest, AVeryLongScreenKeepsTheRoomOfItsShortSide) {
    for (auto size : {Window::Resolution{1800, 360}, {360, 1000}}) {
        Window::SetResolution(size, false);
        Step();
        Vector2 room = canvas->object.GetComponent<Rectangle>()->Size();
        // The short side has 360 pixels in both cases and must still offer about 720 units, a
        // scale of one half.
        EXPECT_NEAR(std::min(room.x, room.y), 720, 0.1f);
    }
}

TEST_F(RectangleTest, ACanvasBeforeACameraFillsItsView) {
    auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    camera->transform.SetPosition({5, 0, -3});
    // Turned a quarter about the upright axis it looks along x, so a canvas 4 away has its middle
    // at 9, 0, -3.
    camera->transform.SetRotation(Quaternion::Euler(0, 90, 0));
    canvas->place = CanvasPlace::Camera;
    canvas->camera = camera;
    canvas->distance = 4;
    // Its lower left corner is the middle of the screen, the one point that lies on the camera's
    // axis in either projection.
    auto& button = *Make<Rectangle>("button", {640, 360, 100, 100});
    for (bool orthographic : {true, false}) {
        camera->orthographic = orthographic;
        Step();
        EXPECT_EQ(button.Corners()[0], (Vector3{9, 0, -3}));
        EXPECT_TRUE(button.ContainsScreen({641, 361}));
        EXPECT_FALSE(button.ContainsScreen({639, 361}));
        // The button covers 640 to 740 and 360 to 460, so one pixel to either side of the edge
        // decides.
        EXPECT_TRUE(button.ContainsScreen({739, 459}));
        EXPECT_FALSE(button.ContainsScreen({741, 459}));
    }
}

TEST_F(RectangleTest, AListIsRightInTheSameCall) {
    auto& parent = Make<Rectangle>("list", {0, 0, 300, 400})->object;
    auto list = parent.AddComponent<VerticalLayout>();
    auto items = Fill(&parent, 3, {100, 50});
    list->spacing = 10;
    list->top = 20;
    // From the top at 400: 20 of margin, two items of 50 with a gap of 10 after each, then its own
    // 50, which leaves 210. Across it is centred, (300 - 100) / 2 = 100.
    ExpectPlace(*items[2], {100, 210, 100, 50});
    // An inactive item takes no room, not even its gap: 210 + 60 = 270.
    items[0]->object.SetActive(false);
    ExpectPlace(*items[2], {100, 270, 100, 50});
    items[2]->object.SetSiblingIndex(0);
    ExpectPlace(*items[2], {100, 330, 100, 50});
    items[1]->SetSize({100, 80});
    items[0]->object.SetActive(true);
    // The order is now 2, 0, 1, so it ends at 400 - 20 - 60 - 60 - 80 = 180.
    ExpectPlace(*items[1], {100, 180, 100, 80});

    list->fillsAcross = true;
    // Packs the items against the lower end, so the last one stands at 0; fillsAcross widens it to
    // 300.
    list->along = GroupAlignment::End;
    ExpectPlace(*items[1], {0, 0, 300, 80});

    list->SetEnabled(false);
    items[1]->SetAnchoredPosition({0, 0});
    // Without the list the position holds as given. It counts from the parent's upper left corner,
    // and the item, 300 by 80, has its middle there: -150 and 400 - 40 = 360.
    ExpectPlace(*items[1], {-150, 360, 300, 80});
    list->SetEnabled(true);
    ExpectPlace(*items[1], {0, 0, 300, 80});
}

TEST_F(RectangleTest, AGroupGrowsWithItsChildrenAndSoDoesItsParent) {
    auto outer = Make<Rectangle>("outer", {0, 0, 300, 400});
    auto column = outer->object.AddComponent<VerticalLayout>();
    column->fillsAcross = column->grows = true;
    auto inner = SceneObject::Create("inner", &outer->object)->AddComponent<Rectangle>();
    auto row = inner->object.AddComponent<HorizontalLayout>();
    row->grows = true;
    row->left = row->top = 5;
    auto items = Fill(&inner->object, 2, {40, 30});
    // 5 on the left and twice 40 make 85; 5 on top and 30 make 35.
    EXPECT_EQ(inner->Size(), (Vector2{85, 35}));
    EXPECT_EQ(outer->Size(), (Vector2{300, 35}));
    items[0]->SetSize({40, 95});
    // The change climbs two levels: 5 + 95 = 100 in the row, and the column takes that over, while
    // its width stays 300.
    EXPECT_EQ(outer->Size(), (Vector2{300, 100}));
    items[0]->object.DestroyNow();
    items[1]->object.DestroyNow();
    // Only the row's upper margin is left.
    EXPECT_EQ(outer->Size(), (Vector2{300, 5}));

    auto text = SceneObject::Create("text", &outer->object)->AddComponent<Text>();
    text->Area().SetRelativeSize({100, 1});
    text->ownsHeight = true;
    EXPECT_GT(outer->Height(), 30);
    text->SetEnabled(false);
    // A disabled text no longer sets its height, so its 1 counts again, next to the 5 of the empty
    // row.
    EXPECT_EQ(outer->Height(), 6);
}

TEST_F(RectangleTest, AGridFillsFromAnyCorner) {
    auto& parent = Make<Rectangle>("grid", {0, 0, 320, 300})->object;
    auto grid = parent.AddComponent<GridLayout>();
    auto items = Fill(&parent, 5, {1, 1});
    struct Case {
        GridCount count;
        int lines;
        GridCorner corner;
        GridAxis axis;
        Vector2 second, last;
    };
    // Three cells fit across, 3 * 100 + 2 * 10 = 320, so the flexible grid puts the fifth item
    // second in the second row, at 110, 120. Two columns put it alone in a third row. Two rows
    // filled downwards put it on top of the third column, at 220. From the lower right the same
    // two columns fill upwards, but the block as a whole still hangs in the upper left, with its
    // bottom at 300 - 3 * 90 = 30.
    for (auto& c :
         {Case{GridCount::Flexible, 0, GridCorner::UpperLeft, GridAxis::Horizontal, {110, 210}, {110, 120}},
          Case{GridCount::Columns, 2, GridCorner::UpperLeft, GridAxis::Horizontal, {110, 210}, {0, 30}},
          Case{GridCount::Rows, 2, GridCorner::UpperLeft, GridAxis::Vertical, {0, 120}, {220, 210}},
          Case{GridCount::Columns, 2, GridCorner::LowerRight, GridAxis::Horizontal, {0, 30}, {110, 210}}}) {
        grid->cellSize = {100, 90};
        grid->spacing = {10, 0};
        grid->count = c.count;
        grid->lines = c.lines;
        grid->startCorner = c.corner;
        grid->startAxis = c.axis;
        ExpectPlace(*items[1], {c.second.x, c.second.y, 100, 90});
        ExpectPlace(*items[4], {c.last.x, c.last.y, 100, 90});
    }

    // Three above, and two in their middle.
    grid->count = GridCount::Flexible;
    grid->startCorner = GridCorner::UpperLeft;
    grid->along = grid->across = GroupAlignment::Middle;
    // Two rows are 180 high, which leaves 60 above and below. The full row starts at 0; the two
    // others take 210, so they start at (320 - 210) / 2 = 55.
    ExpectPlace(*items[0], {0, 150, 100, 90});
    ExpectPlace(*items[3], {55, 60, 100, 90});
    ExpectPlace(*items[4], {165, 60, 100, 90});
}

TEST_F(RectangleTest, AFrameThatIsTooShortForItsPictureHasNoSeam) {
    auto paper = Make<Image>("paper", {0, 0, 100, 200});
    // The picture is 300 high and its frame only 200, so something between the borders has to give
    // way.
    auto frame = Sprite::Create(std::make_shared<Texture>(100, 300));
    frame->border = {20, 20, 20, 20};
    paper->sprite = frame;
    Sketch sketch;
    paper->Draw(sketch);

    // Up the left edge: how far the frame is done, and how much of the picture is shown.
    float reached = 0, shown = 0;
    auto& corners = sketch.Runs().at(0).corners;
    float left = corners[0].place.x, bottom = corners[0].place.y;
    // A piece has four corners, its lower left first and its upper left second. Each one on the
    // left edge must begin where the last one ended, both on the screen and in the picture, or a
    // seam would show.
    for (size_t i = 0; i < corners.size(); i += 4) {
        // Pieces farther to the right are passed over.
        if (corners[i].place.x != left) continue;
        EXPECT_NEAR(corners[i].place.y - bottom, reached, 0.01f);
        EXPECT_NEAR(corners[i].uv.y * 300, shown, 0.01f);
        reached = corners[i + 1].place.y - bottom;
        shown = corners[i + 1].uv.y * 300;
        if (reached < 50) EXPECT_NEAR(shown, reached, 0.01f) << "as it is painted";
    }
    EXPECT_NEAR(reached, 200, 0.01f);
    // The last piece ends at the top of both, so no part of the picture is lost.
    EXPECT_NEAR(shown, 300, 0.01f);
}

TEST_F(RectangleTest, WhatComesLateFindsItsPlace) {
    // A canvas that gets its rectangle after its children.
    auto late = SceneObject::Create("late");
    auto& child = *SceneObject::Create("child", late)->AddComponent<Rectangle>();
    child.FillParent();
    // There is no rectangle above to fill yet, so the size is zero and nothing fails.
    EXPECT_EQ(child.Size(), Vector2());
    late->AddComponent<Rectangle>()->SetSize({300, 200});
    EXPECT_EQ(child.Size(), Vector2(300, 200));

    // Copies that join a row, each right after it was made.
    auto row = Make<HorizontalLayout>("row", {0, 0, 500, 100});
    auto original = SceneObject::Create("original");
    original->AddComponent<Rectangle>()->SetSize({100, 100});
    for (float x : {50.0f, 150.0f, 250.0f}) {
        auto copy = SceneObject::Instantiate(*original, &row->object);
        // Centres of items 100 wide, side by side: 50, 150, 250. Each is read right after the copy
        // is made, before another joins or a frame passes.
        EXPECT_EQ(copy->GetComponent<Rectangle>()->AnchoredPosition().x, x);
    }
}

TEST_F(RectangleTest, ACanvasBeforeACameraStaysThereWhereverItsParentGoes) {
    auto camera = SceneObject::Create("camera")->AddComponent<Camera>();
    auto carrier = SceneObject::Create("carrier");
    canvas->place = CanvasPlace::Camera;
    canvas->camera = camera;
    canvas->object.SetParent(carrier);
    auto& button = *Make<Rectangle>("button", {640, 360, 100, 100});
    Step();
    // Taken after a first frame has put the canvas before the camera, as the place to compare
    // with.
    auto before = button.Corners();
    carrier->transform.SetPlace({7, -2, 3}, Quaternion::Euler(10, 50, 0));
    carrier->transform.SetLocalScale(Vector3::One * 2);
    // The carrier has moved, turned and doubled its size, and the canvas must make up for all
    // three, since the camera is not on the carrier.
    Step();
    for (int corner : {0, 2}) EXPECT_LT(Distance(button.Corners()[corner], before[corner]), 0.001f);
}

TEST_F(RectangleTest, ACanvasInTheWorldKeepsItsPlaceWhicheverItsFileNamesFirst) {
    // Rectangle is named before Canvas, and neither may disturb the position, turn and scale that
    // the file gives the object.
    SceneFile::Build(*Json::Parse(R"({ "objects": [ {
        "name": "Sign", "position": [1, 2, 3], "turn": [0, 50, 0], "scale": [2, 2, 2],
        "Rectangle": { "size": [4, 2] }, "Canvas": { "place": "World" } } ] })"),
                     "Signs");
    auto sign = Find::ByName("Sign");
    // A copy must keep the same place, too.
    for (auto& one : {sign, SceneObject::Instantiate(*sign)}) {
        EXPECT_EQ(one->transform.Position(), (Vector3{1, 2, 3}));
        EXPECT_EQ(one->transform.Scale(), (Vector3{2, 2, 2}));
        EXPECT_EQ(one->transform.Forward(), Quaternion::Euler(0, 50, 0) * Vector3::Forward);
        EXPECT_EQ(one->GetComponent<Rectangle>()->Size(), (Vector2{4, 2}));
    }
}
