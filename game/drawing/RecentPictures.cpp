/*
 * Keeps up to five cropped pictures in a list that belongs to the loop, the one asked for last in
 * front. PaintOf looks a picture up by its PNG bytes, and unpacks, crops and adds it when it is
 * new. CutOut looks it up by the address of the texture that PaintOf gave out.
 */
#include "game/drawing/RecentPictures.h"

#include <algorithm>
#include <list>

#include "engine/core/Loop.h"
#include "engine/render/Texture.h"
#include "game/playerdata/DrawingData.h"

namespace {
struct RecentPicture {
    std::string png;  // known by its content, so that it is never out of date
    std::shared_ptr<Texture> paint, cutOut;
    float bolder = 0;
};
struct RecentPictureList {
    std::list<RecentPicture> latestFirst;
};
}  // namespace

std::shared_ptr<Texture> RecentPictures::PaintOf(DrawingData& data) {
    constexpr size_t KEPT = 5;  // a hero and its tools
    auto& recent = Loop::Get().Part<RecentPictureList>().latestFirst;
    auto png = data.GetPNGByte();
    if (!png) return nullptr;
    if (auto known = std::ranges::find(recent, *png, &RecentPicture::png); known != recent.end()) {
        // Moves the entry without copying it, so known stays valid for the next line.
        recent.splice(recent.begin(), recent, known);
        return known->paint;
    }
    auto picture = data.LoadTextureFromFile();
    if (!picture) return nullptr;
    auto painted = DrawnPicture::PaintedArea(*picture, DrawnPicture::Paint::NotClear);
    // A picture without paint is returned whole and not kept.
    if (painted.IsEmpty()) return picture;
    if (recent.size() == KEPT) recent.pop_back();
    recent.push_front({std::move(*png), DrawnPicture::Cropped(*picture, painted)});
    return recent.front().paint;
}

std::shared_ptr<Texture> RecentPictures::CutOut(const Texture& cropped, float bolder) {
    auto& recent = Loop::Get().Part<RecentPictureList>().latestFirst;
    auto known = std::ranges::find(recent, &cropped, [](auto& one) { return one.paint.get(); });
    // A texture that is not in the list, or has dropped out of it, is cut out each time.
    if (known == recent.end()) return DrawnPicture::CutOut(cropped, bolder);
    // Only one cut-out is kept per picture, so another value of bolder replaces it.
    if (!known->cutOut || known->bolder != bolder) known->cutOut = DrawnPicture::CutOut(cropped, bolder);
    known->bolder = bolder;
    return known->cutOut;
}
