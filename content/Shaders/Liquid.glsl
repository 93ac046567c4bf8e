// What a pool looks like until its level says otherwise.
#include "Shaders/Liquid.inc"
