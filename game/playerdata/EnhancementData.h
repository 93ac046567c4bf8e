/*
 * Holds what the game knows of one enhancement: which drawings it fits, what it costs, its
 * attributes and its picture. Create fills the fields, and the download callbacks of
 * IPlayFabNotify bring the picture afterwards when the item names a file of its own.
 */
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Maths.h"
#include "engine/services/HostedRecords.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/foundation/DrawingAttributes.h"
#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/IInventoryItem.h"

class Sprite;

// Something that makes a drawing stronger, bought with gems.
class EnhancementData : public IPlayFabNotify, public std::enable_shared_from_this<EnhancementData> {
public:
    using PurchaseCompleteDelegate = std::function<void(const std::shared_ptr<ItemInstance>&)>;

    std::vector<SketchbookDrawingType> types;  // the drawings it fits
    std::map<std::string, uint32_t> currencyValues;
    // Stays 0 when the item has no gem price, and Purchase then takes no gems.
    int defaultCost = 0;  // in gems
    DrawingAttributes::Map attributes;
    std::shared_ptr<Sprite> sprite;
    Color color{0, 0, 0, 0};
    // Null marks an object whose item Create turned down; Name and Description need it set, so
    // test it first.
    std::shared_ptr<CatalogItem> catalogItem;

    // None when the item is no enhancement: then everything stays empty.
    static std::shared_ptr<EnhancementData> Create(BlueprintType type,
                                                   std::shared_ptr<CatalogItem> catalogItem);

    std::string Name() const;
    std::string Description() const;
    std::shared_ptr<Sprite> GetSpriteFromResources();
    void Purchase(PurchaseCompleteDelegate completeAction);

    void DownloadComplete(const DownloadEvent& event, const Downloaded& downloaded) override;
    void ReceivedCDNPath(const DownloadEvent& event, const std::string& address) override;
    void LogError() override;

private:
    std::string fileName;
};
