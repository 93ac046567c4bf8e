#pragma once

#include "engine/core/Enumeration.h"

// Who sets quests, and what quests and achievements count. Names and values are stored.

ENUM(NPCType, None, Fishman, Scientist, Farmer, OldFarmer, Mayor, Hunter, OldMiner, Clown, Guard, Rararadi,
     Adventurer, Zarp, SickRararadi, Rollercoaster)
ENUM(NPCQuestStatus, Open, InProgress, Completed, RewardCollected, Expired)

// What a quest or achievement counts, and what its condition's target names.
ENUM(PlayerActionType, None, Kill, Interact, Complete, Collection, Drawing)
ENUM(PlayerActionAttribute, None, CreatureID, CreatureType, InteractablesID, Level, DrawingType,
     StageComplete, Tutorial, Ball, Quest, Pickaxe)
