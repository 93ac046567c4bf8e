/*
 * Tells whether the drawing behind an effect is at work, either from the effect itself or by
 * looking it up on a scene object.
 */
#include "game/pencils/PencilEffect.h"

#include "engine/core/Reflection.h"
#include "engine/core/SceneObject.h"
#include "game/pencils/WorldDrawing.h"

REFLECT(PencilEffect) {
    FIELD(effectType);
    FIELD(effectDirection);
    FIELD(worldDrawing);
}
REFLECT(LodestoneMagnetEffect) { FIELD(effectStrength); }
REFLECT(EggAttractionEffect) {}

// An effect without a drawing counts as acting here, whereas ActiveOn turns it down.
bool PencilEffect::IsActing() const { return !worldDrawing || worldDrawing->drawingActive; }

Ref<PencilEffect> PencilEffect::ActiveOn(const SceneObject& object, DrawingType type) {
    auto effect = object.GetComponent<PencilEffect>();
    if (!effect || !effect->worldDrawing) return {};
    bool fits = effect->worldDrawing->drawingActive && effect->worldDrawing->drawingType == type;
    return fits ? effect : nullptr;
}
