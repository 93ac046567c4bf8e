/*
 * Feeds raw happenings into Input and checks what the game sees of them step by step. Several
 * happenings may arrive before one step, so the tests look at how a press and its release are
 * spread over steps, and at what is gathered within one. The last test compares what physics steps
 * and frames see at several frame rates.
 */
#include "engine/input/Input.h"

#include "engine/core/Text.h"
#include "tests/support/World.h"

struct InputTest : World {};

TEST_F(InputTest, AQuickTapIsNotLost) {
    using Input::Happening;
    // One finger goes down, moves, lifts and goes down again before a single step. The first step
    // must show only the press at {1, 2}, not the move to 9, the second the release, and the third
    // the new press.
    for (auto kind : {Happening::TouchDown, Happening::TouchMove, Happening::TouchUp, Happening::TouchDown})
        Input::Feed({kind, 3, {kind == Happening::TouchMove ? 9.0f : 1.0f, 2}});
    Step();
    EXPECT_TRUE(Input::PointerWentDown() && Input::PointerDown());
    EXPECT_EQ(Input::PointerPosition(), (Vector2{1, 2}));
    Step();
    EXPECT_TRUE(Input::PointerWentUp() && !Input::PointerDown());
    EXPECT_EQ(Input::Touches()[0].phase, TouchPhase::Ended);
    Step();
    EXPECT_TRUE(Input::PointerWentDown());

    Input::Feed({Happening::KeyDown, 0, {}, "A"});
    Input::Feed({Happening::KeyUp, 0, {}, "A"});
    Step();
    EXPECT_TRUE(Input::WentDown("A") && Input::IsDown("A") && !Input::WentUp("A"));
    EXPECT_EQ(Input::Axis("Horizontal"), -1);
    Step();
    EXPECT_TRUE(Input::WentUp("A") && !Input::IsDown("A") && !Input::WentDown("A"));
}

TEST_F(InputTest, ASecondFingerIsNotThePointer) {
    using Input::Happening;
    Input::Feed({Happening::TouchDown, 0, {1, 1}});
    Input::Feed({Happening::TouchDown, 1, {7, 7}});
    Step();
    Input::Feed({Happening::TouchUp, 0, {2, 2}});
    Step();
    // The pointer keeps the place where its own finger lifted, though the second finger still
    // rests at {7, 7}.
    EXPECT_EQ(Input::PointerPosition(), (Vector2{2, 2}));
    Step();
    EXPECT_FALSE(Input::PointerDown());
    EXPECT_EQ(Input::Touches().size(), 1u);
}

TEST_F(InputTest, TypedLettersKeepTheirOrderInASlowFrame) {
    using Input::Happening;
    for (const char* key : {"1", "1", "2"}) {
        Input::Feed({Happening::KeyDown, 0, {}, key});
        Input::Feed({Happening::Text, 0, {}, key});
        Input::Feed({Happening::KeyUp, 0, {}, key});
    }
    std::string typed;
    // The same key comes twice in one frame, so five steps leave room for presses that are spread
    // out.
    for (int i = 0; i < 5; i++) Step(), typed += Input::TypedText();
    EXPECT_EQ(typed, "112");
}

TEST_F(InputTest, ASlowFrameLosesNoPlaceOfAStroke) {
    using Input::Happening;
    using Places = std::vector<Vector2>;
    Input::Feed({Happening::TouchDown, 0, {1, 1}});
    Input::Feed({Happening::TouchMove, 0, {2, 5}});
    Input::Feed({Happening::TouchMove, 0, {3, 1}});
    Step();
    EXPECT_EQ(Input::PointerPath(), (Places{{1, 1}}));
    Step();
    // Moves that waited behind the press arrive together, with every place in order.
    EXPECT_EQ(Input::PointerPath(), (Places{{2, 5}, {3, 1}}));
    Step();
    EXPECT_EQ(Input::PointerPath(), Places{});
    Input::Feed({Happening::TouchMove, 0, {4, 5}});
    Input::Feed({Happening::TouchUp, 0, {5, 1}});
    Step();
    // The place of the release belongs to the path too.
    EXPECT_EQ(Input::PointerPath(), (Places{{4, 5}, {5, 1}}));
}

TEST_F(InputTest, EveryPressIsSeenOnceByTheStepsAtAnyFrameRate) {
    int inSteps = 0, inFrames = 0;
    Subscriptions watching;
    watching += EveryPhysicsStep().Subscribe([&] { inSteps += Input::WentDown("Space"); });
    watching += EveryFrame().Subscribe([&] { inFrames += Input::WentDown("Space"); });
    auto press = [&](float frameSeconds) {
        Input::Feed({Input::Happening::KeyDown, 0, {}, "Space"});
        Input::Feed({Input::Happening::KeyUp, 0, {}, "Space"});
        // The seven frames last from 0.05 seconds at 144 a second to 0.7 at 10; three rates with
        // ten presses each make 30.
        for (int i = 0; i < 7; i++) loop.Step(frameSeconds);
    };
    for (float frameSeconds : {1 / 144.0f, 1 / 60.0f, 1 / 10.0f})
        for (int i = 0; i < 10; i++) press(frameSeconds);
    EXPECT_EQ(inSteps, 30);
    EXPECT_EQ(inFrames, 30);

    Time::SetScale(0);
    press(FRAME);
    Time::SetScale(1);
    Step(2);
    // The press was made at scale 0, so it must not turn up in the physics steps that follow the
    // pause.
    EXPECT_EQ(inSteps, 30) << "pressed in a pause";
}
