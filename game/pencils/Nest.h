#pragma once

#include <memory>

#include "engine/core/Component.h"

class EggDrawing;
class Hatchable;
class Template;

// Where an egg hatches.
class Nest : public Component {
public:
    std::shared_ptr<Template> hatchObject;
    Ref<SceneObject> hatchInstance;
    Ref<Hatchable> hatchable;
    Ref<EggDrawing> egg;    // that lies in it
    bool occupied = false;  // an egg drawn over it rots

    bool IsEmpty() const { return !hatchInstance; }
    bool IsBrooding() const;  // until the egg hatches, or is eaten
    void SetOccupied() { occupied = true; }
    void HatchObject();
    void BurnUp();
};
