#define GLINTS
#include "Shaders/Liquid.inc"
