/*
 * Filters the catalog by class and turns catalog items into drawings. It keeps no items of its
 * own: each call reads the current list of the CatalogData it was made for, so it must not outlive
 * that object.
 */
#include "game/playerdata/CatalogDataLoader.h"

#include <algorithm>

#include "engine/core/Text.h"

#include "game/foundation/Constants.h"
#include "game/foundation/PalloColors.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/DrawingData.h"

const CatalogItems& CatalogDataLoader::catalog() const { return catalogData.catalog; }

CatalogItems CatalogDataLoader::GetCatalogItemByItemClass(std::string_view itemClass) const {
    // The list is new and in catalog order, but its items are shared with the catalog.
    CatalogItems found;
    std::ranges::copy_if(catalog(), std::back_inserter(found),
                         [&](auto& item) { return item->ItemClass == itemClass; });
    return found;
}

bool CatalogDataLoader::GetDrawingFromCatalogItem(SketchbookDrawingType type,
                                                  const std::shared_ptr<CatalogItem>& item,
                                                  std::shared_ptr<DrawingData>& drawing) const {
    // Replaced before any check, so a caller never keeps the drawing it passed in.
    drawing = std::make_shared<DrawingData>();
    if (type == SketchbookDrawingType::None || !item) return false;
    drawing->type = Constants::GetDrawingType(type);
    drawing->name = item->DisplayName;
    drawing->lastLineColor = PalloColor::RararadiGray;
    drawing->catalogReference = item;
    // Marks the name as a given one, which DrawingData::ShownName translates.
    drawing->useCatalogData = true;
    drawing->itemClass = item->ItemClass;
    drawing->customData = item->CustomData;
    // The item is valid here, but the type may have no matching DrawingType. Then the answer is
    // false although the drawing is already filled in.
    return drawing->type != DrawingType::None;
}

std::shared_ptr<DrawingData> CatalogDataLoader::ParseCustomData(SketchbookDrawingType type,
                                                                std::string_view json) const {
    // The type's text is passed in lower case, as "rararadi" for Rararadi.
    return GameJson::DeserializeCatalogCustomDataDrawings(ToLower(ToText(type)), json);
}
