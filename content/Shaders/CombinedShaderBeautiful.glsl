#define GLINTS
#define BUBBLES
#include "Shaders/Liquid.inc"
