#pragma once

#include "engine/core/Component.h"

class WorldDrawing;

// The space in which a pencil drawing acts; its object has the collider.
class PencilEffect : public Component {
public:
    Ref<WorldDrawing> worldDrawing;
};
