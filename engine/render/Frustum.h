#pragma once

#include "engine/core/Maths.h"

// The room that a camera sees.
class Frustum {
public:
    explicit Frustum(const Matrix& toScreen);

    bool Touches(const Bounds& bounds) const;  // may say so of what lies just outside a corner

private:
    struct Side {
        Vector3 inwards;
        float offset;
    };
    Side sides[6];
};

Bounds Moved(const Bounds& bounds, const Matrix& place);  // the box around the moved box
