// A band of broken ice in a rim of frost, with a glint that runs along it.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float jag = 0.48 + 0.26 * Zigzag(along * 0.33 + sign(across.x) * 0.2 + Noise(vec2(along * 0.4, 0.0)));
    float facet = Hash(floor(vec2(along * 0.5 + across.x * 1.1, along * 0.4 - across.x * 1.3)));
    float glint = smoothstep(0.93, 1.0, sin(along * 0.25 + across.x - _Time * 5.0));
    Paint(PAPER, 0.85 * smoothstep(1.0, 0.6, Out() + 0.25 * Noise(vec2(along * 3.0, across.x * 5.0))));
    Paint(vec3(0.2, 0.33, 0.55), Within(Out(), jag));
    Paint(mix(pencil, PAPER, 0.2 + 0.65 * facet + 0.3 * glint), Within(Out(), jag - 0.08));
}
#endif
