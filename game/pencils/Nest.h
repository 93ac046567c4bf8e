#pragma once

#include <memory>

#include "engine/core/Component.h"

class Hatchable;
class Template;

// Where an egg hatches.
class Nest : public Component {
public:
    std::shared_ptr<Template> hatchObject;
    Ref<SceneObject> hatchInstance;
    Ref<Hatchable> hatchable;
    bool occupied = false;  // an egg drawn over it rots

    bool IsEmpty() const { return !hatchInstance; }
    void SetOccupied() { occupied = true; }
    void HatchObject();
    void BurnUp();
};
