// A bed of embers on scorched ground.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float flicker = Noise(vec2(along * 0.8, across.x * 2.0 - _Time * 4.0));
    float edge = Out() + (Noise(vec2(along * 1.2, across.x)) - 0.5) * 0.25, heat = edge + _Gone * 0.45;
    Paint(vec3(1.0, 0.7, 0.2), 0.5 * smoothstep(1.0, 0.5, Out()) * (1.0 - _Gone));
    Paint(vec3(0.42, 0.17, 0.22), Within(edge, 0.56));
    Paint(vec3(0.9, 0.3, 0.17), Within(heat, 0.46));
    Paint(vec3(1.0, 0.68, 0.2), Within(heat, 0.18 + 0.22 * flicker));
    Paint(vec3(1.0, 0.95, 0.63), Within(heat, 0.3 * flicker - 0.02));
}
#endif
