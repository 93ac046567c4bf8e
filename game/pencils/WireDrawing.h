#pragma once

#include "game/pencils/WorldDrawing.h"

class DrawnMesh;

// Carries power from one thing to another.
class WireDrawing : public WorldDrawing {
public:
    virtual void SetupDrawnWire(const DrawnMesh& stored, Ref<SceneObject> parent) = 0;
};
