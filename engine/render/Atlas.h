#pragma once

#include <map>
#include <memory>
#include <vector>

#include "engine/render/Texture.h"

// Puts many sprites onto few large pictures, so that they are drawn together in whatever order they stand:
//   Atlas atlas;
//   tree->sprite = atlas.Add(Resources::Load<Sprite>("Props/Tree"));
class Atlas {
public:
    explicit Atlas(int side = 2048) : side(side) {}
    // With these on it already, and its page as large as they need, up to 4096 pixels a side.
    static Atlas OfOnePage(std::vector<std::shared_ptr<Sprite>> sprites);

    // A sprite that looks the same, with an outline that hugs its drawing; the same one when asked again.
    // One that is too large for a page keeps its own picture.
    std::shared_ptr<Sprite> Add(const std::shared_ptr<Sprite>& sprite);
    const std::vector<std::shared_ptr<Texture>>& Pages() const { return pages; }

private:
    // Sprites stand side by side on shelves, each as tall as the first one on it.
    struct Shelf {
        size_t page;
        int bottom, height, used;
    };
    Shelf& ShelfFor(int width, int height);

    size_t pageCount = 0;
    int side;
    std::vector<std::shared_ptr<Texture>> pages;
    std::vector<Shelf> shelves;
    std::map<std::shared_ptr<Sprite>, std::shared_ptr<Sprite>> packed;
};
