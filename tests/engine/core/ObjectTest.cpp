/*
 * Checks the life of scene objects and their components: the order of their hooks, when
 * destruction takes effect, how they are found and what a new parent does to their place. Teller
 * writes its hooks into a shared static list, which Heard hands over and empties, so each
 * comparison covers what happened since the last call. Destroy leaves a thing alive until the end
 * of the frame, while DestroyNow ends it at once, and several tests rest on that difference.
 */
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

using Lines = std::vector<std::string>;

struct ObjectTest : World {
    Complaints complaints;
};

struct Teller : Component {
    // Static, so that lines from OnDestroy outlive the component that wrote them. It also outlives
    // a test, which is why tests that use it call Heard first.
    static inline Lines heard;
    void Say(const std::string& what) { heard.push_back(object.name + " " + what); }

    void OnCreate() override { Say("create"); }
    void OnEnable() override { Say("enable"); }
    void OnStart() override { Say("start"); }
    void OnFrame() override { Say("frame"); }
    void OnDisable() override { Say("disable"); }
    void OnDestroy() override { Say("destroy"); }
};
struct EarlyTeller : Teller {
    // The lower number goes first; the scene test below relies on it.
    static constexpr int ORDER = -10;
};

static Lines Heard() { return std::exchange(Teller::heard, {}); }

