/*
 * Checks how the manager hands the turn from pencil to pencil, undoes strokes across them, merges
 * overlapping drawings and writes the shared picture. The fixture replaces the classes of the
 * rain, wind, fire and storm kinds with ones that note their calls in one static list. Told()
 * returns that list and empties it, so a test calls it first to drop older notes. Draw() makes a
 * stroke without a finger, and completed drawings act or combine in a later step.
 */
#include "game/drawing/DrawingManager.h"

#include "engine/core/Text.h"
#include "engine/data/Files.h"
#include "engine/input/Input.h"
#include "engine/services/Sharing.h"
#include "game/hero/Inputs.h"
#include "game/pencils/ComboDrawing.h"
#include "game/pencils/PencilKind.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

// Pencil drawings that only tell what happens to them.
struct TellingDrawing : WorldDrawing {
    // The list is static because drawings may be destroyed before a test reads it, and because the
    // storm writes to it too.
    static inline std::vector<std::string> told;
    void Tell(const char* what) { told.push_back(object.name + " " + what); }
    void PauseDrawing() override {
        WorldDrawing::PauseDrawing();
        Tell("rests");
    }
    void ResumeDrawing() override {
        WorldDrawing::ResumeDrawing();
        Tell("goes on");
    }
    void Activate() override { Tell("acts"); }
    UndoResult Undo() override { return Drawing::Undo(); }  // its lines come from no finger
    void Complete() override {
        completed = true;
        // Destroying itself here plays the part of a drawing that found no ground when it was
        // completed.
        if (overTheSky) DestroyDrawingObject();
    }
    bool overTheSky = false;
};
struct TellingStorm : ComboDrawing {
    void Activate() override {
        // The number of drawings taken in is noted, so a test can tell a storm of 2 from one of 3.
        TellingDrawing::told.push_back("storm of " + ToText(drawingsInCombination.size()));
    }
    void ApplyCombinationDetails() override { Complete(); }
};

struct DrawingManagerTest : World {
    Ref<DrawingManager> manager = SceneObject::Create("manager")->AddComponent<DrawingManager>();
    using Lines = std::vector<std::string>;
    // This copy is made before the constructor body changes the table. The table outlives the
    // fixture, so the destructor has to put the copy back or later tests would get the telling
    // classes.
    const std::map<DrawingType, PencilKind> realKinds = PencilKind::All();

    DrawingManagerTest() {
        for (auto type : {DrawingType::Rain, DrawingType::Wind, DrawingType::Fire})
            PencilKind::All()[type].drawingClass = &ComponentClass::Of<TellingDrawing>();
        PencilKind::All()[DrawingType::Storm].drawingClass = &ComponentClass::Of<TellingStorm>();
    }
    ~DrawingManagerTest() override { PencilKind::All() = realKinds; }

    Lines Told() { return std::exchange(TellingDrawing::told, {}); }
    void Draw(Drawing& drawing) {
        auto line = std::make_shared<Line>(nullptr, Color::Red, 0.2f, LineMeshType::XY, drawing.transform);
        line->AddSinglePoint({});
        // The line must be in the drawing before StrokeEnded reports it, as an undo later takes it
        // out of there.
        drawing.lines.push_back(line);
        manager->StrokeEnded(drawing);
    }
};

TEST_F(DrawingManagerTest, PencilsTakeTurns) {
    Told();
    EXPECT_TRUE(manager->StartWorldDrawing(DrawingType::Rain));
    // The rain is already in hand, so a second start is refused and adds no note.
    EXPECT_FALSE(manager->StartWorldDrawing(DrawingType::Rain));
    Draw(*manager->currentDrawing);
    Draw(*manager->currentDrawing);
    manager->StartWorldDrawing(DrawingType::Wind);
    manager->StartWorldDrawing(DrawingType::Fire);  // the wind had no line yet and goes
    EXPECT_EQ(Told(), (Lines{"rain goes on", "rain rests", "wind goes on", "wind rests", "fire goes on"}));
    // Rain and fire remain. The wind rested without a line and was dropped.
    EXPECT_EQ(manager->CurrentWorldDrawings().size(), 2u);

    Draw(*manager->currentDrawing);
    manager->UndoCurrentDrawing(true);  // the fire's only line: back to the rain
    EXPECT_EQ(manager->currentDrawing->drawingType, DrawingType::Rain);
    // The rain had two strokes, so this undo leaves one and keeps it in hand. Cancelling then
    // clears the history as well.
    manager->UndoCurrentDrawing(true);
    EXPECT_EQ(manager->currentDrawing->lines.size(), 1u);
    manager->CancelCurrentDrawing();
    EXPECT_FALSE(manager->currentDrawing);
    EXPECT_TRUE(manager->actionHistory.empty());
}

