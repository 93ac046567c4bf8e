// The part of the margin that only pales.
#include "Shaders/Margin.inc"
#ifndef VERTEX
void main() { result = vec4(_Page.rgb, 1.0) * Paleness(Edge()); }
#endif
