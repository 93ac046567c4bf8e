/*
 * Makes a closed stroke into a solid stone with a magnetic zone. The zone and the body are set up
 * with the effect's bounds, the collision shape is made on completion, and activation switches the
 * zone on. A live wire that touches the stone then doubles its size and pull, and the direction of
 * the wire's effect decides whether the pull is reversed.
 */
#include "game/pencils/LodestoneDrawing.h"

#include <algorithm>

#include "engine/animation/Tween.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "game/foundation/Constants.h"
#include "game/pencils/SwipeCounter.h"

static constexpr float ELECTRIFY_TIME = 2;
static constexpr float STONE_HEIGHT = 0.5f;

void LodestoneDrawing::CreateEffectBounds() {
    WorldDrawing::CreateEffectBounds();
    magnetEffect = CreateZone("Magnet")->AddComponent<LodestoneMagnetEffect>();
    magnetEffect->effectStrength = STRENGTH;
    auto body = object.AddComponent<Body>();
    body->SetGravity(false);
    // Who walks into it nudges it, but does not send it spinning into the sky.
    body->SetDamping(4, 4);
    body->FreezePosition(Axes::Y);
    body->FreezeRotation(Axes::All);
}

void LodestoneDrawing::Complete() {
    WorldDrawing::Complete();
    if (IsLeftOpen() || !fillMesh) {
        hasFill = false;
        return DestroyDrawingObject();
    }
    // Works on a copy, so the visible fill stays flat.
    auto solid = fillMesh->mesh->Copy();
    // The corners added below have no texture coordinates, so the old list would no longer match
    // the vertices.
    solid->uvs.clear();
    // Adds a raised copy of each corner without any triangles; the convex collider spans the space
    // between. Dividing by the scale keeps the height in world units: at a scale of 0.5, a local
    // height of 1 gives 0.5.
    for (Vector3 corner : fillMesh->originalVertices)
        solid->vertices.push_back(corner + Vector3::Up * (STONE_HEIGHT / transform.LocalScale().y));
    auto collider = object.AddComponent<MeshCollider>();
    collider->SetConvex(true);
    collider->SetMesh(solid);
}

void LodestoneDrawing::Activate() {
    WorldDrawing::Activate();
    if (magnetEffect) magnetEffect->GetComponent<Collider>()->SetEnabled(true);
    MakeInteractable(Constants::LodeBubbleTemplateFsm);
}

void LodestoneDrawing::OnTriggerEnter(Collider& other) {
    auto wire = PencilEffect::ActiveOn(other.object, DrawingType::Wire);
    // Each wire counts once, however often its contact is reported.
    if (!wire || std::ranges::count(wiresFelt, wire) > 0) return;
    wiresFelt.push_back(wire);
    wire->worldDrawing->outcome = Outcome::TakenUp;
    Electrify(wire->effectDirection);
}

// Its rings run the way in which it moves things, and as far.
static void ShowReach(const Ref<SceneObject>& effect, bool isReversed) {
    auto field = effect ? effect->FindChild("Field") : nullptr;
    auto rings = field ? field->GetComponent<ParticleSystem>() : nullptr;
    if (!rings) return;
    rings->size = 2 * rings->size.max;
    // Running the size curve backwards makes the rings move the other way.
    if (isReversed) std::ranges::reverse(rings->sizeOverLife);
}

void LodestoneDrawing::Electrify(Vector3 direction) {
    using enum Inputs::GestureType;
    float& strength = magnetEffect->effectStrength;
    bool isReversed = direction == SwipeCounter::DirectionOf(LeftSwipe) ||
                      direction == SwipeCounter::DirectionOf(DownSwipe);
    // The sign has to change before the tween reads the strength: a pull of 10 becomes -10 and
    // then grows to -20.
    if (isReversed) strength = -strength;
    ShowReach(effectParticleSystem, isReversed);
    Tween::Scale(&object, transform.LocalScale() * 2, ELECTRIFY_TIME);
    Tween::Value(magnetEffect, strength, 2 * strength, ELECTRIFY_TIME,
                 [magnet = magnetEffect](float now) { magnet->effectStrength = now; });
    // Whatever lies in the zone is to feel the change.
    auto zone = magnetEffect->GetComponent<Collider>();
    // Switching the collider off and on makes the things already inside enter it anew.
    zone->SetEnabled(false);
    zone->SetEnabled(true);
}
