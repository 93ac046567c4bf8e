#pragma once

#include "game/pencils/WorldDrawing.h"

// A cloud that rises and rains on the thing that it was drawn over, or above. Over bare ground it dissolves.
class RainDrawing : public WorldDrawing {
public:
    float cloudHeight = 11;

    RainDrawing() { Become(DrawingType::Rain); }
    void Complete() override;

protected:
    Vector3 GetProjectedPosition(Vector3 screenPoint) override;
    void GetWorldLineBounds() override;

private:
    float skyHeight = 0;  // at which it was drawn above the thing
};
