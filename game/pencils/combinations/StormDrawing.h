#pragma once

#include <optional>

#include "game/pencils/ComboDrawing.h"

// Rain and wind across each other: lightning strikes what lies beneath.
class StormDrawing : public ComboDrawing {
public:
    StormDrawing() { Become(DrawingType::Storm); }
    void ApplyCombinationDetails() override;

protected:
    void ConnectToInput() override;
    void CreateEffectBounds() override;
    Vector3 GetProjectedPosition(Vector3 screenPoint) override;

private:
    void StartProjection();

    std::optional<Vector3> belowCloud;  // what that would rain on
};
