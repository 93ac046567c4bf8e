#pragma once

#include <memory>

#include "game/foundation/Enumerations.h"
#include "game/foundation/Singleton.h"

class DrawingData;
class RararadiDrawing;

// The hero in a level.
class Player : public WaitForSingleton<Player> {
public:
    Value<bool> rararadiLoaded{false};

    virtual bool IsDead() const = 0;
    virtual bool IsMoving() const = 0;
    virtual bool HasRararadiDrawing() const = 0;
    virtual void SetRararadiDrawing(Ref<RararadiDrawing> drawing) = 0;
    virtual ToolType ToolInHand() const = 0;
    virtual void SetToolInHand(ToolType type) = 0;
    virtual bool SetActiveTool(std::shared_ptr<DrawingData> drawing) = 0;
    virtual void Unequip(bool remove) = 0;
    virtual void EnableControl(Ref<SceneObject> holder) = 0;
};
