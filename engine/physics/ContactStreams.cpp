/*
 * Registers ContactStreams with the reflection, with nothing listed in its body.
 */
#include "engine/physics/ContactStreams.h"

#include "engine/core/Reflection.h"

REFLECT(ContactStreams) {}
