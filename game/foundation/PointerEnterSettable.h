#pragma once

#include "engine/core/Component.h"

// Base of the screens and panels whose buttons answer a pointer and a game pad alike.
class PointerEnterSettable : public Component {};
