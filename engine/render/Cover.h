#pragma once

#include <memory>

class Mesh;
class Sprite;

// A few triangles that lie well within the opaque paint of a sprite, and above its pivot: see RenderPass.
// None where they would be too small to be worth drawing.
std::shared_ptr<Mesh> CoverOf(const Sprite& sprite);
