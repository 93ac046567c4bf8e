/*
 * Plays tweens against a simulated clock and looks at where the object stands afterwards. The
 * World fixture supplies that clock: Run passes a stretch of time, Step a number of frames. A
 * tween changes nothing until one of them is called, so a test can still move, destroy or cancel
 * things between starting a tween and its first frame. Time::SetScale(0) stands for a paused game.
 */
#include "engine/animation/Tween.h"

#include "engine/core/Curve.h"
#include "tests/support/World.h"

struct TweenTest : World {
    Ref<SceneObject> door = SceneObject::Create("door");
    float Height() { return door->transform.Position().y; }
};

TEST(EaseTest, EveryCurveGoesFromItsStartToItsEnd) {
    for (Ease ease : EnumValues<Ease>()) {
        EXPECT_NEAR(Eased(ease, 0), 0, 1e-5f) << ToText(ease);
        EXPECT_NEAR(Eased(ease, 1), 1, 1e-5f) << ToText(ease);
        float before = 0;
        // A step of 1/256 may change the value by at most 0.07, so a slope of up to about 18
        // passes while a break in the curve fails.
        for (float share = 0; share <= 1; share += 1 / 256.0f) {  // without a jump
            EXPECT_NEAR(Eased(ease, share), before, 0.07f) << ToText(ease) << " at " << share;
            before = Eased(ease, share);
        }
    }
    // By hand: 0.5 squared is 0.25, 1 - 0.5^3 is 0.875, and 8 * 0.25^4 is 0.03125.
    EXPECT_FLOAT_EQ(Eased(Ease::InQuad, 0.5f), 0.25f);
    EXPECT_FLOAT_EQ(Eased(Ease::OutCubic, 0.5f), 0.875f);
    EXPECT_FLOAT_EQ(Eased(Ease::InOutQuart, 0.25f), 0.03125f);
    EXPECT_GT(Eased(Ease::OutBack, 0.6f), 1.05f);
}

TEST_F(TweenTest, MovesAfterItsDelayFromWhereTheObjectIsThen) {
    int done = 0;
    auto tween = Tween::Move(door, {0, 10, 0}, 0.4f).Delay(0.2f).OnDone([&] { done++; });
    Run(0.1f);
    // Moved during the delay. At 0.4 s half of the 0.4 s move is over, so the height is midway
    // between 5 and 10; a start remembered from the call would give 5.
    door->transform.SetPosition({0, 5, 0});
    Run(0.3f);
    EXPECT_NEAR(Height(), 7.5f, 0.01f);
    Time::SetScale(0);
    Run(1);
    EXPECT_NEAR(Height(), 7.5f, 0.01f);
    EXPECT_TRUE(tween.Running());
    Time::SetScale(1);
    Run(0.2f);
    EXPECT_EQ(Height(), 10);
    EXPECT_EQ(done, 1);
    EXPECT_FALSE(tween.Running());
}

TEST_F(TweenTest, WhatATweenHeldMayStartTheNextOneWhenItGoes) {
    // The callback owns the Baton through a shared_ptr, so its destructor runs once, when the
    // finished tween drops the callback. The new tween is thus added while the old one is being
    // cleared away.
    struct Baton {
        Ref<SceneObject> door;
        ~Baton() { Tween::Move(door, {0, 3, 0}, 0.1f); }
    };
    Tween::Value({}, 0.0f, 1.0f, 0.1f, [baton = std::make_shared<Baton>(door)](float) {});
    Run(0.3f);
    EXPECT_EQ(Height(), 3);
}

TEST_F(TweenTest, GoesThereAndBackAndPlaysOneAfterAnother) {
    std::vector<float> seen;
    Tween::Value({}, 0.0f, 1.0f, 0.04f, [&](float value) {
        seen.push_back(std::round(value * 100) / 100);
    }).Yoyo(3);
    // Three passes of two frames give six values; the two spare frames show that no further call
    // comes.
    Step(8);
    EXPECT_EQ(seen, (std::vector<float>{0.5f, 1, 0.5f, 0, 0.5f, 1}));

    auto both =
        Tween::Sequence({Tween::Move(door, {0, 4, 0}, 0.1f), Tween::Move(door, {0, 0, 0}, 0.2f)}).Loop(2);
    for (int round = 0; round < 2; round++) {
        Run(0.1f);
        EXPECT_NEAR(Height(), 4, 0.01f);
        EXPECT_TRUE(both.Running());
        Run(0.2f);
        EXPECT_NEAR(Height(), 0, 0.01f);
    }
    EXPECT_FALSE(both.Running());
}

