#pragma once

#include "engine/core/Enumeration.h"

// What the player draws, and what comes of it. Names and values are stored.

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
