/*
 * Feeds raw touches, mouse buttons and a joystick to the hero's Inputs component and checks what
 * it makes of them: gestures, a position, a pressed state and a direction. The fixture gathers the
 * type of each gesture reported, and Touch lets one frame pass after each event so that events are
 * read one by one. Double taps and the wind shapes are switched on by named operations, as content
 * does it, before the touches begin.
 */
#include "game/hero/Inputs.h"

#include "engine/input/Input.h"
#include "game/hero/LeftJoystick.h"
#include "tests/support/World.h"

struct InputsTest : World {
    Ref<Inputs> inputs = SceneObject::Create("input")->AddComponent<Inputs>();
    std::vector<Inputs::GestureType> gestures;

    void SetUp() override {
        Step();
        inputs->observableGesture.Subscribe([this](auto& gesture) { gestures.push_back(gesture.type); });
    }
    void Touch(Input::Happening::Kind kind, Vector2 at, int finger = 0) {
        Input::Feed({.kind = kind, .finger = finger, .position = at});
        Step();
    }
};

TEST_F(InputsTest, TapsAndSwipesAreToldApart) {
    struct Case {
        Vector2 to;
        int frames;  // that the finger stays before it lifts
        std::vector<Inputs::GestureType> expected;
    };
    using enum Inputs::GestureType;
    // The finger starts at 640, 360, and y grows upwards. A drift of about 5 pixels is still a
    // tap, but 60 frames of resting is not. 50 pixels to the right is too far for a tap and too
    // short for a swipe, and a diagonal of 260 by 260 has no clear direction.
    const Case CASES[] = {
        {{640, 360}, 1, {SingleTap}},  {{645, 362}, 1, {SingleTap}}, {{640, 360}, 60, {}},
        {{900, 380}, 1, {RightSwipe}}, {{300, 330}, 1, {LeftSwipe}}, {{660, 660}, 1, {UpSwipe}},
        {{620, 60}, 1, {DownSwipe}},   {{900, 620}, 1, {}},          {{690, 360}, 1, {}}};
    for (auto& one : CASES) {
        gestures.clear();
        Touch(Input::Happening::TouchDown, {640, 360});
        Touch(Input::Happening::TouchMove, one.to);
        Step(one.frames);
        Touch(Input::Happening::TouchUp, one.to);
        Step();
        EXPECT_EQ(gestures, one.expected) << one.to.x << ", " << one.to.y;
    }
}

TEST_F(InputsTest, ASwipeCountsWhileAPalmRests) {
    constexpr int FINGER = 1, PALM = 2;
    for (bool isPalmFirst : {true, false}) {
        gestures.clear();
        // The palm lands either before or after the finger and never moves. In both orders the
        // list must hold the one swipe and nothing else, such as a tap from the palm.
        auto rest = [&] { Touch(Input::Happening::TouchDown, {1000, 600}, PALM); };
        if (isPalmFirst) rest();
        Touch(Input::Happening::TouchDown, {640, 360}, FINGER);
        if (!isPalmFirst) rest();
        for (float x : {700.0f, 800.0f, 900.0f, 1000.0f})
            Touch(Input::Happening::TouchMove, {x, 360}, FINGER);
        Touch(Input::Happening::TouchUp, {1000, 360}, FINGER);
        Touch(Input::Happening::TouchUp, {1000, 600}, PALM);
        EXPECT_EQ(gestures, std::vector{Inputs::GestureType::RightSwipe}) << isPalmFirst;
    }
}

TEST_F(InputsTest, TheFirstFingerGivesThePosition) {
    std::vector<Vector3> positions;
    std::vector<bool> pressed;
    inputs->InputPosition.Subscribe([&](Vector3 position) { positions.push_back(position); });
    inputs->Touch.Subscribe([&](bool value) { pressed.push_back(value); });
    // A frame without touches comes first and reports false.
    Step();
    Touch(Input::Happening::TouchDown, {100, 200}, 1);
    Touch(Input::Happening::TouchDown, {700, 500}, 2);
    Touch(Input::Happening::TouchUp, {700, 500}, 2);
    Touch(Input::Happening::TouchUp, {100, 200}, 1);
    // Finger 1 is down in three frames, so its place comes three times. The second finger never
    // replaces it, and the frame of the last lift gives no position.
    EXPECT_EQ(positions, std::vector<Vector3>(3, {100, 200}));
    EXPECT_EQ(pressed, (std::vector<bool>{false, true, true, true, false}));

    positions.clear();
    // The mouse gives the position while it is alone and yields as soon as a real finger touches.
    Touch(Input::Happening::TouchDown, {300, 300}, Input::MOUSE_FINGER);
    Touch(Input::Happening::TouchDown, {100, 200}, 1);
    EXPECT_EQ(positions, (std::vector<Vector3>{{300, 300}, {100, 200}}));
}

TEST_F(InputsTest, TheJoystickGivesADirection) {
    EXPECT_EQ(inputs->GetJoystickInput(), Vector2());
    auto joystick = SceneObject::Create("joystick")->AddComponent<LeftJoystick>();
    inputs->SetJoystickInput(joystick);
    joystick->inputVector = {0.3f, 0};
    // The small tilt of 0.3 is stretched to a full step to the right, while leftJoystickInput
    // keeps the raw value.
    EXPECT_EQ(inputs->GetJoystickInput(), Vector2(1, 0));
    EXPECT_EQ(inputs->leftJoystickInput, Vector3(0.3f, 0));
}

TEST_F(InputsTest, ContentMayAskForDoubleTaps) {
    ASSERT_TRUE(CallOperation(*inputs, "CreateDoubleTapGesture"));
    for (int tap = 0; tap < 2; tap++) {
        Touch(Input::Happening::TouchDown, {640, 360});
        Touch(Input::Happening::TouchUp, {640, 360});
    }
    // Other gestures, such as single taps, may be in the list too; just the number of double taps
    // is checked.
    EXPECT_THAT(gestures, testing::Contains(Inputs::GestureType::DoubleTap).Times(1));
}

TEST_F(InputsTest, TheOtherMouseButtonsPressButDrawNothing) {
    // The handler fails the test if a stroke is reported at all.
    inputs->StrokePosition.Subscribe([](Vector3) { ADD_FAILURE(); });
    Input::Feed({.kind = Input::Happening::KeyDown, .name = "Mouse Right"});
    Step();
    EXPECT_TRUE(inputs->GetTouchInput());
}

TEST_F(InputsTest, AGustIsKnownByItsShape) {
    // The expected value is the index of the matching shape, or empty for none. The straight line
    // follows a case that matched 1, so it also shows that an old match is cleared. The last way
    // has no length at all.
    struct Case {
        std::vector<Vector2> way;
        std::optional<size_t> match;
    };
    const Case CASES[] = {
        {{{100, 300}, {420, 305}, {495, 340}, {500, 420}, {420, 455}, {345, 420}}, 0},
        {{{600, 100}, {600, 260}, {580, 300}, {540, 300}, {520, 260}, {540, 220}}, 1},
        {{{100, 300}, {500, 300}}, {}},
        {{{100, 300}, {100, 300}}, {}},
    };
    ASSERT_TRUE(CallOperation(*inputs, "CreateWindPencilGesture"));
    for (auto& [way, match] : CASES) {
        Touch(Input::Happening::TouchDown, way.front());
        for (Vector2 place : way) Touch(Input::Happening::TouchMove, place);
        Touch(Input::Happening::TouchUp, way.back());
        EXPECT_EQ(inputs->WindPencilGesture()->match, match);
    }
}
