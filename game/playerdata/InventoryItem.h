#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/HostedRecords.h"
#include "game/foundation/DrawingAttributes.h"
#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/CurrencyType.h"

class DrawingData;
class IInventoryItem;
struct AssetBundleCustomData;
struct GuideCustomData;
class PurchaseEvent;

// One item of the catalog together with what the player owns of it. A collectible, a chest or a reward binds
// one to its catalog item, asks whether the player has it already, and has it granted.
class InventoryItem {
public:
    // Told of every completed grant, with the items that came of it.
    std::vector<std::function<void(const ItemInstances&)>> onPurchaseFinished;

    bool HasCatalogItem() const { return catalogItem != nullptr; }
    bool HasItemInstance() const { return !items.empty(); }
    const std::shared_ptr<CatalogItem>& GetCatalogItem() const { return catalogItem; }
    std::string GetItemId() const;
    std::string GetItemClass() const;
    int GetItemPrice(CurrencyType currency) const;
    const DrawingAttributes::Map& GetAttributes() const { return attributes; }
    bool HasAttributeType(DrawingAttributes::AttributeType type) const;
    std::optional<GuideCustomData> GetCatalogItemGuideCustomData() const;
    std::optional<AssetBundleCustomData> GetCatalogItemAssetBundleCustomData() const;
    bool HasAnyItemsWithCustomData(const TextMap& customData) const;        // exactly these entries
    ItemInstances GetItemsWithCustomData(const TextMap& customData) const;  // at least one of them

    void SetItemByCatalogItemId(std::string_view classId, std::string_view itemId);
    void SetItemByItemId(std::string_view classId, std::string_view itemId);
    void SetItemFromBlueprint(SketchbookDrawingType drawingType, BlueprintType blueprintType);
    void SetItemFromPencil(PencilType type);
    void SetItemFromColorBuddy();
    void SetItem(std::shared_ptr<CatalogItem> item, bool autoSetItems);
    void SetItemFromDrawingData(const std::shared_ptr<DrawingData>& drawing);
    // An empty drawing when the catalog has none of that name.
    std::shared_ptr<DrawingData> SetItemFromNamedDrawing(SketchbookDrawingType type, std::string_view name);
    void SetAttributesFromTags(std::vector<std::string> tags);

    void GiveItemToPlayer(IInventoryItem& parentItem, CurrencyType currency);
    void GiveItemToPlayerQuest(IInventoryItem& parentItem, CurrencyType currency);
    void CreateLocalItem(IInventoryItem& parentItem, CurrencyType currency, int price);
    void CreateLocalItemQuest(IInventoryItem& parentItem, CurrencyType currency, int price,
                              std::string instanceId);
    void PurchaseFinished(const PurchaseEvent& event);
    void SyncPurchasedItemCurrenciesLocal(const std::map<std::string, uint32_t>& itemCurrencies);

private:
    void Bind(const std::function<bool(const CatalogItem&)>& matches);
    void SetAttributesFromCatalog();
    void FindItemInstances();
    bool MayGive(const IInventoryItem& parentItem) const;

    ItemInstances items;
    std::shared_ptr<ItemInstance> currentPurchase;  // stands in the inventory until the grant is answered
    std::shared_ptr<CatalogItem> catalogItem;
    DrawingAttributes::Map attributes;
};

namespace InventoryUtils {
// Items that hold at least one of the entries, each once; in the order of the entries, then of the items.
ItemInstances GetItemsWithCustomData(const ItemInstances& items, const TextMap& customData);
bool TryGetCustomData(const ItemInstance* item, std::string_view key, std::string& value);
}  // namespace InventoryUtils
