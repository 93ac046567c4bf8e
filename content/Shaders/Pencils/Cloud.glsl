// The billowing rim of a rain cloud. In the end it thins out.
#define OWN_END
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float billow = (0.55 + 0.4 * sqrt(abs(sin(along * 1.1 + sign(across.x) - _Time * 1.5)))) * (1.0 - 0.5 * _Gone);
    Paint(vec3(0.2, 0.3, 0.5), Within(Out(), billow));
    Paint(mix(pencil, PAPER, 0.45), Within(Out(), billow - 0.14));
    Paint(PAPER, Within(OutFrom(0.15), billow - 0.36));
}
float Left(vec2 at) { return clamp(1.0 + 0.8 * Noise(at * 0.7) - 1.8 * _Gone, 0.0, 1.0); }
#endif
