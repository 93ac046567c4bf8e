#pragma once

#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "game/foundation/CreatureTypes.h"
#include "game/foundation/DrawingTypes.h"
#include "game/progress/QuestTypes.h"

// The things of a level that statistics count and quests name.
ENUM(InteractablesID, None, Grass, Bucket, Flower, Sunflower, Emberflower, Frostflower, Water, Rock,
     Bluemushroom, Pinkmushroom, Bush, Foliage, Moundofleaves, Bridge, Campfire, Rustedgate, Thornybush,
     Powermodule, Bushwhacker, Swingingvine, Tree, Minecart, Ball, Unbreakablerock, Fallingtree, Floorbutton,
     Gianthamster, Tutorialsign, Colorbuddy, Heartcrystal, Stagestar, Soccerball, Tnt, Rollercoaster, Jukebox,
     Troll, Babypuddyooze, Puddyooze, Vine, Dirt, Catkin, Shrub, Icepatch, Trap)

// One counter of what was done to a kind of creature.
struct PlayerCreatureStat {
    PlayerActionType actionType = PlayerActionType::None;
    CreatureID creatureID = CreatureID::None;
    CreatureType creatureType = CreatureType::None;
    DrawingType drawingType{};
    ToolType toolType = ToolType::None;
    int stat = 0;

    bool operator==(const PlayerCreatureStat&) const = default;
};

struct PickupStat {
    CLASS_ENUM(PickupType, Ink, Gem, Health, Page)

    PickupType pickupType = PickupType::Ink;
    int stat = 0;  // the amount, not the number of pickups

    bool operator==(const PickupStat&) const = default;
};

// One counter of what was done to a kind of thing, the stars of a stage, or a sign that was read.
struct InteractablesStat {
    InteractablesID interactables = InteractablesID::None;
    DrawingType drawingType{};
    ToolType toolType = ToolType::None;
    PlayerActionType actionType = PlayerActionType::None;
    std::string additionalAttribute;  // the stage or the sign
    int stat = 0;

    bool operator==(const InteractablesStat&) const = default;
};

struct DrawingStat {
    DrawingType drawingType{};
    int stat = 0;

    bool operator==(const DrawingStat&) const = default;
};

// Everything that the player has ever done, counted.
struct PlayerStat {
    std::vector<PlayerCreatureStat> creatureStats;
    std::vector<PickupStat> pickupStats;
    std::vector<InteractablesStat> interactablesStats;
    std::vector<DrawingStat> drawingStats;
};
