// A speckled shell, lit from the upper left. It cracks, and falls away shard by shard.
#define OWN_END
#include "Shaders/Pencils/Fill.inc"
#ifndef VERTEX
void Look() {
    vec2 cells = spot * vec2(2.6, 3.3), cell = floor(cells);
    vec2 speck = fract(cells) - 0.5 + (vec2(Hash(cell), Hash(cell + 7.0)) - 0.5) * 0.4;
    Paint(pencil * vec3(1.07, 1.03, 0.92), 1.0);
    Paint(mix(vec3(0.5, 0.78, 0.78), vec3(0.92, 0.66, 0.5), step(0.5, Hash(cell + 11.0))),
          Within(length(speck), Hash(cell + 3.0) * 0.36 - 0.06));
    Paint(vec3(0.66, 0.56, 0.66), 0.4 * Within(0.98, distance(spot, vec2(-0.25, 0.25)) + 0.08 * Noise(spot * 12.0)));
    Paint(vec3(1.0), 0.9 * Within(length((spot - vec2(-0.38, 0.45)) * vec2(1.3, 0.9)), 0.16));
    Paint(INK, Within(Shard(spot * 2.3).x, 0.3 * min(_Gone, 0.25)));
}
float Left(vec2 at) { return step(1.3 * _Gone, 0.2 + Shard(spot * 2.3).y); }
#endif