TEST_F(ObjectTest, HooksComeInTheirOrder) {
    Heard();
    auto parent = SceneObject::Create("parent");
    auto child = SceneObject::Create("child", parent);
    parent->AddComponent<Teller>();
    EXPECT_EQ(Heard(), (Lines{"parent create", "parent enable"}));
    // A component added to an inactive object gets no hook at all, not even create, until the
    // object is first active.
    child->SetActive(false);
    auto teller = child->AddComponent<Teller>();
    EXPECT_EQ(Heard(), Lines{});
    child->SetActive(true);
    EXPECT_EQ(Heard(), (Lines{"child create", "child enable"}));
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent start", "child start", "parent frame", "child frame"}));
    // The child follows its parent into inactivity but keeps its own switch, so IsActiveSelf stays
    // true and it returns with the parent. Neither create nor start comes a second time.
    parent->SetActive(false);
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent disable", "child disable"}));
    EXPECT_TRUE(child->IsActiveSelf());
    EXPECT_FALSE(child->IsActive());
    parent->SetActive(true);
    Step();
    EXPECT_EQ(Heard(), (Lines{"parent enable", "child enable", "parent frame", "child frame"}));

    // The reference, the child count and even OnFrame stay as they were until the frame is over;
    // then come disable and destroy. After that a call through the dead reference throws instead
    // of touching freed memory.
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

TEST_F(ObjectTest, ASceneIsWholeBeforeAnythingInItRuns) {
    Heard();
    // Hooks are held back until the builder has returned, which is why the check inside it finds
    // none. Then "b" comes before its parent through its ORDER, and "asleep", switched off before
    // the end, is not heard.
    Scenes::Define("Pair", [] {
        auto a = SceneObject::Create("a");
        a->AddComponent<Teller>();
        SceneObject::Create("b", a)->AddComponent<EarlyTeller>();
        SceneObject::Create("asleep")->AddComponent<Teller>()->object.SetActive(false);
        EXPECT_EQ(Heard(), Lines{});
    });
    Scenes::Load("Pair");
    EXPECT_EQ(Heard(), (Lines{"b create", "b enable", "a create", "a enable"}));
    Step();
    EXPECT_EQ(Heard(), (Lines{"b start", "a start", "b frame", "a frame"}));
}

// Destroys things in the middle of its own work.
struct Ender : Component {
    Ref<SceneObject> victim;
    bool now = false, wentOn = false;
    void OnFrame() override {
        now ? victim->DestroyNow() : victim->Destroy();
        // Reads its own object after destroying it. The reference must be false already after
        // DestroyNow, but still true after Destroy.
        wentOn = object.name == "ender" && bool(victim) == !now;
        throw Error("enough");
    }
};

TEST_F(ObjectTest, RunningCodeGoesOnWhateverItDestroys) {
    for (bool now : {false, true}) {
        auto object = SceneObject::Create("ender");
        auto ender = object->AddComponent<Ender>();
        // A plain pointer, because the reference is dead after DestroyNow. It is read by a stream
        // later in the same frame, while the memory is still kept, and the answer is copied into a
        // local; after Step it must not be followed.
        Ender* memory = ender.Get();
        ender->victim = object;
        ender->now = now;
        bool seen = false;
        EveryFrame().First().Subscribe([&](float) { seen = memory->wentOn; });
        Step();
        EXPECT_TRUE(seen);
        EXPECT_FALSE(object);
        // The error thrown after the destruction is still reported with the object's name.
        EXPECT_EQ(complaints.Take(), (Lines{"Ender of 'ender', OnFrame: enough"}));
    }
}

struct LastWish : Component {
    static inline int wishes = 0;
    // Destroys its children and its own object again from within the end, and creates a new object
    // as well; none of this may lead to a second call for the same component.
    void OnDestroy() override {
        wishes++;
        for (auto& child : object.Children()) child->DestroyNow();
        object.DestroyNow();
        SceneObject::Create("successor")->AddComponent<LastWish>();
    }
};

TEST_F(ObjectTest, EveryEndIsToldOnce) {
    LastWish::wishes = 0;
    auto parent = SceneObject::Create("parent");
    parent->AddComponent<LastWish>();
    SceneObject::Create("child", parent)->AddComponent<LastWish>();
    parent->Destroy();
    Step();
    // Parent and child each wished once and left one successor, so two successors are alive now.
    EXPECT_EQ(LastWish::wishes, 2);
    EXPECT_TRUE(Find::ByName("successor"));
    Scenes::Define("Next", [] {});
    Scenes::Load("Next");
    // The scene change ends those two, which makes 4. What they create while the scene is going
    // disappears with it and adds no further wish.
    EXPECT_EQ(LastWish::wishes, 4);
    EXPECT_FALSE(Find::ByName("successor"));
}

TEST_F(ObjectTest, SingleComponentsAndLaterTimesCanBeDestroyed) {
    Heard();
    auto object = SceneObject::Create("it");
    auto first = object->AddComponent<Teller>(), second = object->AddComponent<Teller>();
    Step();
    Heard();
    // Both components still have their frame; only then does the first one end, and GetComponent
    // finds the second.
    first->Destroy();
    Step();
    EXPECT_EQ(Heard(), (Lines{"it frame", "it frame", "it disable", "it destroy"}));
    EXPECT_FALSE(first);
    EXPECT_EQ(object->GetComponent<Teller>(), second);
    object->DestroyAfter(0.1f);
    // Four frames make 0.08 seconds, and the fifth reaches the 0.1.
    Step(4);
    EXPECT_TRUE(object);
    Step();
    EXPECT_FALSE(object);
}

// Not a component itself, which shows that a search also goes by an interface that the component
// implements.
struct Edible {
    virtual ~Edible() = default;
};
struct Apple : Component, Edible {};

TEST_F(ObjectTest, ThingsAreFoundByWhatTheyAre) {
    auto tree = SceneObject::Create("tree"), branch = SceneObject::Create("branch", tree);
    auto apple = branch->AddComponent<Apple>();
    branch->tag = "Food";
    Ref<Edible> food = tree->GetComponentInChildren<Edible>();
    // Compared by Id because the two references have different types.
    EXPECT_EQ(food.Id(), apple.Id());
    EXPECT_EQ(branch->GetComponentInParent<Teller>(), nullptr);
    EXPECT_EQ(Find::ByTag("Food"), branch);
    // Searches pass over inactive objects unless asked with true; FindChild below still finds the
    // inactive branch by its name.
    branch->SetActive(false);
    EXPECT_FALSE(Find::ByTag("Food"));
    EXPECT_FALSE(tree->GetComponentInChildren<Edible>());
    EXPECT_TRUE(tree->GetComponentInChildren<Edible>(true));
    EXPECT_EQ(Find::All<Apple>(true).size(), 1u);
    EXPECT_TRUE(tree->FindChild("branch"));
    tree->Destroy();
    Step();
    EXPECT_FALSE(food);
}

TEST_F(ObjectTest, ANewParentKeepsThePlaceInTheWorld) {
    auto parent = SceneObject::Create(), child = SceneObject::Create();
    parent->transform.SetPosition({5, 0, 0});
    parent->transform.SetRotation(Quaternion::Euler(0, 90, 0));
    parent->transform.SetLocalScale({2, 2, 2});
    child->transform.SetPosition({1, 2, 3});
    // The child's local values are recomputed against the moved, turned and enlarged parent, so
    // its place, size and direction in the world stay the same.
    child->SetParent(parent);
    EXPECT_EQ(child->transform.Position(), (Vector3{1, 2, 3}));
    EXPECT_EQ(child->transform.Scale(), Vector3::One);
    EXPECT_EQ(child->transform.Forward(), Vector3::Forward);
    // Moves along the world's x axis in spite of the parent's turn, so the child goes from x = 1
    // to 2.
    parent->transform.Translate({1, 0, 0});
    EXPECT_EQ(child->transform.Position(), (Vector3{2, 2, 3}));
    // An object cannot become the child of its own child.
    EXPECT_THROW(parent->SetParent(child), Error);
    // With false the local values are kept instead of the place in the world; without a parent the
    // two are the same.
    child->SetParent(nullptr, false);
    EXPECT_EQ(child->transform.Position(), child->transform.LocalPosition());
}
