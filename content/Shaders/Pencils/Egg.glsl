// The pen line around an egg.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    Paint(mix(INK, pencil, 0.15), Within(Out(), 0.6 + 0.35 * Noise(vec2(along * 0.7, 0.0))));
}
#endif
