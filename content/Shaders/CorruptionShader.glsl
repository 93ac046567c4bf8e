#include "Shaders/Liquid.inc"
