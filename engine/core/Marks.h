#pragma once

#include <string_view>
#include <vector>

#include "engine/core/Maths.h"

// A component that knows places by name, such as a terrain. A scene file puts objects "at" them, and asks
// before anything in the scene is created.
class Marks {
public:
    virtual ~Marks() = default;
    virtual std::vector<Vector3> PlacesOf(std::string_view mark) const = 0;  // in the world
};
