/*
 * Collects the root's materials and crystals at the start and, when cleansed, animates both with
 * tweens.
 */
#include "game/creatures/bosses/tree/GuardianTreeRoot.h"

#include "engine/animation/Tween.h"
#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Material.h"
#include "engine/render/Renderer.h"

REFLECT(GuardianTreeRoot) {
    FIELD(rootObj);
    FIELD(corruptionCrystalContainer);
    OPERATION(Cleanse);
}

void GuardianTreeRoot::OnStart() {
    if (rootObj)
        for (auto& renderer : rootObj->GetComponentsInChildren<MeshRenderer>())
            if (renderer->material) rootMaterials.push_back(renderer->OwnMaterial());
    if (corruptionCrystalContainer) crystalPivots = corruptionCrystalContainer->Children();
}

// Works on the lists that OnStart fills; before that both are empty. The offset slides from 0 to
// -0.5, half the texture's height, in half a second, while the crystals take a full one.
void GuardianTreeRoot::Cleanse() {
    constexpr float HEALTHY_HALF = -0.5f, SLIDE_SECONDS = 0.5f, SHRINK_SECONDS = 1;
    Tween::Value(this, 0.0f, HEALTHY_HALF, SLIDE_SECONDS, [this](float offset) {
        for (auto& material : rootMaterials) material->textureOffset = {0, offset};
    });
    for (auto& pivot : crystalPivots)
        if (pivot) Tween::Scale(pivot, {0, 0, 0}, SHRINK_SECONDS);
}
