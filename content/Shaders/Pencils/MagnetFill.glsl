// A red pole and a blue one, marked plus and minus, with waves that run inwards.
#include "Shaders/Pencils/Fill.inc"
#ifndef VERTEX
void Look() {
    float seam = spot.x + 0.12 * (Zigzag(spot.y * 1.5) - 0.5);
    Paint(mix(vec3(0.3, 0.52, 0.85), vec3(0.9, 0.31, 0.29), Within(seam, 0.0)), 1.0);
    Paint(PAPER, 0.22 * Within(fract(rim * 2.5 + _Time * 1.5), 0.3));
    Paint(pencil * 0.4, 0.35 * Within(1.0, distance(spot, vec2(-0.1, 0.28))));
    Paint(INK, Within(abs(seam), 0.03));
    vec2 mark = abs(vec2(abs(spot.x) - 0.48, spot.y));
    Paint(PAPER, Within(max(mark.x / 0.22, mark.y / 0.08), 1.0));
    Paint(PAPER, Within(max(mark.x / 0.06, mark.y / 0.3), 1.0) * step(spot.x, 0.0));
}
#endif
