#include "engine/animation/Skeleton.h"

#include "engine/animation/Animator.h"
#include "engine/render/Camera.h"
#include "tests/support/Complaints.h"
#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

struct SkeletonTest : World {
    ContentFolder content;
    Ref<SceneObject> figure = SceneObject::Create("figure"), arm = SceneObject::Create("Arm", figure);
    Ref<Skeleton> skeleton;
    std::vector<std::string> heard;

    SkeletonTest() {
        arm->transform.SetLocalPosition({1, 1, 0});
        content.Write("Figure.json", R"({
            "bones": [ { "name": "Hand", "parent": "Arm", "position": [1, 0, 0] } ],
            "slots": [ { "name": "Glove", "bone": "Hand" } ],
            "animations": {
                "Wave": { "bones": { "Arm": [ {}, { "time": 1, "move": [0, 4, 0] } ] },
                          "slots": { "Glove": [ {}, { "time": 1, "color": "#000000" } ] },
                          "events": [ { "time": 0.5, "name": "Half" } ] },
                "Hit": { "duration": 0.2, "bones": { "Arm": [ { "move": [9, 0, 0] } ] } }
            } })");
        skeleton = figure->AddComponent<Skeleton>();
        skeleton->SetData(Resources::Load<SkeletonData>("Figure"));
        skeleton->Events().Subscribe(skeleton, [this](auto& event) { heard.push_back(event.event); });
        skeleton->Completed().Subscribe(skeleton,
                                        [this](auto& track) { heard.push_back(track.animation + " ends"); });
    }
};

TEST_F(SkeletonTest, AnimationsMoveBonesAndTellWhatHappens) {
    EXPECT_FALSE(skeleton->Play(0, "Dance"));
    EXPECT_TRUE(skeleton->Play(0, "Wave", true));
    Run(0.4f);
    EXPECT_NEAR(arm->transform.LocalPosition().y, 2.6f, 0.01f);
    EXPECT_NEAR(skeleton->FindBone("Hand")->transform.Position().x, 2, 0.01f);
    EXPECT_NEAR(skeleton->FindBone("Glove")->GetComponent<SpriteRenderer>()->color.r, 0.6f, 0.01f);
    EXPECT_TRUE(heard.empty());
    Run(0.7f);
    EXPECT_NEAR(arm->transform.LocalPosition().y, 1.4f, 0.01f);
    EXPECT_EQ(heard, (std::vector<std::string>{"Half", "Wave ends"}));
}

TEST_F(SkeletonTest, AHigherTrackWinsUntilItIsCleared) {
    skeleton->Play(0, "Wave");
    skeleton->Play(2, "Hit");
    EXPECT_EQ(skeleton->CurrentAnimation(), "Wave");
    Run(0.1f);
    EXPECT_EQ(arm->transform.LocalPosition().x, 10);
    EXPECT_FALSE(skeleton->FindTrack(2)->complete);
    Run(0.4f);
    EXPECT_EQ(arm->transform.LocalPosition().x, 10);
    EXPECT_TRUE(skeleton->FindTrack(2)->complete);
    skeleton->Clear(2);
    EXPECT_NEAR(arm->transform.LocalPosition().y, 3, 0.01f);
    skeleton->timeScale = 2;
    Run(1);
    EXPECT_NEAR(arm->transform.LocalPosition().y, 5, 0.01f);
    EXPECT_EQ(heard, (std::vector<std::string>{"Hit ends", "Half", "Wave ends"}));
    skeleton->ClearAll();
    EXPECT_EQ(arm->transform.LocalPosition(), (Vector3{1, 1, 0}));
}

TEST_F(SkeletonTest, AnAnimatorGoesFromStateToState) {
    content.Write("Door.json", R"({ "skeleton": "Figure",
        "states": [ { "name": "Shut" }, { "name": "Opening", "animation": "Wave", "next": "Open" }, { "name": "Open" } ],
        "triggers": [ { "name": "Open", "from": "Shut", "to": "Opening" }, { "name": "Shut", "to": "Shut" },
                      { "name": "Open", "from": "Open", "to": "Shut" } ] })");
    auto door = SceneObject::Create("door");
    SceneObject::Create("Arm", door);
    door->SetActive(false);
    auto animator = door->AddComponent<Animator>();
    animator->data = Resources::Load<AnimatorData>("Door");
    door->SetActive(true);
    animator->Entered().Subscribe(animator, [this](auto& state) { heard.push_back(state); });
    EXPECT_EQ(animator->State(), "Shut");
    EXPECT_EQ(animator->Progress(), 1);
    animator->SetTrigger("Open");
    Run(0.52f);
    EXPECT_NEAR(animator->Progress(), 0.5f, 0.05f);
    EXPECT_NEAR(animator->object.Child(0)->transform.LocalPosition().y, 2, 0.1f);
    animator->SetTrigger("Open");  // nothing answers yet
    EXPECT_EQ(animator->State(), "Opening");
    Run(0.6f);
    EXPECT_EQ(heard, (std::vector<std::string>{"Opening", "Open", "Shut"}));
    EXPECT_FALSE(animator->Play("Broken"));
}
