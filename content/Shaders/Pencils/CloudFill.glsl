// The billows inside a cloud that was drawn as an outline. In the end they thin out.
#define OWN_END
#include "Shaders/Pencils/Fill.inc"
#ifndef VERTEX
void Look() {
    vec2 heap = spot * vec2(2.6, 2.2) + vec2(0.12 * sin(_Time * 1.5), 0.0);
    heap.x += 0.5 * mod(floor(heap.y), 2.0);
    float arch = sqrt(max(0.25 - pow(fract(heap.x) - 0.5, 2.0), 0.0)) * 1.5 - fract(heap.y);
    Paint(PAPER, 0.96);
    Paint(mix(pencil, PAPER, 0.72), Within(abs(arch), 0.07));
    Paint(mix(pencil, PAPER, 0.82), 0.8 * Within(spot.y, -0.35 - 0.12 * sin(spot.x * 9.0)));
}
float Left(vec2 at) { return clamp(1.0 + 0.8 * Noise(at * 0.7) - 1.8 * _Gone, 0.0, 1.0); }
#endif
