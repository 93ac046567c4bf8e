// The outer part of the margin, where the painting ends in dry brush strokes.
#include "Shaders/Margin.inc"
#ifndef VERTEX
uniform sampler2D _Paper;
void main() {
    vec3 paper = texture(_Paper, place * vec2(1.25, 0.7)).rgb;
    float edge = Edge();
    float bare = clamp((edge - 0.98 + paper.g * 0.3 + paper.b * 0.06 + paper.r * 0.1) * 16.0, 0.0, 1.0);
    result = vec4(page * (0.98 + 0.04 * paper.r), 1.0) * max(bare, Paleness(edge));
}
#endif
