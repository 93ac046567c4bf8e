/*
 * Joins rain and wind into one storm and places its effect. ApplyCombinationDetails merges the
 * members' bounds and keeps the spot of the rain's effect in belowCloud before moving that effect.
 * ConnectToInput then builds the effect bounds and has StartProjection place them, which reads
 * belowCloud, so the details must come first for that spot to count.
 */
#include "game/pencils/combinations/StormDrawing.h"

#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"
#include "game/audio/FMODController.h"
#include "game/drawing/DrawingUtilities.h"
#include "game/foundation/VORK2ResourceManager.h"
#include "game/pencils/PencilKind.h"

static constexpr float THUNDERHEAD_HEIGHT = 15;

void StormDrawing::ApplyCombinationDetails() {
    ComboDrawing::ApplyCombinationDetails(true);
    PlaySoundAt(AudioReference::StormCombo, &object);
    Silence(DrawingType::Wind);
    // Starting from a member's rectangle keeps the storm's earlier bounds out of the union. It
    // needs at least one member.
    screenBounds = Members().front()->screenBounds;
    for (auto& member : Members())
        screenBounds = DrawingUtilities::MergeRectangle(screenBounds, member->screenBounds);
    for (auto& rain : Members(DrawingType::Rain)) {
        // Must be read before the effect is moved below. With several such rains the last one
        // decides.
        if (rain->pencilEffect && rain->hasInteractionObject)
            belowCloud = rain->pencilEffect->transform.Position();
        if (rain->pencilEffect) rain->pencilEffect->transform.SetPosition(transform.Position());
        // Its fair-weather cloud would hide the lightning.
        if (auto cloud = rain->object.GetComponentInChildren<ParticleSystem>())
            cloud->object.SetActive(false);
    }
}

void StormDrawing::ConnectToInput() {
    WorldDrawing::ConnectToInput();
    if (auto resources = VORK2ResourceManager::Instance())
        effectParticlesObject = resources->lightningStormEffect;
    CreateEffectBounds();
    StartProjection();
}

void StormDrawing::CreateEffectBounds() {
    WorldDrawing::CreateEffectBounds();
    // Only the particle system is raised, by 15 units; the bounds themselves stay put.
    if (effectParticleSystem) effectParticleSystem->transform.Translate(Vector3::Up * THUNDERHEAD_HEIGHT);
    if (effectParticleEmitter) effectParticleEmitter->transform.SetLocalScale(kind->effectScale * 2.5f);
}

void StormDrawing::StartProjection() {
    if (!effectBoundsInst) return;
    // The centre of the bounds goes to screen space and is projected back into the world, which
    // gives the storm its own position.
    transform.SetPosition(
        GetProjectedPosition(mainCamera->WorldToScreen(effectBoundsInst->transform.Position())));
    if (hasInteractionObject || !belowCloud) return;  // it was drawn on a thing, or on nothing
    // Bounds and rain effects move together, so that both are over the same spot.
    effectBoundsInst->transform.SetPosition(*belowCloud);
    for (auto& rain : Members(DrawingType::Rain))
        if (rain->pencilEffect) rain->pencilEffect->transform.SetPosition(*belowCloud);
}

Vector3 StormDrawing::GetProjectedPosition(Vector3 screenPoint) {
    return LandOnThing(screenPoint, transform.Position());
}
