#pragma once

#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/ItemInstanceWrapper.h"

// A blueprint as an item: for which kind of drawing it is.
class BlueprintItemInstance : public ItemInstanceWrapper {
public:
    explicit BlueprintItemInstance(std::shared_ptr<ItemInstance> item);

    ::BlueprintType blueprintType = ::BlueprintType::None;
    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;

    bool ValidateParseItemType(const std::type_info&) const override { return false; }
    bool ValidateParseItemType(const std::type_info& one, const std::type_info& two) const override;
};
