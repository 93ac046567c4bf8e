#pragma once

#include <optional>
#include <vector>

#include "engine/core/DateTime.h"
#include "engine/core/Object.h"
#include "game/foundation/DrawingAttributes.h"
#include "game/foundation/DrawingTypes.h"

class SceneObject;
enum class PalloColor : int;

ENUM(Hand, Left, Right, None)

// What the hero can hold and swing.
class ITool {
public:
    virtual ~ITool() = default;

    virtual ToolType GetToolType() const = 0;
    virtual void SetToolType(ToolType type) = 0;
    virtual PalloColor ToolColor() const = 0;
    virtual void SetToolColor(PalloColor color) = 0;
    virtual float ToolPower() const = 0;
    virtual void SetToolPower(float power) = 0;
    virtual float ToolSpeed() const = 0;  // of the swing; 1 is as it was animated
    virtual std::optional<DateTime> LastModified() const = 0;
    virtual void SetLastModified(std::optional<DateTime> time) = 0;
    // The kinds of tool that it counts as; empty unless Tool is among them.
    virtual std::vector<DrawingAttributes::AttributeType> GetToolAttributes() const = 0;

    virtual void SetHand(Hand newHand) = 0;
    virtual void Equip(Hand newHand, Ref<SceneObject> handSpot) = 0;
};
