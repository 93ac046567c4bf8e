// The part of the margin that only pales.
#include "Shaders/Margin.inc"
#ifndef VERTEX
void main() { result = vec4(page, 1.0) * Paleness(Edge()); }
#endif
