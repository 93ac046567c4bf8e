#pragma once

// The clock as of the current frame. Game time follows the scale and stands still at 0; real time does not.
namespace Time {
float Now();        // seconds of game time since the start
float Delta();      // of game time since the frame before
float RealNow();
float RealDelta();
int Frame();        // number of the frame, from 1

float Scale();
void SetScale(float scale);

constexpr float PHYSICS_STEP = 0.02f;
}  // namespace Time
