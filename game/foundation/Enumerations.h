#pragma once

#include <string>
#include <string_view>

#include "engine/core/Enumeration.h"

// The game's shared vocabulary. Names and values stand in saved files, in content and in resource paths.

// The kind of every drawing and pencil effect. None is not the default.
ENUM(DrawingType, Rararadi, Leaf, Wire, Egg, Rain, Ice, Pickaxe, Sword, Key, Friend, Bubble, Fire, Wind,
     Storm, Torch, Wrench, Shield, Axe, Lodestone, Waterbomb, Firebomb, Eggbomb, IceShell, IceSpikes, Float,
     FriedEgg, GiantEgg, Fuse, Steam, Tree, Object, Building, NPC, SkyObject, MiscObject, Portal_Key, None,
     RararadiPro)

// What a drawing of the sketchbook is.
ENUM(SketchbookDrawingType, None, Rararadi, Pickaxe, Sword, Friend, Wrench, Axe, Tree, Object, Building, NPC,
     SkyObject, MiscObject, Portal_Key, RararadiPro)

// The sketchbook's groups of drawings.
ENUM(BlueprintType, None, Rararadi, Tool, Decoration, Critter)

ENUM(PencilType, None, Cloud, Wind, Leaf, Bubble, Fire, Lodestone, Egg, Wire, Ice)

// What a drawing becomes in the hero's hand.
ENUM(ToolType, None, Pickaxe, Sword, Torch, Wrench, Shield, Axe, Portal_Key)

// What the player has of a pencil or tool: nothing, owned, taken along, in hand.
ENUM(LoadoutState, None, Has, InLoadout, Equipped)

ENUM(SceneType, UI, Hub, Playable, PlayableBoss, Dungeon)

ENUM(SketchbookTabType, Paused, Market, Sketches, Settings, Achievements)
ENUM(SketchbookObject, None, Sketchbook)
ENUM(DrawingActionType, Cancel, Select, Edit, Copy, Share, Delete)
ENUM(Facing, Left, Right)

ENUM(NPCType, None, Fishman, Scientist, Farmer, OldFarmer, Mayor, Hunter, OldMiner, Clown, Guard, Rararadi,
     Adventurer, Zarp, SickRararadi, Rollercoaster)
ENUM(NPCQuestStatus, Open, InProgress, Completed, RewardCollected, Expired)

// What a quest or achievement counts, and what its condition's target names.
ENUM(PlayerActionType, None, Kill, Interact, Complete, Collection, Drawing)
ENUM(PlayerActionAttribute, None, CreatureID, CreatureType, InteractablesID, Level, DrawingType,
     StageComplete, Tutorial, Ball, Quest, Pickaxe)

ENUM(TreeType, None, HeartTree, InkTree, GemTree)

// What a change of an item's custom data is about.
ENUM(CustomDataType, None, Collection, Drawing)
// Whose data a request reads.
ENUM(TitleDataType, None, Title, TitleInternal, Player, PlayerInternal, PlayerReadOnly)
ENUM(InputFieldType, None, Email, Password, ConfirmPassword, Username, DisplayName, PlayFabId)

// The collectibles that a level's progress counts.
ENUM(ProgressType, None, HeartCrystal, Treasure, ColorBuddy)

ENUM(HubEditMode, None = -1, Edit, ColorItem, Decoration)

ENUM(DrawingSplitMode, None, ByInteractable, LineAABB, PerLine, ByIntersection, ByDistance)
ENUM(UndoResult, UndoFailed, LineRemoved, FinalLineRemoved)
ENUM(LineMeshType, XY, XZ, XYZ)
// How a drawn line disappears.
ENUM(LineDeaths, None, Implode, Jaggy, Spin, Melt, SuckTowardsPoint, Pop)

ENUM(InteractionType, Default, Stab, Slash, Chop, None)
ENUM(RararadiAction, None, Idle, Walking, Collecting, Chopping, Attacking, Unlocking, Hurt, Dying, Dead,
     Interacting)
ENUM(SpeechBubbleTextEffect, None, Shake)
ENUM(DamageSource, Generic, Fire, Poison, Freeze, Storm, Corruption, MAX)

ENUM(CreatureType, None, BabyPuddyOoze, BullyGoat, BushMonster, Firebat, Flameling, FrostTroll, PuddyOoze,
     Salamander, Spiker, Troll, Abomination, Tumbler, BabyDragon, Hamster, Boss)
ENUM(CreatureID, None, BlueBabyPuddyOoze, BluePuddyOoze, GreenBabyPuddyOoze, GreenPuddyOoze,
     PinkBabyPuddyOoze, PinkPuddyOoze, PurpleBabyPuddyOoze, PurplePuddyOoze, Abomination, BabyDragon,
     BullyGoat, BushMonster, Firebat, Flameling, FrostTroll, Salamander, Spiker, Troll, Tumbler, BushWhacker,
     GiantHamster, AbominationHead, GuardianTree)

// The things of a level that statistics count and quests name.
ENUM(InteractablesID, None, Grass, Bucket, Flower, Sunflower, Emberflower, Frostflower, Water, Rock,
     Bluemushroom, Pinkmushroom, Bush, Foliage, Moundofleaves, Bridge, Campfire, Rustedgate, Thornybush,
     Powermodule, Bushwhacker, Swingingvine, Tree, Minecart, Ball, Unbreakablerock, Fallingtree, Floorbutton,
     Gianthamster, Tutorialsign, Colorbuddy, Heartcrystal, Stagestar, Soccerball, Tnt, Rollercoaster, Jukebox,
     Troll, Babypuddyooze, Puddyooze, Vine, Dirt, Catkin, Shrub, Icepatch, Trap)

namespace Enumerations {

std::string TermOf(const EnumInfo& info, int value);
std::string GetLocalized(const EnumInfo& info, int value);
std::optional<int> TryParse(const EnumInfo& info, std::string_view text);
int Parse(const EnumInfo& info, std::string_view text);

// What the player reads for a member: its term, for a text that follows the language, or the words of now.
template <DescribedEnum T>
std::string TermOf(T value) {
    return TermOf(EnumOf<T>(), int(value));
}
template <DescribedEnum T>
std::string GetLocalized(T value) {
    return GetLocalized(EnumOf<T>(), int(value));
}

// The member with this name or number, spaces around it allowed; anything else raises an Error.
template <DescribedEnum T>
T Parse(std::string_view text) {
    return T(Parse(EnumOf<T>(), text));
}

template <DescribedEnum T>
std::optional<T> TryParse(std::string_view text) {
    auto value = TryParse(EnumOf<T>(), text);
    return value ? std::optional(T(*value)) : std::nullopt;
}
}  // namespace Enumerations
