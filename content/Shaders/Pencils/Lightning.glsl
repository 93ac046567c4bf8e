// The strokes of a storm crackle.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float tick = floor(_Time * 12.0), kink = floor(along * 0.7);
    float bolt = mix(Hash(vec2(kink, tick)), Hash(vec2(kink + 1.0, tick)), fract(along * 0.7)) * 1.3 - 0.65;
    Paint(pencil, 0.55 * smoothstep(1.0, 0.2, Out()));
    Paint(vec3(0.3, 0.22, 0.45), Within(OutFrom(bolt), 0.3));
    Paint(pencil, Within(OutFrom(bolt), 0.21));
    Paint(PAPER, Within(OutFrom(bolt), 0.08));
}
#endif
