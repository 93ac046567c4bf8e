#pragma once

#include "engine/core/Enumeration.h"

// What the hero does and suffers. Names and values are stored.

ENUM(RararadiAction, None, Idle, Walking, Collecting, Chopping, Attacking, Unlocking, Hurt, Dying, Dead,
     Interacting)
ENUM(InteractionType, Default, Stab, Slash, Chop, None)
ENUM(SpeechBubbleTextEffect, None, Shake)
ENUM(DamageSource, Generic, Fire, Poison, Freeze, Storm, Corruption, MAX)