TEST_F(DrawingManagerTest, UndoTakesBackTheLastStrokeOfWhicheverPencil) {
    auto rain = manager->NewWorldDrawing(DrawingType::Rain);
    Draw(*rain);
    Draw(*rain);
    manager->StartWorldDrawing(DrawingType::Wind);
    // The wind in hand has no stroke, so the undo follows the history to the rain: two lines, then
    // one, then none, and the rain is destroyed.
    manager->UndoCurrentDrawing(true);
    EXPECT_EQ(rain->lines.size(), 1u);
    manager->UndoCurrentDrawing(true);
    // The destroyed rain needs a step before its Ref reads as empty.
    Step();
    EXPECT_FALSE(rain);
    ASSERT_TRUE(manager->currentDrawing);  // the wind stays in hand
    EXPECT_EQ(manager->CurrentWorldDrawings().size(), 1u);
}

TEST_F(DrawingManagerTest, OnlyThePencilInHandDraws) {
    SceneObject::Create("camera")->AddComponent<Camera>();
    SceneObject::Create("input")->AddComponent<Inputs>();
    std::vector<Ref<Drawing>> drawings;
    for (auto type : {DrawingType::Rain, DrawingType::Wind}) {
        manager->StartWorldDrawing(type);
        drawings.push_back(manager->currentDrawing);
        Step();
        // Real touches go through Inputs here. The rain still exists while the wind is drawn, so a
        // stroke that reached both would give the rain a second line.
        Input::Feed({.kind = Input::Happening::TouchDown, .position = {400, 300}});
        Input::Feed({.kind = Input::Happening::TouchUp, .position = {600, 300}});
        Step(3);
    }
    for (auto& drawing : drawings) EXPECT_EQ(drawing->lines.size(), 1u);
    EXPECT_EQ(manager->actionHistory.size(), 2u);
}

TEST_F(DrawingManagerTest, WhatFoundNoGroundNeitherActsNorCombines) {
    for (auto type : {DrawingType::Rain, DrawingType::Wind}) {
        auto& drawing = dynamic_cast<TellingDrawing&>(*manager->NewWorldDrawing(type));
        // Both get the same bounds, so rain and wind would overlap and make a storm. The wind
        // destroys itself on completion, which leaves the rain to act alone.
        drawing.screenBounds = {0, 0, 10, 10};
        drawing.overTheSky = type == DrawingType::Wind;
    }
    Told();
    manager->CompleteCurrentWorldDrawings();
    Step(2);
    EXPECT_EQ(Told(), Lines{"rain acts"});
}

TEST_F(DrawingManagerTest, ContentAsksWhetherSomethingIsDrawn) {
    // Calls an operation by its name, as content does, and fails the test if the manager does not
    // know that name.
    auto ask = [&](const char* operation) {
        Json answer;
        EXPECT_TRUE(CallOperation(*manager, operation, {}, &answer)) << operation;
        return answer;
    };
    manager->StartWorldDrawing(DrawingType::Rain);
    // A pencil in hand without a line does not count as a drawing.
    EXPECT_EQ(ask("PM_HasDrawing"), Json(false));
    Draw(*manager->currentDrawing);
    EXPECT_EQ(ask("PM_HasDrawing"), Json(true));
    EXPECT_EQ(ask("SetPlayerRararadi"), Json(false));
    ask("GeneratePNGFromLineData");
}

TEST_F(DrawingManagerTest, ACombinationIsNoPencil) {
    EXPECT_FALSE(manager->NewWorldDrawing(DrawingType::Steam));
    EXPECT_FALSE(manager->NewComboDrawingOfType(DrawingType::Fire));
    // The two refused calls must not leave a half-made drawing in the world.
    EXPECT_TRUE(Find::All<Drawing>().empty());
    EXPECT_TRUE(manager->NewComboDrawingOfType(DrawingType::Steam));
}

