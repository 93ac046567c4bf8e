/*
 * Sorts out what a camera cannot see: the constructor takes six planes from the matrix to the
 * screen, and Touches rejects a box that lies wholly beyond one of them.
 */
#include "engine/render/Frustum.h"

// A point is seen when each of its three coordinates on the screen lies between -w and w.
Frustum::Frustum(const Matrix& toScreen) {
    const float* m = toScreen.m;
    for (int side = 0; side < 6; side++) {
        int axis = side / 2;
        float sign = side % 2 ? -1 : 1;
        sides[side] = {{m[3] + sign * m[axis], m[7] + sign * m[4 + axis], m[11] + sign * m[8 + axis]},
                       m[15] + sign * m[12 + axis]};
    }
}

bool Frustum::Touches(const Bounds& bounds) const {
    for (auto& [inwards, offset] : sides) {
        // How far the box stretches from its center along inwards. Only when even its innermost
        // corner lies outside is the box out.
        float reach = Dot(bounds.extents, {std::abs(inwards.x), std::abs(inwards.y), std::abs(inwards.z)});
        if (Dot(bounds.center, inwards) + offset + reach < -1e-4f) return false;
    }
    return true;
}

Bounds Moved(const Bounds& bounds, const Matrix& place) {
    // Absolute values, because a turn may make another corner the outermost.
    Vector3 e = bounds.extents;
    const float* m = place.m;
    return {place.Point(bounds.center),
            {std::abs(m[0]) * e.x + std::abs(m[4]) * e.y + std::abs(m[8]) * e.z,
             std::abs(m[1]) * e.x + std::abs(m[5]) * e.y + std::abs(m[9]) * e.z,
             std::abs(m[2]) * e.x + std::abs(m[6]) * e.y + std::abs(m[10]) * e.z}};
}
