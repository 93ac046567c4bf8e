/*
 * Tells reflection which fields of a stored stroke exist; Vector4Data names w first, as its
 * constructor does.
 */
#include "game/drawing/LineData.h"

#include "engine/core/Reflection.h"

REFLECT(Vector3Data) {
    FIELD(x);
    FIELD(y);
    FIELD(z);
}

REFLECT(Vector4Data) {
    FIELD(w);
    FIELD(x);
    FIELD(y);
    FIELD(z);
}

REFLECT(LineData) {
    FIELD(simplified);
    FIELD(color);
    FIELD(thickness);
    FIELD(points);
    FIELD(zIndex);
}
