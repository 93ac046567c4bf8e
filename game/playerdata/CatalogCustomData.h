#pragma once

#include <string>

#include "game/foundation/DrawingTypes.h"

// What an item of the catalog says about itself in its custom data.

struct DrawingCustomData {
    std::string SketchbookDrawingType, CDNFile;
    ::SketchbookDrawingType GetSketchbookDrawingType() const;
};

struct BlueprintCustomData {
    std::string GuideImage;
};

struct GuideCustomData {
    std::string SketchbookDrawingType, CDNFile, ColorPalette;
    ::SketchbookDrawingType GetSketchbookDrawingType() const;
};

struct AssetBundleCustomData {
    std::string AssetBundleName, AssetBundleVersion, CDNFile;
};
