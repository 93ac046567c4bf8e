// Two stems that wind around each other, and grow from the stroke's start.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float grown = clamp((_Time - _Born) * 9.0 - along * 0.08, 0.0, 1.0), wave = sin(along * 0.9);
    Paint(vec3(0.87, 0.98, 0.55), 0.6 * smoothstep(1.0, 0.4, Out()));
    Paint(INK, Within(OutFrom(-0.5 * wave), 0.2 * grown));
    Paint(vec3(0.7, 0.85, 0.35), Within(OutFrom(-0.5 * wave), 0.11 * grown));
    Paint(INK, Within(OutFrom(0.25 * wave), 0.36 * grown));
    Paint(pencil * vec3(0.5, 0.85, 1.1), Within(OutFrom(0.25 * wave), 0.26 * grown));
    Paint(pencil * 1.15, Within(OutFrom(0.25 * wave + 0.09), 0.08 * grown));
}
#endif
