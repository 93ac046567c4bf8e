/*
 * Hands questions and settings to the one PhysicsWorld. A new setting is kept there first; then
 * the shapes or bodies are marked, and take it up with the world's next changes.
 */
#include "engine/physics/Physics.h"

#include "engine/physics/PhysicsWorld.h"

std::optional<RaycastHit> Physics::Raycast(const Ray& ray, float distance, uint32_t layers) {
    auto hits = PhysicsWorld::Get().Cast(ray, distance, layers, false);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

std::vector<RaycastHit> Physics::RaycastAll(const Ray& ray, float distance, uint32_t layers) {
    return PhysicsWorld::Get().Cast(ray, distance, layers, true);
}

void Physics::SetLayersTouch(int layer, int other, bool touch) {
    auto& world = PhysicsWorld::Get();
    // Written in both directions, so that the table stays symmetric: SolidFilter asks it from one
    // side only. Layers wrap at 32.
    for (auto [from, to] : {std::pair(layer & 31, other & 31), std::pair(other & 31, layer & 31)})
        world.layers[from] = touch ? world.layers[from] | 1u << to : world.layers[from] & ~(1u << to);
    for (PhysicsShape* shape : world.shapes) shape->ChangeFilter();
}

bool Physics::DoLayersTouch(int layer, int other) { return PhysicsWorld::Get().Touch(layer, other); }

Vector3 Physics::Gravity() { return PhysicsWorld::Get().gravity; }

void Physics::SetGravity(Vector3 gravity) {
    auto& world = PhysicsWorld::Get();
    world.gravity = gravity;
    // Gravity is set body by body, in TakeSettings, which a refit calls.
    for (PhysicsBody* body : world.bodies) body->ChangeFit();
}
