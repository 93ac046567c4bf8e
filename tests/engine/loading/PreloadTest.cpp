/*
 * Checks that a preload does its work before the scene is asked for, and that its results live no
 * longer than they should. Preload::Begin starts the work, and the tests take steps with short
 * sleeps until a painting exists or the progress of a load stops rising. The fixture finds the
 * painting by the same map and theme that the scene uses.
 */
#include "engine/loading/Preload.h"

#include <set>
#include <thread>

#include "engine/core/Scene.h"
#include "engine/render/Texture.h"
#include "engine/render/Window.h"
#include "engine/terrain/Painting.h"
#include "engine/terrain/Terrain.h"
#include "engine/terrain/TerrainMap.h"
#include "tests/support/World.h"

struct PreloadTest : World {
    static std::shared_ptr<Painting> MeadowPainting() {
        return Painting::Find(*Resources::Load<TerrainMap>("Levels/Meadow"),
                              *Resources::Load<Theme>("Themes/Meadow"));
    }
};

TEST_F(PreloadTest, ATerrainIsPaintedBeforeItsSceneComesAndGoesWithIt) {
    Preload::Begin("Meadow");
    // The sleeps give work outside the step time to go on; 3000 rounds of 10 milliseconds give up
    // after some 30 seconds.
    for (int frame = 0; frame < 3000 && !MeadowPainting(); frame++) {
        Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    // A weak pointer keeps nothing alive, so it shows whether the scene alone holds the painting
    // and lets go of it.
    std::weak_ptr<Painting> painting = MeadowPainting();
    ASSERT_FALSE(painting.expired());

    Scenes::Load("Meadow");
    Step(2);
    ASSERT_FALSE(painting.expired());
    EXPECT_EQ(Terrain::Active()->map, painting.lock()->map);
    EXPECT_TRUE(painting.lock()->wash);
    Scenes::Unload("Meadow");
    EXPECT_TRUE(painting.expired());
}

TEST_F(PreloadTest, ALoadThatSomebodyWatchesTellsHowFarThePreloadIs) {
    Window::Open({.title = "test", .width = 200, .height = 100});
    Preload::Begin("Meadow");
    auto load = Scenes::LoadInBackground("Meadow");
    // A load that may not activate waits at 0.9, which is where the loop stops.
    load->mayActivate = false;
    std::set<float> seen;
    for (int frame = 0; frame < 3000 && load->progress < 0.9f; frame++) {
        Step();
        seen.insert(load->progress);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    EXPECT_EQ(load->progress, 0.9f);
    EXPECT_GT(seen.size(), 3u);
    ASSERT_TRUE(MeadowPainting());
    EXPECT_TRUE(MeadowPainting()->wash);
}

TEST_F(PreloadTest, WhoComesEarlyGetsTheSamePicture) {
    Resources::Forget();
    Preload::Begin("Meadow", {"Props/Tree"});
    Step(5);
    auto tree = Resources::Load<Texture>("Props/Tree");
    EXPECT_EQ(tree->path, "Props/Tree");
    // Compared as encoded pictures, so the early one must match the file pixel for pixel.
    EXPECT_EQ(tree->EncodePng(), Texture::DecodePng(*Resources::LoadFile("Props/Tree.png"))->EncodePng());
    Preload::Begin("Level_4x2");  // in the middle of the first
}
