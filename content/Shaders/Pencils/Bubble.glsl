// The shimmering skin of a soap bubble. It bursts into drops.
#define OWN_END
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    vec3 shimmer = 0.82 + 0.18 * cos(along * 0.35 + _Time * 2.5 + vec3(0.0, 2.1, 4.2));
    Paint(pencil * 0.6, Within(Out(), 0.6 + 0.3 * Noise(vec2(along * 0.5, _Time))));
    Paint(mix(shimmer, pencil, 0.2), Within(Out(), 0.42));
}
float Left(vec2 at) { return Within(6.0 * _Gone, Zigzag(along * 0.4) + step(_Gone, 0.0)); }
#endif