TEST_F(TweenTest, EndsWithItsObjectAndWhenCancelled) {
    auto other = SceneObject::Create("other");
    auto tick = [](float) {};
    auto interface = Tween::Value(door, 0, 1, 1, tick).OfInterface();
    auto own = Tween::Move(door, {0, 10, 0}, 1), others = Tween::Move(other, {0, 10, 0}, 1);
    // The interface tween belongs to door too, yet outlives both CancelAll calls. It also runs at
    // time scale 0, and ends only with its object.
    Tween::CancelAll(door);
    EXPECT_FALSE(own.Running());
    EXPECT_TRUE(others.Running());
    Tween::CancelAll();
    EXPECT_FALSE(others.Running());

    Time::SetScale(0);
    Run(0.5f);
    EXPECT_TRUE(interface.Running());
    EXPECT_NEAR(interface.Elapsed(), 0.5f, 0.001f);
    door->Destroy();
    Step();
    EXPECT_FALSE(interface.Running());
}

TEST_F(TweenTest, TwoAxesMoveSideBySideAndEveryStepIsTold) {
    auto wall = SceneObject::Create("wall");
    wall->transform.SetPosition({100, 1, 0});
    door->SetParent(wall, false);
    std::vector<float> heights;
    Tween::Move(door, Tween::Axis::Y, 9, FRAME * 4).OnStep([&] { heights.push_back(Height()); });
    Tween::MoveLocal(door, Tween::Axis::X, 3, FRAME * 2);
    Step(6);
    // The door begins at world height 1, taken from the wall, so four frames to 9 climb 2 each.
    // The local X move ends at 100 + 3.
    EXPECT_THAT(heights, testing::Pointwise(testing::FloatNear(0.01f), {3.0f, 5.0f, 7.0f, 9.0f}));
    EXPECT_EQ(door->transform.Position(), (Vector3{103, 9, 0}));
}

TEST_F(TweenTest, FollowsItsTargetForAsLongAsThatLives) {
    auto bird = SceneObject::Create("bird");
    Tween::MoveTo(door, bird, 1);
    bird->transform.SetPosition({0, 10, 0});
    Run(0.5f);
    EXPECT_NEAR(Height(), 5, 0.01f);
    bird->transform.SetPosition({0, 20, 0});
    bird->Destroy();
    Run(0.5f);
    // The bird's last place, 20, remains the goal after it is gone.
    EXPECT_EQ(Height(), 20);
}

TEST_F(TweenTest, JumpsAlongAPathAtTheCurvesPace) {
    auto arc = Spline::Bezier({{0, 0, 0}, {0, 8, 0}, {10, 8, 0}, {10, 0, 0}});
    Tween::MoveAlong(door, arc, 1).Ease(Curve{{0, 0}, {0.2f, 0.5f}, {1, 1}});
    Run(0.2f);
    // The curve gives 0.5 at time 0.2, and the middle of this Bezier is ((3 * 10 + 10) / 8, (3 * 8
    // + 3 * 8) / 8) = (5, 6).
    EXPECT_NEAR(Distance(door->transform.Position(), {5, 6, 0}), 0, 0.05f);
    Run(0.8f);
    EXPECT_EQ(door->transform.Position(), (Vector3{10, 0, 0}));
}

TEST_F(TweenTest, AShakeAndAPunchLeaveNoTrace) {
    Tween::Shake(door, {0, 1, 0}, 0.5f);
    Tween::Punch(door, {0.15f, 0.15f, 0}, 0.5f);
    float lowest = 0, highest = 0, widest = 0;
    for (int i = 0; i < 30; i++) {
        // Moving the door during the shake shows that the offsets are laid over its position:
        // putting back a remembered place would lose some of the 30 steps.
        door->transform.Translate({1, 0, 0});
        Step();
        lowest = std::min(lowest, Height());
        highest = std::max(highest, Height());
        widest = std::max(widest, door->transform.Scale().x);
    }
    EXPECT_LT(lowest, -0.5f);
    EXPECT_NEAR(highest, 0.8f, 0.2f);
    EXPECT_NEAR(widest, 1.15f, 0.01f);
    EXPECT_EQ(door->transform.Position(), (Vector3{30, 0, 0}));
    EXPECT_EQ(door->transform.Scale(), Vector3::One);
}
