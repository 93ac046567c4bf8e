#pragma once

#include <memory>
#include <vector>

#include "engine/terrain/Decoration.h"

class Texture;
struct Liquid;

// The pictures that are painted for a level when it is first seen. Each covers the whole map.

// The colours of the ground, with the shadows and lights of all that stands on it.
std::shared_ptr<Texture> PaintWash(const TerrainMap& map, const Theme& theme, const std::vector<Prop>& props);

// Red: the distance from the shore; green: from the foot of the far bank; blue: noise for the ripples.
std::shared_ptr<Texture> PaintShores(const TerrainMap& map, const Liquid& liquid);

// A tile under all of them. Red: the paper's tooth; green: puddles with dried rims; blue: crayon strokes.
std::shared_ptr<Texture> PaintPaper();