TEST_F(DrawingManagerTest, RainAndWindThatOverlapBecomeAStorm) {
    struct Drawn {
        DrawingType type;
        Rect screen;
    };
    struct Case {
        std::vector<Drawn> drawn;
        Lines told;
    };
    // TOUCHING begins at 10, where LEFT ends, so they share an edge and do not overlap. MIDDLE
    // covers 5 to 15 and overlaps both.
    const Rect LEFT{0, 0, 10, 10}, TOUCHING{10, 0, 10, 10}, MIDDLE{5, 0, 10, 10}, FAR{50, 0, 10, 10},
        NEAR_FAR{55, 0, 10, 10};
    using enum DrawingType;
    // Two rains that overlap stay rains. In the third case the wind joins two rains that do not
    // meet, giving a storm of 3. In the fourth there are two overlapping pairs far apart, and one
    // storm is expected while the other pair acts singly.
    const Case CASES[] = {
        {{{Rain, LEFT}, {Wind, TOUCHING}}, {"rain acts", "wind acts"}},
        {{{Rain, LEFT}, {Rain, MIDDLE}}, {"rain acts", "rain acts"}},
        {{{Rain, LEFT}, {Wind, MIDDLE}, {Rain, TOUCHING}}, {"storm of 3"}},
        {{{Rain, LEFT}, {Wind, MIDDLE}, {Rain, FAR}, {Wind, NEAR_FAR}},
         {"rain acts", "wind acts", "storm of 2"}},
        {{}, {}},
    };
    for (auto& one : CASES) {
        Told();
        for (auto& drawn : one.drawn) {
            auto drawing = WorldDrawing::Create(drawn.type);
            // The bounds are given by hand before the drawing joins the current ones, since no
            // strokes exist to measure.
            drawing->screenBounds = drawn.screen;
            manager->AddToCurrentDrawings(drawing);
        }
        manager->CompleteCurrentWorldDrawings();
        EXPECT_EQ(Told(), Lines{});  // not before the next physics step
        Step(2);
        EXPECT_EQ(Told(), one.told);
        EXPECT_TRUE(manager->CurrentWorldDrawings().empty());
    }
}

TEST_F(DrawingManagerTest, TheSharedPictureIsFramed) {
    struct Listener : Sharing {
        std::vector<std::string> files;
        void Offer(std::string_view file, std::string_view, std::string_view) override {
            files.emplace_back(file);
        }
    };
    auto& sharing = Sharing::Use<Listener>();
    ContentFolder content;
    Texture ground(3, 2, Color32(0, 0, 255, 255)), frame(2, 2), large(4, 1);
    // The frame has one painted pixel with a low alpha of 40. The result must hold that pixel as
    // it is, alpha included, and not a blend with the blue ground.
    frame.SetPixel(1, 0, Color32(255, 0, 0, 40));
    content.Write("sharedrawing_bg.png", ground.EncodePng());
    content.Write("sharedrawing_frame.png", frame.EncodePng());
    manager->ShareDrawing();
    Step(1);
    auto shared = Texture::DecodePng(Files::Read("shared_img.png").value_or(""));
    ASSERT_TRUE(shared);
    ground.SetPixel(1, 0, Color32(255, 0, 0, 40));
    EXPECT_EQ(shared->Pixels(), ground.Pixels());

    // The good picture is removed so that the last checks can show that neither failing share
    // wrote a new one.
    Files::Delete("shared_img.png");
    Complaints complaints;
    // A frame 4 wide does not fit a ground 3 wide. This and the unreadable frame below give one
    // complaint each and offer no file.
    content.Write("sharedrawing_frame.png", large.EncodePng());
    manager->ShareDrawing();
    Step(1);
    content.Write("sharedrawing_frame.png", "no picture");
    manager->ShareDrawing();
    Step(1);
    EXPECT_EQ(complaints.Take().size(), 2u);
    EXPECT_FALSE(Files::Exists("shared_img.png"));
    EXPECT_EQ(sharing.files, std::vector<std::string>{"shared_img.png"});
}
