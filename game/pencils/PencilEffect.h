#pragma once

#include "engine/core/Component.h"
#include "engine/core/Maths.h"
#include "game/foundation/DrawingTypes.h"

class WorldDrawing;

// The space in which a pencil drawing acts; its object has the collider.
class PencilEffect : public Component {
public:
    DrawingType effectType = DrawingType::None;
    Vector3 effectDirection;         // of wind, and of a wire's stroke
    Ref<WorldDrawing> worldDrawing;  // none when a creature made the effect

    bool IsActing() const;  // its drawing feels the level for a step before

    // The effect on that object, if its drawing is active and of that type.
    static Ref<PencilEffect> ActiveOn(const SceneObject& object, DrawingType type);
};

// The wide zone in which a lodestone pulls, or pushes when its strength is below 0.
class LodestoneMagnetEffect : public Component {
public:
    float effectStrength = 0;
};

// The wide zone in which creatures smell an egg.
class EggAttractionEffect : public Component {};
