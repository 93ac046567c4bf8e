// The pen line around an egg. It breaks with the shell.
#define OWN_END
#include "Shaders/Pencils/Stroke.inc"
#ifndef VERTEX
void Look() {
    Paint(mix(INK, pencil, 0.15), Within(Out(), 0.6 + 0.35 * Noise(vec2(along * 0.7, 0.0))));
}
float Left(vec2 at) { return step(3.2 * _Gone, 0.1 + Hash(vec2(floor(along * 0.9), 2.0))); }
#endif
