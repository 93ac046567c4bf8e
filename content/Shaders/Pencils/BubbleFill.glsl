// Clear in the middle, all colours towards the rim, and a window's light on it. It bursts at once.
#define OWN_END
#include "Shaders/Pencils/Fill.inc"
#ifndef VERTEX
void Look() {
    float swirl = rim * 5.0 + Noise(spot * 1.5 + _Time * 0.5) * 4.0 + _Time;
    vec3 shimmer = 0.8 + 0.2 * cos(swirl + vec3(0.0, 2.1, 4.2));
    Paint(mix(pencil, shimmer, rim), 0.22 + 0.62 * rim * rim * rim);
    float side = dot(normalize(spot + 0.0001), vec2(-0.6, 0.8));
    Paint(PAPER, 0.95 * Within(abs(rim - 0.72), sqrt(max(side - 0.88, 0.0)) * 0.26 - 0.005));
    Paint(PAPER, 0.6 * Within(abs(rim - 0.8), sqrt(max(-side - 0.8, 0.0)) * 0.09 - 0.005));
    Paint(PAPER, 0.95 * Within(distance(spot, vec2(0.05, 0.72)), 0.06));
}
float Left(vec2 at) { return step(_Gone, 0.03); }
#endif
