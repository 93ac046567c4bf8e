/*
 * Runs the delayed start of a particle effect in a test world and looks at it before and after the
 * delay.
 */
#include "game/foundation/ParticleRandomizer.h"

#include "engine/particles/ParticleSystem.h"
#include "tests/support/World.h"

using ParticleRandomizerTest = World;

TEST_F(ParticleRandomizerTest, TheSparksHideAndPlayAfterTheDelay) {
    auto menu = SceneObject::Create("menu")->AddComponent<Component>();
    auto sparks = SceneObject::Create("sparks")->AddComponent<ParticleSystem>();
    sparks->playsByItself = false;
    sparks->bursts = {{.count = 5}};
    // The menu hosts the routine because the sparks' own object is inactive during the wait;
    // between 0.4 and 0.6 seconds it comes back and bursts.
    menu->StartRoutine(sparks->object.AddComponent<ParticleRandomizer>()->PlayWithDelay());
    Run(0.4f);
    EXPECT_FALSE(sparks->object.IsActive());
    Run(0.2f);
    EXPECT_EQ(sparks->Particles().size(), 5u);
}
