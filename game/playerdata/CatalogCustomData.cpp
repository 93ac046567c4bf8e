/*
 * Lists the record members for reflection, so that JSON members of the same names can be read into
 * them, and turns the drawing type's text into its enum value.
 */
#include "game/playerdata/CatalogCustomData.h"

#include "engine/core/Reflection.h"

REFLECT(DrawingCustomData) {
    FIELD(SketchbookDrawingType);
    FIELD(CDNFile);
}
REFLECT(BlueprintCustomData) { FIELD(GuideImage); }
REFLECT(GuideCustomData) {
    FIELD(SketchbookDrawingType);
    FIELD(CDNFile);
    FIELD(ColorPalette);
}
REFLECT(AssetBundleCustomData) {
    FIELD(AssetBundleName);
    FIELD(AssetBundleVersion);
    FIELD(CDNFile);
}

// Text that names no drawing type gives None, so callers have no failure to handle.
static SketchbookDrawingType TypeCalled(const std::string& name) {
    return ParseEnum<SketchbookDrawingType>(name).value_or(SketchbookDrawingType::None);
}

SketchbookDrawingType DrawingCustomData::GetSketchbookDrawingType() const {
    return TypeCalled(SketchbookDrawingType);
}
SketchbookDrawingType GuideCustomData::GetSketchbookDrawingType() const {
    return TypeCalled(SketchbookDrawingType);
}
