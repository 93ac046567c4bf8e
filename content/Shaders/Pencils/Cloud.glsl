// The billowing rim of a rain cloud.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    float billow = 0.55 + 0.4 * sqrt(abs(sin(along * 1.1 + sign(across.x) - _Time * 1.5)));
    Paint(vec3(0.2, 0.3, 0.5), Within(Out(), billow));
    Paint(mix(pencil, PAPER, 0.45), Within(Out(), billow - 0.14));
    Paint(PAPER, Within(OutFrom(0.15), billow - 0.36));
}
#endif
