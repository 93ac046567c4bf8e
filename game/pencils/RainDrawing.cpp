#include "game/pencils/RainDrawing.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/Tween.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"

// Clouds belong into the sky: one without a thing behind it looks for one below, and stays where it was
// drawn.
Vector3 RainDrawing::GetProjectedPosition(Vector3 screenPoint) {
    Vector3 landing = LandOnThing(screenPoint, worldPoint);
    float step = std::max(screenBounds.height, screenBounds.width / 2) * 0.75f;
    for (int below = 1; below <= 2 && !hasInteractionObject; below++) {
        Vector3 thing = LandOnThing(screenPoint + Vector3::Down * step * float(below), worldPoint);
        if (!hasInteractionObject) continue;
        Ray ray = mainCamera->ScreenToRay(screenPoint.XY());
        Vector3 way = thing - ray.origin;
        float reach = std::hypot(way.x, way.z) / std::hypot(ray.direction.x, ray.direction.z);
        skyHeight = std::max(reach * ray.direction.y - way.y, 0.0f);
        landing = thing + Vector3::Up * skyHeight;
    }
    return landing;
}

// A mere line across is a cloud too, and rains on all that is seen below it.
void RainDrawing::GetWorldLineBounds() {
    constexpr float THINNEST = 6;
    WorldDrawing::GetWorldLineBounds();
    effectBounds.y = std::max(effectBounds.y, THINNEST);
    effectBounds.z = std::max(effectBounds.z, THINNEST);
}

void RainDrawing::Complete() {
    WorldDrawing::Complete();
    hasFill = IsClosedLoop();  // an outline is a whole cloud
    fillDecay = decayColor;
    SetFillColor(lineColor);
    if (hasFill) CreateFillMesh();
    if (fillMesh) fillMesh->material->queue += 2;  // over the inner edge of the rim
    if (interactionsHit.empty()) {
        if (effectParticleEmitter) effectParticleEmitter->Stop();
        return Die();
    }
    if (effectBoundsInst) effectBoundsInst->transform.Translate(Vector3::Down * skyHeight);
    float rise = effectTime / 2, swing = effectTime / 4, way = std::max(cloudHeight - skyHeight, 0.0f);
    Tween::Move(&object, Tween::Axis::Y, transform.Position().y + way, rise).Ease(Ease::InOutQuad);
    Tween::Value(this, center, center + Vector3::Up * way, rise, [this](Vector3 now) {
        center = now;
    }).Ease(Ease::InOutQuad);
    Tween::TurnBy(&object, Vector3::Up, 15, swing).Ease(Ease::OutQuad).OnDone([this, swing] {
        Tween::TurnBy(&object, Vector3::Up, -30, swing).Ease(Ease::InOutQuad).Yoyo(4);
    });
}
