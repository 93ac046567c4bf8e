/*
 * Destroys a parent with a child below it while their own hooks interfere. Destroy takes effect in
 * the next Step: OnDisable runs through the tree first, then OnDestroy, parent before child. Each
 * Mortal writes both hooks to a shared log and then carries out its lastWill, where a test
 * detaches, adds or destroys objects at the worst moment.
 */
#include "tests/support/World.h"

// Does what it is told when it goes.
struct Mortal : Component {
    std::string* log = nullptr;
    std::function<void()> lastWill = [] {};
    int frames = 0;

    void OnFrame() override { frames++; }
    void OnDisable() override { *log += object.name + " off, "; }
    void OnDestroy() override {
        *log += object.name + " gone, ";
        lastWill();
    }
};

struct DestructionTest : World {
    static inline std::string log;
    Ref<Mortal> platform = Make("platform"), hero = Make("hero", &platform->object);

    static Ref<Mortal> Make(const char* name, Ref<SceneObject> parent = {}) {
        auto made = SceneObject::Create(name, parent)->AddComponent<Mortal>();
        made->log = &log;
        return made;
    }
    void DestroyPlatform() {
        log.clear();
        platform->object.Destroy();
        Step();
    }
    // Runs after the test's body, whose locals are gone by then, so a hook of an object still
    // alive here must not refer to them.
    ~DestructionTest() override {
        Scenes::Define("Next", [] {});
        Scenes::Load("Next");  // hangs on an object that is only half dead
        EXPECT_TRUE(Find::Roots().empty());
    }
};

TEST_F(DestructionTest, AChildThatIsLetGoInTimeLivesOn) {
    auto waiting = hero->StartRoutine(AfterWait(Seconds(1), [] {}));
    // The platform's OnDestroy comes before the hero's, so the hero is freed before its own end is
    // announced.
    platform->lastWill = [&] { hero->object.SetParent(nullptr); };
    DestroyPlatform();
    EXPECT_THAT(log, testing::Not(testing::HasSubstr("hero gone")));
    ASSERT_TRUE(hero);
    int frames = hero->frames;
    Step();
    EXPECT_EQ(hero->frames, frames + 1);
    EXPECT_TRUE(waiting.Running());
}

TEST_F(DestructionTest, AChildThatHeardOfItsEndGoesWhereverItIs) {
    // Too late: the hero detaches itself within its own OnDestroy and is destroyed all the same.
    hero->lastWill = [&] { hero->object.SetParent(nullptr); };
    DestroyPlatform();
    EXPECT_EQ(log, "platform off, hero off, platform gone, hero gone, ");
    EXPECT_FALSE(hero);
    EXPECT_TRUE(Find::Roots().empty());
}

TEST_F(DestructionTest, WhatIsPutBelowGoesWithAllItsHooksAndWhatIsMadeThereNeverLives) {
    auto crate = Make("crate");
    Ref<Mortal> ghost;
    // The crate existed before and gets both hooks; the ghost is made below a dying parent and
    // never appears in the log.
    hero->lastWill = [&] {
        crate->object.SetParent(&platform->object);
        ghost = Make("ghost", &platform->object);
    };
    DestroyPlatform();
    EXPECT_EQ(log, "platform off, hero off, platform gone, hero gone, crate off, crate gone, ");
    EXPECT_FALSE(crate || ghost);
}

TEST_F(DestructionTest, HooksMayDestroyWhatIsGoingAlready) {
    hero->lastWill = [&] {
        // Fetched before DestroyNow, so that the next call does not depend on the Ref. The object
        // itself must still exist until its hook returns.
        SceneObject& own = hero->object;
        platform->object.DestroyNow();
        own.SetParent(nullptr);
    };
    DestroyPlatform();
    EXPECT_EQ(log, "platform off, hero off, platform gone, hero gone, ");
}

TEST_F(DestructionTest, AnObjectKnowsWhetherItGoesWithItsScene) {
    std::vector<bool> unloading;
    hero->lastWill = [&] { unloading.push_back(hero->object.IsUnloading()); };
    platform->lastWill = [&] {
        unloading.push_back(platform->object.IsUnloading());
        hero->object.SetParent(nullptr);
    };
    DestroyPlatform();
    Scenes::Unload(hero->object.GetScene()->name);
    // False comes from the platform, destroyed alone; true from the hero, which was let go and
    // later went with its scene.
    EXPECT_EQ(unloading, (std::vector{false, true}));
}
