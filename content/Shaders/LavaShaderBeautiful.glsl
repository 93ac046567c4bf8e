#define BUBBLES
#include "Shaders/Liquid.inc"
