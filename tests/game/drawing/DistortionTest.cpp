/*
 * Loads the distortion prefab and checks how a moved corner bends the points of the picture, which
 * animations its skeleton has and how attacks run on it. Idle and cheer animations play on track 0
 * and attacks on track 1, so the tests read the two apart. Both tracks share one timeScale, which
 * an attack sets from the tool's speed.
 */
#include "game/drawing/Distortion.h"

#include "engine/core/Template.h"
#include "game/hero/ITool.h"
#include "tests/support/World.h"

struct DistortionTest : World {
    Ref<Distortion> rig =
        Resources::Load<Template>("Prefabs/Distortion")->Instantiate()->GetComponent<Distortion>();

    // An empty string stands for a track with nothing playing.
    std::string Playing(int track) {
        auto* found = rig->skeletonAnimation->FindTrack(track);
        return found ? found->animation : "";
    }
};

TEST_F(DistortionTest, ThePictureFollowsItsCorners) {
    std::vector<Vector3> points{{-10, 20, 1}, {10, 20}, {0, 10}, {-10, 0}, {3, 7}};
    for (Vector3 point : points) EXPECT_EQ(rig->Distort(point), point);

    rig->TR->transform.SetLocalPosition(rig->TR->transform.LocalPosition() + Vector3(0, 4));
    // The corner has moved, but the shape is read before the Step that takes the move in, so it is
    // still the old one.
    unsigned before = rig->Shape();
    Step();
    EXPECT_TRUE(rig->changed);
    EXPECT_NE(rig->Shape(), before);
    EXPECT_EQ(rig->Distort({10, 20}), Vector3(10, 24));
    EXPECT_EQ(rig->Distort({-10, 20}), Vector3(-10, 20));
    // The top right corner rose by 4, so the middle of the top edge rises by half, from 20 to 22,
    // while the bottom edge stays. The changed flag lasts for one step.
    EXPECT_EQ(rig->Distort({0, 20}), Vector3(0, 22));
    EXPECT_EQ(rig->Distort({10, 0}), Vector3(10, 0));
    Step();
    EXPECT_FALSE(rig->changed);
}

TEST_F(DistortionTest, HasEveryAnimationThatTheGameAsksFor) {
    for (auto* name : {"Get", "Cast", "Run", "Damage", "Death", "Cheer", "Wrong", "PickH", "PickV", "SwordH",
                       "SwordV", "Peel"})
        EXPECT_TRUE(rig->skeletonAnimation->Has(name)) << name;
    for (auto* name : Distortion::animNames_Idles) EXPECT_TRUE(rig->skeletonAnimation->Has(name)) << name;
    rig->SetAnimation(0, "Fly", true);  // one that does not exist
    EXPECT_EQ(Playing(0), "");
}

TEST_F(DistortionTest, AnAttackEndsBeforeTheNext) {
    struct Tool : ITool {
        ToolType type = ToolType::Pickaxe;
        ToolType GetToolType() const override { return type; }
        float ToolSpeed() const override { return 2; }

        void SetToolType(ToolType) override {}
        PalloColor ToolColor() const override { return {}; }
        void SetToolColor(PalloColor) override {}
        float ToolPower() const override { return 1; }
        void SetToolPower(float) override {}
        std::optional<DateTime> LastModified() const override { return {}; }
        void SetLastModified(std::optional<DateTime>) override {}
        std::vector<DrawingAttributes::AttributeType> GetToolAttributes() const override { return {}; }
        void SetHand(Hand) override {}
        void Equip(Hand, Ref<SceneObject>) override {}
    } tool;
    int hits = 0;
    rig->skeletonAnimation->Events().Subscribe([&](auto& event) { hits += event.event == "Attack"; });
    rig->SetIdleAnimation();
    // Chop with a pickaxe starts nothing on track 1, whereas Stab plays PickH at the tool's speed
    // of 2.
    rig->PerformAttackAnimation(&tool, InteractionType::Chop);
    EXPECT_EQ(Playing(1), "");
    rig->PerformAttackAnimation(&tool, InteractionType::Stab);
    EXPECT_EQ(Playing(1), "PickH");
    EXPECT_EQ(rig->skeletonAnimation->timeScale, 2);
    // A call during a running attack, here even without a tool, must leave that attack alone. One
    // Attack event in all shows that it was not begun again.
    rig->PerformAttackAnimation(nullptr, InteractionType::Default);
    EXPECT_EQ(Playing(1), "PickH");
    Run(1);
    EXPECT_EQ(Playing(1), "");
    EXPECT_EQ(hits, 1);
    tool.type = ToolType::Sword;
    rig->PerformAttackAnimation(&tool, InteractionType::Slash);
    EXPECT_EQ(Playing(1), "SwordV");

    rig->SetCheerAnimation();
    // Cheering sets the speed back to 1 after the sword's 2, and the rig finds its way back to an
    // idle by itself.
    EXPECT_EQ(rig->skeletonAnimation->timeScale, 1);
    Run(2);
    // The idle is one of several, so just the start of its name is compared.
    EXPECT_EQ(Playing(0).substr(0, 4), "Idle");
}
