#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/Enumeration.h"

// What the tags of items and drawings say about them: a weapon, its damage, that it cannot be deleted.
class DrawingAttributes {
public:
    CLASS_ENUM(AttributeType, Unique, Permanent, Duration, Weapon, Damage, Tool, Flammable, Fire, Ice, Sword,
               Pickaxe, Axe, Torch, Key, Wrench, Shield, Rain, Storm, Heal, Life, Wind, CannotEdit,
               CannotDelete, CannotCopy, Rararadi)
    using Map = std::map<AttributeType, std::string>;  // with the whole tag

    // Each kind takes the first tag that begins with its name; what is left over is logged.
    static Map GetAttributes(std::vector<std::string> tags);
    // Those that make a drawing a tool.
    static std::vector<AttributeType> GetToolAttributes(const std::vector<AttributeType>& keys);
};
