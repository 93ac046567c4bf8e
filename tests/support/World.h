#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"

// A test with a frame loop of its own, whose clock it drives itself.
class World : public testing::Test {
public:
    static constexpr float FRAME = 1 / 50.0f;  // as long as a physics step

    Loop loop;

    void Step(int frames = 1) {
        while (frames-- > 0) loop.Step(FRAME);
    }
    void Run(float seconds) { Step(int(seconds / FRAME + 0.5f)); }
};
