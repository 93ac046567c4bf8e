#pragma once

#include "engine/core/Component.h"

// A small animal that harms nobody.
class Critter : public Component {};
