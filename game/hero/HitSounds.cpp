/*
 * Picks the sounds for a tool striking a thing. Of passes the thing through Examine, which reduces
 * it to a few traits, and HitSound then chooses by tool and trait. The first matching trait wins,
 * so the order of the tests is part of the result. An empty optional stands for no sound.
 */
#include "game/hero/HitSounds.h"

#include <map>
#include <set>

#include "game/creatures/Creature.h"
#include "game/creatures/Critter.h"
#include "game/level/collectibles/Chest.h"
#include "game/pencils/things/Interactable.h"
#include "game/pencils/things/InteractableData.h"
#include "game/pencils/things/StatInteractables.h"

namespace {

struct Struck {
    bool creature = false, rock = false;
    std::optional<ChestType> chest;
    InteractablesID id = InteractablesID::None;

    bool IsFoliage() const {
        using enum InteractablesID;
        static const std::set FOLIAGE{Flower, Sunflower,     Emberflower, Frostflower,
                                      Bush,   Moundofleaves, Thornybush};
        return FOLIAGE.contains(id);
    }
};

Struck Examine(const Interactable* thing) {
    // Without fsmData there is no object to look at, so only creatureData can count. A null thing
    // yields no traits and falls through to the tool's last case.
    if (!thing || !thing->fsmData) return {.creature = thing && thing->creatureData};
    const SceneObject& object = thing->fsmData->object;
    Struck struck{.creature = thing->creatureData || object.GetComponent<Critter>(),
                  .rock = object.tag == "Rock"};
    if (auto chest = object.GetComponent<Chest>()) struck.chest = chest->chestType;
    if (auto counted = object.GetComponent<StatInteractables>()) struck.id = counted->ID;
    return struck;
}

struct ChestSounds {
    AudioReference pickaxe, sword;
    // Left empty for Vines, Mechanical and Lava, on which a wrench therefore gives no sound.
    std::optional<AudioReference> wrench = {};
};

const ChestSounds& SoundsOf(ChestType chest) {
    using enum AudioReference;
    static const std::map<ChestType, ChestSounds> SOUNDS{
        {ChestType::Generic, {PickaxeHitChest, SwordHitChest, HitRegularChest}},
        {ChestType::Wrench, {PickaxeHitWrenchChest, SwordHitWrenchChest, WrenchUseChest}},
        {ChestType::Ice, {PickaxeHitIceChest, SwordHitIceChest, HitIceChest}},
        {ChestType::Vines, {PickaxeHitVineChest, HitVinesChest}},
        {ChestType::Mechanical, {PickaxeHitMechanicalChest, SwordHitMechanicalChest}},
        {ChestType::Lava, {PickaxeHitLavaChest, SwordHitLavaChest}}};
    // at throws for a type without a row, so a new ChestType needs one above.
    return SOUNDS.at(chest);
}

std::optional<AudioReference> HitSound(ToolType tool, const Struck& struck) {
    using enum AudioReference;
    switch (tool) {
        case ToolType::Pickaxe:
            if (struck.creature) return PickaxeHitCreature;
            if (struck.rock) return PickaxeHitRock;
            if (struck.chest) return SoundsOf(*struck.chest).pickaxe;
            return struck.IsFoliage() ? PickaxeHitFoliage : PickaxeHitNothing;
        case ToolType::Axe:
            // The axe borrows the pickaxe's sounds, but has one for all chests and none for
            // foliage: a Bush gives PickaxeHitNothing.
            if (struck.creature) return PickaxeHitCreature;
            if (struck.rock) return PickaxeHitRock;
            return struck.chest ? PickaxeHitChest : PickaxeHitNothing;
        case ToolType::Sword:
            // Rocks aren't tested here, so one without other traits gives SwordHitNothing.
            if (struck.creature) return SwordHitCreature;
            if (struck.chest) return SoundsOf(*struck.chest).sword;
            return struck.IsFoliage() ? SwordHitFoliage : SwordHitNothing;
        case ToolType::Wrench:
            // The gate is tested before chests; whatever is neither, even no thing at all, sounds
            // like a bolt.
            if (struck.id == InteractablesID::Rustedgate) return WrenchHitGate;
            return struck.chest ? SoundsOf(*struck.chest).wrench : WrenchHitBolt;
        default: return {};
    }
}

}  // namespace

HitSounds HitSounds::Of(ToolType tool, const Interactable* thing) {
    HitSounds sounds{.hit = HitSound(tool, Examine(thing))};
    // Only the sword and the axe get a swing; for other tools it stays empty.
    if (tool == ToolType::Sword) sounds.swing = AudioReference::SwordSwing;
    if (tool == ToolType::Axe) sounds.swing = AudioReference::PickaxeSwing;
    return sounds;
}
