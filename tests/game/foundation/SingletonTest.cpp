/*
 * Covers the ways of having one instance: one that a scene supplies and others wait for, one that
 * makes itself on request, and one that is carried from scene to scene. The tests create copies,
 * change scenes and destroy the holder, then check who answers as the instance.
 */
#include "game/foundation/Singleton.h"

#include "game/foundation/DontDestroyOnSceneChange.h"
#include "tests/support/World.h"

using SingletonTest = World;

struct Conductor : WaitForSingleton<Conductor> {
    int awoken = 0;
    void OnSingletonAwake() override { awoken++; }
};

TEST_F(SingletonTest, ASecondCopyInASceneGoesAndTheFirstStays) {
    auto first = SceneObject::Create()->AddComponent<Conductor>();
    auto second = SceneObject::Create()->AddComponent<Conductor>();
    // Instance() already answers with the first before any step; the second copy is gone after the
    // next one.
    EXPECT_EQ(Conductor::Instance(), first);
    Step();
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    EXPECT_EQ(Conductor::Instance(), first);
    EXPECT_EQ(first->awoken, 1);

    first->object.Destroy();
    Step();
    EXPECT_FALSE(Conductor::Instance());
    // Once the holder is destroyed the place is free again, and a new copy takes it without being
    // removed as a duplicate.
    auto next = SceneObject::Create()->AddComponent<Conductor>();
    EXPECT_EQ(Conductor::Instance(), next);
}

TEST_F(SingletonTest, WaitingOutlivesTheCallerAndItsScene) {
    int early = 0;
    Conductor::WaitFor([&] { early++; });
    Scenes::Define("Stage", [] { SceneObject::Create()->AddComponent<Conductor>(); });
    Step(3);
    EXPECT_EQ(early, 0);
    Scenes::Load("Stage");
    Step(3);
    EXPECT_EQ(early, 1);

    int late = 0;
    // With an instance present the callback runs at once, inside WaitFor, and needs no step.
    Conductor::WaitFor([&] { late++; });
    EXPECT_EQ(late, 1);
}

namespace Quenlo {
struct Accountant : Singleton<Accountant> {
    int created = 0;
    // Counts only if Instance() already returns this object while it is being created; asking
    // there must not create another.
    void OnSingletonCreate() override { created += &Instance() == this; }
};
}  // namespace Quenlo

TEST_F(SingletonTest, AManagerMakesItselfForTheFirstWhoAsks) {
    using Quenlo::Accountant;
    EXPECT_FALSE(Accountant::Exists());
    Ref<Accountant> made = &Accountant::Instance();
    EXPECT_EQ(&Accountant::Instance(), made.Get());
    EXPECT_EQ(made->object.name, "Accountant");
    EXPECT_EQ(made->created, 1);

    Scenes::Define("Elsewhere", [] {});
    Scenes::Load("Elsewhere");
    Step(2);
    EXPECT_TRUE(made);

    made->object.DestroyNow();
    EXPECT_FALSE(Accountant::Exists());
    EXPECT_EQ(Accountant::Instance().created, 1);
}

TEST_F(SingletonTest, AnObjectThatOutlivesItsSceneReplacesItsNextCopy) {
    for (bool goes : {false, true}) {
        Ref<DontDestroyOnSceneChange> latest;
        Scenes::Define("Camp", [&] {
            auto tent = SceneObject::Create("Tent");
            // Inactive until the flag is set, because the component may act on
            // DestroyOnSceneChange as soon as it wakes.
            tent->SetActive(false);
            latest = tent->AddComponent<DontDestroyOnSceneChange>();
            latest->DestroyOnSceneChange = goes;
            tent->SetActive(true);
        });
        Scenes::Load("Camp");
        Step(2);
        // The second load overwrites latest, so the first copy needs a reference of its own.
        auto first = latest;
        Scenes::Load("Camp");
        Step(2);
        EXPECT_EQ(bool(first), !goes);
        EXPECT_EQ(bool(latest), goes);
        EXPECT_EQ(DontDestroyOnSceneChange::Instance(), goes ? latest : first);
        // The survivor would otherwise still hold the place in the next round and displace its
        // first copy.
        if (!goes) first->object.DestroyNow();
    }
}
