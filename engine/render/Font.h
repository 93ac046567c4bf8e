#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/data/Resource.h"
#include "engine/render/Texture.h"

// A family of letters, from "NAME.font" below the content folder: its files, and the families that help out
// with characters that it lacks. The files may lie in "Fonts" there, or where the system keeps its fonts.
class Font : public Resource {
public:
    std::string regular, bold;         // files; without a bold one the regular letters are thickened
    std::string character;             // one that any font in its place must have
    std::vector<std::string> helpers;  // other families, by path

    static std::shared_ptr<Font> Hand();     // "Fonts/Hand", the friendly one that texts have by default
    static std::shared_ptr<Font> Chinese();  // "Fonts/Chinese"

    // Pictures full of letters, white on nothing, painted when they are first shown. Pages only ever come in
    // addition, and a letter stays where it is.
    static const std::shared_ptr<Texture>& Page(int index);
};
