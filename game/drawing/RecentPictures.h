#pragma once

#include <memory>

#include "game/drawing/DrawnPicture.h"

class DrawingData;
class Texture;

// The hero and its tools are built anew after every death. What is made of their pictures is kept, for the
// last few: unpacking them and cutting them out would stall the frame of its return. Nobody may paint on the
// results.
namespace RecentPictures {
std::shared_ptr<Texture> PaintOf(DrawingData& data);  // its file's picture, cropped; none when it has none
std::shared_ptr<Texture> CutOut(const Texture& cropped, float bolder = DrawnPicture::USUAL_BOLDER);
}  // namespace RecentPictures
