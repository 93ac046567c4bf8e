// The iron rim of a lodestone.
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    Paint(INK, Within(Out(), 0.75 + 0.2 * Noise(vec2(along, 0.0))));
    Paint(mix(pencil, PAPER, 0.65 + 0.2 * sin(along * 0.6 - _Time * 6.0)), Within(Out(), 0.4));
}
#endif
