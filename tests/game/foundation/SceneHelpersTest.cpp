/*
 * Tries the small scene helpers in a fresh world: walking and cloning objects, turning, timers,
 * routines, animation followers and components that remove themselves or their object. Each test
 * starts with an object named root and moves time on with Step or Run, since much of the work
 * happens in later frames. Where something is destroyed, the test keeps a Ref to it, which turns
 * false once the object has gone.
 */
#include "engine/animation/Animator.h"
#include "engine/core/SceneFile.h"
#include "engine/physics/Collider.h"
#include "engine/render/Renderer.h"
#include "engine/ui/Text.h"
#include "game/appflow/cutscenes/CutsceneParts.h"
#include "game/foundation/AppVersion.h"
#include "game/foundation/BoneConnector.h"
#include "game/foundation/CoroutineRunner.h"
#include "game/foundation/DestroyWhenCompleted.h"
#include "game/foundation/DrawCube.h"
#include "game/foundation/Extensions.h"
#include "game/foundation/HideOnDestroy.h"
#include "game/foundation/SceneObjectExtensions.h"
#include "game/foundation/StaticCoroutine.h"
#include "game/foundation/Timer.h"
#include "game/foundation/TransformOnly.h"
#include "game/foundation/Utilities.h"
#include "tests/support/World.h"

struct SceneHelpersTest : World {
    Ref<SceneObject> root = SceneObject::Create("root");

    // An arm that moves two units to the right in a second.
    static std::shared_ptr<SkeletonData> Reaching() {
        auto data = std::make_shared<SkeletonData>();
        data->bones.emplace_back().name = "arm";
        auto& reach = data->animations["Reach"];
        reach.duration = 1;
        reach.bones["arm"] = {{.time = 0}, {.time = 1, .move = {2, 0, 0}}};
        return data;
    }
};

TEST_F(SceneHelpersTest, ATreeIsWalkedDepthFirst) {
    auto a = SceneObject::Create("A", root), b = SceneObject::Create("B", root);
    auto leaf = SceneObject::Create("L", a);
    // The flag says whether the starting object is part of the result: root comes first here,
    // while the leaf is left out of its parents, which run from the nearest upwards.
    EXPECT_THAT(Quenlo::GetChildren(*root, true), testing::ElementsAre(root, a, leaf, b));
    EXPECT_THAT(Quenlo::GetParents(*leaf, false), testing::ElementsAre(a, root));
    EXPECT_EQ(Utilities::GetSceneObjectFullPath(leaf), "root.A.L");
}

TEST_F(SceneHelpersTest, ACloneIsPlacedInTheWorldOrBelowItsParent) {
    using enum Quenlo::TransformSpace;
    root->transform.SetPosition({10, 0, 0});
    root->transform.SetLocalScale({2, 2, 2});
    auto original = SceneObject::Create("stone");
    // Root lies at x 10 with scale 2. World ignores it and gives x 1, scale 1; PosLocal places the
    // copy at 10 + 1 * 2 = 12 but keeps world scale 1; Local also takes over the scale, 2.
    for (auto [space, x, scale] : {std::tuple{World, 1, 1}, {PosLocal, 12, 1}, {Local, 12, 2}}) {
        auto copy = Quenlo::Clone(*original, root, Vector3(1, 0, 0), {}, {}, space);
        EXPECT_EQ(copy->name, "stone");
        EXPECT_NEAR(copy->transform.Position().x, x, 1e-4f);
        EXPECT_NEAR(copy->transform.Scale().x, scale, 1e-4f);
    }
}

TEST_F(SceneHelpersTest, TurningTakesItsSteps) {
    // A point straight above gives no direction to turn to, so the turn counts as finished at
    // once.
    EXPECT_TRUE(Quenlo::TurnTowardsPoint(root->transform, {0, 5, 0}, 30));
    for (int step = 1; step <= 3; step++) {
        // The target lies 90 degrees to the right and its height is ignored; steps of 30 reach 30,
        // 60 and 90, and only the last reports true.
        EXPECT_EQ(Quenlo::TurnTowardsPoint(root->transform, {5, 3, 0}, 30), step == 3);
        EXPECT_NEAR(root->transform.EulerAngles().y, 30 * step, 0.01f);
    }
}

TEST_F(SceneHelpersTest, ATimerFollowsGameTime) {
    Quenlo::Timer timer;
    // A timer that was never started counts as finished, so callers need no separate check before
    // the first Start.
    EXPECT_TRUE(timer.Finished());
    timer.Start(2);
    Run(1);
    EXPECT_NEAR(timer.GetCompletionAmount(), 0.5f, 0.01f);
    EXPECT_FALSE(timer.Finished());
    Run(1.1f);
    // About 2.1 of 2 seconds have passed, and the amount stops at 1 instead of growing further.
    EXPECT_EQ(timer.GetCompletionAmount(), 1);
    EXPECT_TRUE(timer.Finished());
}

TEST_F(SceneHelpersTest, TheScenesRoutinesEndWithTheirHost) {
    int calls = 0;
    StaticCoroutine::Start(AfterWait(Seconds(1), [&] { calls += 10; }));
    // Destroying the host ends its routine before the second is over, so the 10 is never added.
    // The next Start has to find or make a new host, which leaves exactly 1.
    StaticCoroutine::Instance()->object.DestroyNow();
    StaticCoroutine::Start(AfterWait(Seconds(1), [&] { calls++; }));
    Run(2);
    EXPECT_EQ(calls, 1);
}

