#define STILL
#include "Shaders/Liquid.inc"
