#include "tests/support/World.h"

using ObjectTest = World;

struct Teller : Component {
    static inline std::vector<std::string> heard;
    void Say(const std::string& what) { heard.push_back(object.name + " " + what); }

    void OnCreate() override { Say("create"); }
    void OnEnable() override { Say("enable"); }
    void OnStart() override { Say("start"); }
    void OnFrame() override { Say("frame"); }
    void OnDisable() override { Say("disable"); }
    void OnDestroy() override { Say("destroy"); }
};

using Lines = std::vector<std::string>;
static Lines Heard() { return std::exchange(Teller::heard, {}); }

TEST_F(ObjectTest, HooksComeInTheirOrder) {
    Heard();
    auto parent = SceneObject::Create("parent");
    auto child = SceneObject::Create("child", parent);
    parent->AddComponent<Teller>();
    EXPECT_EQ(Heard(), (Lines{"parent create", "parent enable"}));
    child->SetActive(false);
    auto teller = child->AddComponent<Teller>();
    EXPECT_EQ(Heard(), Lines{});
    child->SetActive(true);
    EXPECT_EQ(Heard(), (Lines{"child create", "child enable"}));
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent start", "child start", "parent frame", "child frame"}));
    parent->SetActive(false);
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent disable", "child disable"}));
    parent->SetActive(true);
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent enable", "child enable", "parent frame", "child frame"}));

    child->Destroy();
    EXPECT_TRUE(child);
    EXPECT_EQ(parent->ChildCount(), 1u);
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent frame", "child frame", "child disable", "child destroy"}));
    EXPECT_FALSE(child);
    EXPECT_FALSE(teller);
    EXPECT_THROW(teller->Say(""), Error);
    EXPECT_EQ(parent->ChildCount(), 0u);
}