TEST_F(SceneHelpersTest, AnEffectGoesWhenItsStateIsLeft) {
    // Kept inactive while it is put together, so that the components wake with their data and
    // state name already set.
    root->SetActive(false);
    auto animator = root->AddComponent<Animator>();
    animator->data = std::make_shared<AnimatorData>();
    animator->data->skeleton = Reaching();
    // Each state names its animation and the state that follows. Reach lasts one second, so In
    // ends at 1, Out at 2, and Gone has no successor.
    animator->data->states = {{"In", "Reach", "Out"}, {"Out", "Reach", "Gone"}, {"Gone"}};
    root->AddComponent<DestroyWhenCompleted>()->state = "Out";
    root->SetActive(true);
    Run(1.5f);
    EXPECT_TRUE(Extensions::AnimatorIsPlaying(animator, "Out"));
    Run(1);
    EXPECT_FALSE(root);
    // The animator has gone along with root, so the helper must accept a dead reference and answer
    // false.
    EXPECT_FALSE(Extensions::AnimatorIsPlaying(animator));
}

TEST_F(SceneHelpersTest, AConnectedObjectFollowsItsBone) {
    auto skeleton = root->AddComponent<Skeleton>();
    skeleton->SetData(Reaching());
    // The follower is matched to the bone by its name, "arm"; its parent "hit boxes" is moved
    // below root by the connector.
    auto follower = SceneObject::Create("arm", SceneObject::Create("hit boxes"));
    root->AddComponent<BoneConnector>()->skeletonRoot = follower->Parent();
    skeleton->Play(0, "Reach");
    Run(0.5f);
    // Half of the one-second animation moves the arm half of its two units, and the follower has
    // to be there as well.
    EXPECT_NEAR(follower->transform.Position().x, 1, 0.1f);
    EXPECT_EQ(follower->Parent()->Parent(), root);
}

TEST_F(SceneHelpersTest, AMarkerKeepsOnlyItsPlace) {
    root->AddComponent<BoxCollider>();
    root->AddComponent<TransformOnly>();
    Step();
    // The marker removes itself too, not just the collider.
    EXPECT_TRUE(root->Components().empty());
}

TEST_F(SceneHelpersTest, ABoxIsShownByItsEdgesForAWhile) {
    DrawCube::DebugDrawCube({0, 1, 0}, {1, 2, 3}, root->transform, Color::Red, 1);
    // Gathering the edges below root lets the test count them, measure them together and see them
    // vanish after their second.
    for (auto& edge : Find::All<MeshRenderer>()) edge->object.SetParent(root);
    EXPECT_EQ(root->ChildCount(), 12u);
    Bounds box = Quenlo::GetBoundsInclusive(*root, false);
    // The far corner is position plus size, (0, 1, 0) + (1, 2, 3), so the position given is the
    // low corner and not the centre.
    EXPECT_LT(Distance(box.Max(), {1, 3, 3}), 0.1f);
    Run(1.1f);
    EXPECT_EQ(root->ChildCount(), 0u);
}

TEST_F(SceneHelpersTest, AThingIsNeitherSeenNorFeltInItsLastMoment) {
    auto part = SceneObject::Create("part", root);
    auto look = part->AddComponent<SpriteRenderer>();
    auto solid = part->AddComponent<BoxCollider>();
    root->AddComponent<HideOnDestroy>()->HideAndDestroy();
    // The object still exists here, but what draws it and what others collide with is already off;
    // it is destroyed before 0.3 seconds have passed.
    Run(0.1f);
    ASSERT_TRUE(root);
    EXPECT_FALSE(look->IsEnabled() || solid->IsEnabled());
    Run(0.2f);
    EXPECT_FALSE(root);
}

TEST_F(SceneHelpersTest, SmallPartsOfASceneFileDoTheirWorkAsItWakes) {
    Scenes::Define("Parts", [] {
        // Look refers to Aid by name before Aid is listed, so references must be resolved after
        // all objects are built. Aid then destroys itself, and the camera must have taken its
        // position by that time.
        SceneFile::Build(*Json::Parse(R"({ "objects": [
            { "name": "Look", "CameraLookAt": { "lookAtTransform": "Aid" } },
            { "name": "Aid", "position": [3, 0, 4], "InteractableTargetting": {} },
            { "name": "Version", "Text": {}, "AppVersionDisplay": { "buildVersion": "." } } ] })"),
                         "Parts");
    });
    Scenes::Load("Parts");
    Step(3);
    EXPECT_FALSE(Find::ByName("Aid")) << "it only helps to lay the scene out";
    EXPECT_EQ(Find::First<CameraLookAt>()->lookAtPosition, Vector3(3, 0, 4));
    EXPECT_THAT(Find::First<Text>()->text.Get(), testing::StartsWith(AppVersion::CurrentVersion().Primary()));
}

TEST_F(SceneHelpersTest, TheRunnersRoutinesOutlastTheScene) {
    bool done = false;
    // The routine starts before the scene changes; root is lost with the old scene, while the
    // routine runs on to its end.
    CoroutineRunner::RunCoroutine(AfterWait(Seconds(1), [&] { done = true; }));
    Scenes::Define("Elsewhere", [] {});
    Scenes::Load("Elsewhere");
    Run(1.1f);
    EXPECT_FALSE(root);
    EXPECT_TRUE(done);
}
