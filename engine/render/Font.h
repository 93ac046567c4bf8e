#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/data/Resource.h"
#include "engine/render/Texture.h"

// A family of letters, from "NAME.font" below the content folder: its files, and the families that help out
// with characters that it lacks. The letters are painted into pages when they are first shown.
class Font : public Resource {
public:
    Font();
    ~Font() override;

    static std::shared_ptr<Font> Hand();     // "Fonts/Hand", the friendly one that texts have by default
    static std::shared_ptr<Font> Chinese();  // "Fonts/Chinese"

    // Pictures full of letters, white on nothing. Pages only ever come in addition, so an index stays valid.
    static const std::shared_ptr<Texture>& Page(int index);

    struct Faces;
    std::unique_ptr<Faces> faces;
};
