/*
 * Wraps an inventory item as a blueprint by parsing its two types out of the item id, and drops
 * the item if its class is another.
 */
#include "game/playerdata/BlueprintItemInstance.h"

#include "game/playerdata/CatalogInfo.h"

BlueprintItemInstance::BlueprintItemInstance(std::shared_ptr<ItemInstance> item)
    : ItemInstanceWrapper(std::move(item)) {
    auto& itemClass = CatalogInfo::Catalog_Item_Blueprint;
    if (IsType(itemClass))
        ParseItemId(blueprintType, sketchbookDrawingType, itemClass);
    else
        itemInstance = nullptr;
}

// Accepts the pair in this order only.
bool BlueprintItemInstance::ValidateParseItemType(const std::type_info& one,
                                                  const std::type_info& two) const {
    return one == typeid(::BlueprintType) && two == typeid(SketchbookDrawingType);
}
