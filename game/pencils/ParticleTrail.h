#pragma once

#include "engine/core/Component.h"

// The sparks that follow a pencil while it draws.
class ParticleTrail : public Component {};
