#pragma once

#include <memory>
#include <vector>

#include "engine/terrain/Decoration.h"

class Region;
class Texture;
struct Liquid;

// The pictures that are painted for a level when it is first seen. Each covers the whole map.

// The colours of the ground, with the shadows and lights of all that stands on it.
std::shared_ptr<Texture> PaintWash(const TerrainMap& map, const Theme& theme, const std::vector<Prop>& props);

// Red: the distance from the shore; green: from the foot of the far bank; blue: noise for the ripples.
std::shared_ptr<Texture> PaintShores(const TerrainMap& map, const Liquid& liquid);

// How withered the ground around a pool is, as alpha. This one covers only a part of the map.
constexpr float STAIN_REACH = 10;
std::shared_ptr<Texture> PaintStain(const Region& pool, const Rect& area);

// A tile under all of them. Red: the paper's tooth; green: puddles with dried rims; blue: crayon strokes.
std::shared_ptr<Texture> PaintPaper();
