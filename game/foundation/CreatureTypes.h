#pragma once

#include "engine/core/Enumeration.h"

// Who lives in the levels. Names and values are stored.

ENUM(CreatureType, None, BabyPuddyOoze, BullyGoat, BushMonster, Firebat, Flameling, FrostTroll, PuddyOoze,
     Salamander, Spiker, Troll, Abomination, Tumbler, BabyDragon, Hamster, Boss)
ENUM(CreatureID, None, BlueBabyPuddyOoze, BluePuddyOoze, GreenBabyPuddyOoze, GreenPuddyOoze,
     PinkBabyPuddyOoze, PinkPuddyOoze, PurpleBabyPuddyOoze, PurplePuddyOoze, Abomination, BabyDragon,
     BullyGoat, BushMonster, Firebat, Flameling, FrostTroll, Salamander, Spiker, Troll, Tumbler, BushWhacker,
     GiantHamster, AbominationHead, GuardianTree)
