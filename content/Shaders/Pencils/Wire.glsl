// A cable with beads of light in it and arcs around it. One without power is grey, and has neither.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float live = smoothstep(0.05, 0.2, distance(pencil, pencil.gbr));
    float bead = smoothstep(0.55, 1.0, sin(along * 0.8 - _Time * 9.0)) * live;
    float tick = floor(_Time * 10.0), kink = floor(along * 1.1);
    float arc = mix(Hash(vec2(kink, tick)), Hash(vec2(kink + 1.0, tick)), fract(along * 1.1)) * 1.7 - 0.85;
    Paint(mix(pencil, PAPER, 0.6), live * (0.45 + 0.4 * bead) * smoothstep(1.0, 0.3, Out()));
    Paint(INK, Within(Out(), 0.36 + 0.08 * bead));
    Paint(pencil, Within(Out(), 0.25 + 0.08 * bead));
    Paint(PAPER, Within(Out(), 0.04 + 0.16 * bead) * (0.4 + 0.6 * bead));
    Paint(vec3(1.0, 0.97, 0.6), live * Within(OutFrom(arc), 0.08) * step(0.62, Noise(vec2(along * 0.2, tick))));
}
#endif
