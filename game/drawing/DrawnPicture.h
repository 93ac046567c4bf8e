#pragma once

#include <memory>

#include "engine/core/Maths.h"

class Mesh;
class Sprite;
class Texture;

// From a painted page to something that stands in the world: cut to its paint, on a mesh that a rig can bend.
namespace DrawnPicture {
constexpr float PAGE_SIZE = 10;  // in units
constexpr float USUAL_BOLDER = 0.8f;

struct PixelArea {
    int left = 0, bottom = 0, width = 0, height = 0;

    bool IsEmpty() const { return width == 0; }
    Vector2 Shape() const;  // its sides as shares of the longer one
};

enum class Paint { NotClear, Visible };  // what differs from (0, 0, 0, 0); what has any alpha
PixelArea PaintedArea(const Texture& picture, Paint paint);
std::shared_ptr<Texture> Cropped(const Texture& picture, PixelArea area);
// For a small card: of a page with little on it only that place, or nobody would see the drawing.
std::shared_ptr<Sprite> CloseUp(std::shared_ptr<Sprite> page);
// As if it was cut out of its page with scissors: paper in what its lines enclose and in a rim around them,
// and the thinnest line strong enough to be seen from afar. Always of the same small size, in whose
// pixels the lines grow `bolder` on either side.
std::shared_ptr<Texture> CutOut(const Texture& cropped, float bolder = USUAL_BOLDER);
std::shared_ptr<Texture> CutOutOfPage(const Texture& page, float bolder = USUAL_BOLDER);  // none for a blank
constexpr float CUT_OUT_PAINT = 0.906f;  // of its longer side; the rest is rim
// Five by five vertices around the origin, from the top left; its size as shares of a page.
std::shared_ptr<Mesh> BendingGrid(Vector2 shares);
}  // namespace DrawnPicture
