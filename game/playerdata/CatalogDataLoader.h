#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/services/HostedRecords.h"
#include "game/foundation/DrawingTypes.h"
#include "game/foundation/GameJson.h"

class CatalogData;
class DrawingData;

// Looks items up by their class and reads what they say about themselves.
class CatalogDataLoader {
public:
    explicit CatalogDataLoader(CatalogData& catalogData) : catalogData(catalogData) {}

    const CatalogItems& catalog() const;
    CatalogItems GetCatalogItemByItemClass(std::string_view itemClass) const;
    // Always hands out a drawing; an empty one, and false, when the item gives none.
    bool GetDrawingFromCatalogItem(SketchbookDrawingType type, const std::shared_ptr<CatalogItem>& item,
                                   std::shared_ptr<DrawingData>& drawing) const;
    std::shared_ptr<DrawingData> ParseCustomData(SketchbookDrawingType type, std::string_view json) const;

    template <class T>  // std::string or a list of them; empty when it is missing
    static T GetCustomDataValueFromCatalogItem(const CatalogItem* item, std::string_view key) {
        if (!item || key.empty() || item->CustomData.empty()) return {};
        return GameJson::DeserializeCatalogCustomData<T>(key, item->CustomData);
    }

private:
    CatalogData& catalogData;
};
