#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"

struct RaycastHit {
    Ref<Collider> collider;
    Ref<SceneObject> object;  // the collider's
    Vector3 point, normal;
    float distance = 0;
    Vector2 uv;         // on a mesh collider whose mesh has texture coordinates
    int triangle = -1;  // on a mesh collider
};

// Questions to the world of colliders, and its settings:
//
//   if (auto hit = Physics::Raycast({foot, Vector3::Down}, 40, 1 << TERRAIN)) shadow.SetPosition(hit->point);
//   Physics::SetGravity({0, -50, 0});
//   Physics::SetLayersTouch(HERO, DECORATION, false);
//
// Rays see everything as it is now: what was just created, moved or
// switched off counts, also while the game's time stands still. Triggers are hit like solids.
namespace Physics {
constexpr uint32_t ALL_LAYERS = ~0u;  // a mask has the bit 1 << layer
constexpr float FAR = 10000;

std::optional<RaycastHit> Raycast(const Ray& ray, float distance = FAR, uint32_t layers = ALL_LAYERS);
// The nearest first.
std::vector<RaycastHit> RaycastAll(const Ray& ray, float distance = FAR, uint32_t layers = ALL_LAYERS);

// Whether things on two layers notice each other; all do at first.
void SetLayersTouch(int layer, int other, bool touch);
bool DoLayersTouch(int layer, int other);

Vector3 Gravity();
void SetGravity(Vector3 gravity);  // at first 9.81 downwards
}  // namespace Physics
