/*
 * Checks how one scene takes the place of another, directly, in the background or as an addition.
 * Guest notes when its object comes and goes, and the fixture defines two small scenes, Home and
 * Away, and begins in Home. A Load called outside the loop is finished when it returns, whereas
 * one asked for from running code waits until that code is done.
 */
#include "engine/core/Scene.h"

#include "tests/support/Complaints.h"
#include "tests/support/World.h"

using Lines = std::vector<std::string>;

struct Guest : Component {
    static inline Lines heard;
    void OnCreate() override { heard.push_back(object.name + " comes"); }
    void OnDestroy() override { heard.push_back(object.name + " goes"); }

    // Takes the name by value because it is kept across waits; the two pointers must outlive the
    // routine.
    Routine Travel(std::string to, std::vector<float>* seen, bool* oldLives) {
        auto load = Scenes::LoadInBackground(to);
        // Set before the first wait, so the load has no chance to activate the scene before it is
        // held back.
        load->mayActivate = false;
        while (load->progress < 0.9f) co_await NextFrame();
        seen->push_back(load->progress);
        *oldLives = Scenes::IsLoaded("Home");
        // Gives the load time to go on by itself; the second reading shows that it stays at 0.9
        // while it is held.
        co_await Seconds(0.1f);
        seen->push_back(load->progress);
        load->mayActivate = true;
    }
};

struct SceneTest : World {
    Complaints complaints;

    SceneTest() {
        // The list is static and may still hold lines from the test before.
        Guest::heard.clear();
        // Each builder copies its name, because it runs long after the loop variable is gone.
        for (std::string name : {"Home", "Away"})
            Scenes::Define(name, [name] { SceneObject::Create(name)->AddComponent<Guest>(); });
        Scenes::Load("Home");
    }
    Lines Heard() { return std::exchange(Guest::heard, {}); }
};

TEST_F(SceneTest, TheOldSceneGoesBeforeTheNewOneComes) {
    auto friendly = SceneObject::Create("friend", Find::ByName("Home"));
    friendly->AddComponent<Guest>();
    // Friend is a child of Home's object, which is about to go, so keeping it must also part it
    // from its parent.
    friendly->KeepAcrossScenes();
    Heard();
    bool wentOn = false;
    EveryFrame().First().Subscribe([&](float) {
        Scenes::Load("Away");
        // Right after the call the old scene is still whole and the new one not there yet.
        wentOn = Find::ByName("Home") && !Scenes::IsLoaded("Away");
    });
    Step();
    EXPECT_TRUE(wentOn);
    EXPECT_EQ(Heard(), (Lines{"Home goes", "Away comes"}));
    EXPECT_TRUE(Find::ByName("friend"));
    EXPECT_EQ(Scenes::Active().name, "Away");

    // With true the scene is added: Away stays, and stays the active one.
    Scenes::Load("Home", true);
    EXPECT_EQ(Heard(), (Lines{"Home comes"}));
    EXPECT_EQ(Scenes::Active().name, "Away");
    Scenes::Unload("Away");
    EXPECT_EQ(Heard(), (Lines{"Away goes"}));
    EXPECT_TRUE(Scenes::IsLoaded("Home"));
}

TEST_F(SceneTest, ASceneInTheBackgroundWaitsUntilItMayCome) {
    auto traveller = SceneObject::Create("traveller")->AddComponent<Guest>();
    std::vector<float> seen;
    bool oldLives = false;
    traveller->StartRoutine(traveller->Travel("Away", &seen, &oldLives));
    Run(0.3f);
    EXPECT_EQ(seen, (std::vector<float>{0.9f, 0.9f}));
    EXPECT_TRUE(oldLives);
    EXPECT_FALSE(Scenes::IsLoaded("Home"));
    EXPECT_TRUE(Find::ByName("Away"));

    // Also a load that nobody holds back is seen at 0.9 while the old scene lives.
    float progress = 0;
    auto load = Scenes::LoadInBackground("Home");
    auto watcher = SceneObject::Create()->AddComponent<Guest>();
    // The watcher belongs to the old scene, so its routine can note the progress only if 0.9 shows
    // in a frame before that scene goes.
    watcher->StartRoutine(
        AfterWait(Until([&] { return load->progress >= 0.9f; }), [&] { progress = load->progress; }));
    Step(3);
    EXPECT_EQ(progress, 0.9f);
    EXPECT_TRUE(load->done);
    EXPECT_EQ(load->progress, 1);
}

TEST_F(SceneTest, ASceneMayLeadOnToTheNextOne) {
    struct Signpost : Guest {
        // The request waits until the hooks of this scene are over, so the active scene is still
        // Crossing after the call.
        void OnCreate() override {
            Guest::OnCreate();
            Scenes::Load("Away");
            EXPECT_EQ(Scenes::Active().name, object.name) << "its own hooks come first";
        }
        void OnDestroy() override {
            Guest::OnDestroy();
            // Asked for while Crossing makes room for Away. It does not replace that load but
            // follows it, so Away comes and goes before Home returns.
            Scenes::Load("Home");
        }
    };
    Scenes::Define("Crossing", [] { SceneObject::Create("Crossing")->AddComponent<Signpost>(); });
    Heard();
    Scenes::Load("Crossing");
    EXPECT_EQ(Heard(), (Lines{"Home goes", "Crossing comes", "Crossing goes", "Away comes", "Away goes",
                              "Home comes"}));
}

TEST_F(SceneTest, AFailedLoadLeavesEverythingAsItWas) {
    Heard();
    // A direct load throws, while one in the background has no caller left to throw to and is
    // marked as failed; neither ends the old scene.
    EXPECT_THROW(Scenes::Load("Nowhere"), Error);
    auto load = Scenes::LoadInBackground("Nowhere");
    Step(2);
    EXPECT_TRUE(load->Failed());
    EXPECT_EQ(Heard(), Lines{});
    EXPECT_TRUE(Find::ByName("Home"));
}

TEST_F(SceneTest, AnAddedSceneIsNeverTheActiveOne) {
    struct Asker : Guest {
        void OnCreate() override {
            // Does not call Guest's hook, so this line stands alone. The object already belongs to
            // Menu while Home is still the active scene.
            heard.push_back(object.GetScene()->name + " in " + Scenes::Active().name);
        }
    };
    Scenes::Define("Menu", [] { SceneObject::Create()->AddComponent<Asker>(); });
    Heard();
    Scenes::Load("Menu", true);
    EXPECT_EQ(Heard(), (Lines{"Menu in Home"}));
}
