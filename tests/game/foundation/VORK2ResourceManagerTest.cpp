/*
 * Loads the manager from a prefab on first request and again after a scene change.
 */
#include "game/foundation/VORK2ResourceManager.h"

#include "tests/support/ContentFolder.h"
#include "tests/support/World.h"

using VORK2ResourceManagerTest = World;

TEST_F(VORK2ResourceManagerTest, IsPutIntoEverySceneThatAsksForIt) {
    ContentFolder content;
    EXPECT_FALSE(VORK2ResourceManager::Instance());
    content.Write("Prefabs/VORK2ResourceManager.json", R"({"name": "Looks", "VORK2ResourceManager":
        {"pencils": [{"type": "Fire"}, {"type": "Egg"}]}})");
    // The earlier failed request must not be remembered, or the prefab written since would never
    // be found.
    auto looks = VORK2ResourceManager::Instance();
    ASSERT_TRUE(looks);
    EXPECT_EQ(VORK2ResourceManager::Instance(), looks);
    EXPECT_EQ(looks->GetPencil(PencilType::Egg).type, PencilType::Egg);
    // A type that is not listed yields a pencil of type None.
    EXPECT_EQ(looks->GetPencil(PencilType::Wind).type, PencilType::None);

    Scenes::Define("Next", [] {});
    Scenes::Load("Next");
    Step(2);
    // The manager dies with its scene, so the next request builds another.
    EXPECT_FALSE(looks);
    EXPECT_TRUE(VORK2ResourceManager::Instance());
}
