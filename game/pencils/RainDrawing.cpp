#include "game/pencils/RainDrawing.h"

#include "engine/animation/Tween.h"
#include "engine/core/SceneObject.h"
#include "engine/particles/ParticleSystem.h"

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
    float rise = effectTime / 2, swing = effectTime / 4;
    Tween::Move(&object, Tween::Axis::Y, transform.Position().y + cloudHeight, rise).Ease(Ease::InOutQuad);
    Tween::Value(this, center, center + Vector3::Up * cloudHeight, rise, [this](Vector3 now) {
        center = now;
    }).Ease(Ease::InOutQuad);
    Tween::TurnBy(&object, Vector3::Up, 15, swing).Ease(Ease::OutQuad).OnDone([this, swing] {
        Tween::TurnBy(&object, Vector3::Up, -30, swing).Ease(Ease::InOutQuad).Yoyo(4);
    });
}
