#pragma once

#include <memory>
#include <vector>

#include "engine/core/Maths.h"

class Mesh;
class Sprite;
class TerrainMap;
class Theme;
struct PropTraits;

// A drawing that stands or lies on the map.
struct Prop {
    std::shared_ptr<Sprite> drawing;
    const PropTraits* traits = nullptr;
    Vector2 place;
    float floor = 0;  // the height of its foot
    float size = 1;
    bool flipped = false;
    float faded = 0;                    // 0..1, so that neighbours differ
    std::shared_ptr<const Mesh> cover;  // of its drawing, once that is painted
};

// The props that the map's marks name, and those that the theme strews.
std::vector<Prop> Decorate(const TerrainMap& map, const Theme& theme);
