/*
 * Ties a catalog item to the copies the player owns and handles getting a new one. The SetItem
 * functions choose the catalog item, take its attributes from its tags and look up the owned
 * instances. Giving an item first puts a provisional copy in the inventory and then sends the
 * purchase; PurchaseFinished swaps that copy for the items the service returned, tells the
 * listeners and credits bundled currency. currentPurchase carries the provisional copy between
 * these steps. The functions at the end search items by custom data.
 */
#include "game/playerdata/InventoryItem.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/Enumerations.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/NewInstanceId.h"
#include "game/playerdata/PlayerData.h"

std::string InventoryItem::GetItemId() const { return catalogItem ? catalogItem->ItemId : ""; }
std::string InventoryItem::GetItemClass() const { return catalogItem ? catalogItem->ItemClass : ""; }

// Gives 0 without a catalog item and also when the item has no price in that currency, so 0 does
// not tell a free item from one not sold for it.
int InventoryItem::GetItemPrice(CurrencyType currency) const {
    if (!catalogItem) return 0;
    auto price = catalogItem->VirtualCurrencyPrices.find(ToText(currency));
    return price == catalogItem->VirtualCurrencyPrices.end() ? 0 : int(price->second);
}

// An attribute listed with no values counts as absent.
bool InventoryItem::HasAttributeType(DrawingAttributes::AttributeType type) const {
    auto attribute = attributes.find(type);
    return attribute != attributes.end() && !attribute->second.empty();
}

std::optional<GuideCustomData> InventoryItem::GetCatalogItemGuideCustomData() const {
    return CatalogData::GetGuideCustomData(catalogItem.get());
}

std::optional<AssetBundleCustomData> InventoryItem::GetCatalogItemAssetBundleCustomData() const {
    return CatalogData::GetAssetBundleCustomData(catalogItem.get());
}

// Compares the whole maps, so an item with one extra key does not count; GetItemsWithCustomData is
// content with one matching pair.
bool InventoryItem::HasAnyItemsWithCustomData(const TextMap& customData) const {
    return std::ranges::any_of(items, [&](auto& item) { return item->CustomData == customData; });
}

ItemInstances InventoryItem::GetItemsWithCustomData(const TextMap& customData) const {
    return InventoryUtils::GetItemsWithCustomData(items, customData);
}

// Takes the first match in catalog order. Without a match the item is unset, so GetItemId then
// gives an empty text.
void InventoryItem::Bind(const std::function<bool(const CatalogItem&)>& matches) {
    auto& catalog = CatalogData::Instance().catalog;
    auto found = std::ranges::find_if(catalog, [&](auto& item) { return matches(*item); });
    SetItem(found == catalog.end() ? nullptr : *found, true);
}

// autoSetItems looks up the owned copies; without it items is left as it is and the caller sees to
// it.
void InventoryItem::SetItem(std::shared_ptr<CatalogItem> item, bool autoSetItems) {
    catalogItem = std::move(item);
    SetAttributesFromCatalog();
    if (autoSetItems) FindItemInstances();
}

void InventoryItem::SetItemByCatalogItemId(std::string_view classId, std::string_view itemId) {
    Bind([&](auto& item) { return item.ItemId == itemId && item.ItemClass == classId; });
}

void InventoryItem::SetItemByItemId(std::string_view classId, std::string_view itemId) {
    SetItemByCatalogItemId(classId, itemId);
}

// The id has to be the name followed by the class, compared without regard to case: for a class
// "Pen", the name "Red" matches "redpen".
static bool IsCalled(const CatalogItem& item, const std::string& name, const std::string& itemClass) {
    return item.ItemClass == itemClass && EqualsIgnoringCase(item.ItemId, name + itemClass);
}

void InventoryItem::SetItemFromBlueprint(SketchbookDrawingType drawingType, BlueprintType blueprintType) {
    std::string name = ToText(drawingType) + ToText(blueprintType);
    Bind([&](auto& item) { return IsCalled(item, name, CatalogInfo::Catalog_Item_Blueprint); });
}

void InventoryItem::SetItemFromPencil(PencilType type) {
    Bind([&](auto& item) { return IsCalled(item, ToText(type), CatalogInfo::Catalog_Item_Pencil); });
}

void InventoryItem::SetItemFromColorBuddy() {
    // The plain buddy's id is just the class name; a premium one only has to begin with it.
    Bind([](auto& item) {
        return IsCalled(item, "", CatalogInfo::Catalog_Item_ColorBuddy) ||
               (item.ItemClass == CatalogInfo::Catalog_Item_PremiumColorBuddy &&
                ToLower(item.ItemId).starts_with(ToLower(CatalogInfo::Catalog_Item_ColorBuddy)));
    });
}

void InventoryItem::SetItemFromDrawingData(const std::shared_ptr<DrawingData>& drawing) {
    if (!drawing) return;
    // The catalog entry, once found, is kept on the drawing for later calls.
    if (!drawing->catalogReference)
        drawing->catalogReference = CatalogData::Instance().GetCatalogItem(drawing.get());
    // A drawing that knows its instance gets just that one appended to items, so the inventory
    // lookup is skipped.
    SetItem(drawing->catalogReference, !drawing->instanceReference);
    if (drawing->instanceReference) items.push_back(drawing->instanceReference);
}

std::shared_ptr<DrawingData> InventoryItem::SetItemFromNamedDrawing(SketchbookDrawingType type,
                                                                    std::string_view name) {
    std::shared_ptr<DrawingData> drawing;
    bool known = false;
    for (auto& item : CatalogData::Instance().catalog) {
        if (item->ItemId != name || item->ItemClass != CatalogInfo::Catalog_Item_PremiumDrawing) continue;
        known = true;
        // An entry may have the right id but give no drawing of this type, so the search goes on.
        if (!CatalogData::Instance().GetDrawingFromCatalogItem(type, item, drawing)) continue;
        SetItemFromDrawingData(drawing);
        return drawing;
    }
    // known keeps this log for ids the catalog lacks; an id that only fails for this type is not
    // logged. Either way the caller gets a blank drawing and the bound item stays as it was.
    if (!known) LOG_ERROR("The catalog has no drawing {0}; check that item id", name);
    return std::make_shared<DrawingData>();
}

void InventoryItem::SetAttributesFromTags(std::vector<std::string> tags) {
    attributes = DrawingAttributes::GetAttributes(std::move(tags));
}

void InventoryItem::SetAttributesFromCatalog() {
    if (catalogItem && !catalogItem->Tags.empty()) SetAttributesFromTags(catalogItem->Tags);
}

void InventoryItem::FindItemInstances() {
    // An empty id has to be stopped here, since a loader answers it with the whole inventory.
    if (!GetItemId().empty()) items = PlayerData::Instance().GetInventoryItems(GetItemId());
}

// Checks in this order: an id, no second copy of a unique item, then the parent's consent. Each
// refusal is logged.
bool InventoryItem::MayGive(const IInventoryItem& parentItem) const {
    std::string id = GetItemId();
    if (id.empty()) {
        ChannelLogger::LogChannel("info", LogSeverity::Error,
                                  "GiveItemToPlayer item has no ItemId: InventoryItem");
        return false;
    }
    auto unique = DrawingAttributes::AttributeType::Unique;
    if (HasItemInstance() && HasAttributeType(unique)) {
        ChannelLogger::LogChannel("info", LogSeverity::Warning, "GiveItemToPlayer already has {0} item: {1}",
                                  unique, id);
        return false;
    }
    if (parentItem.CanPlayerPurchase()) return true;
    ChannelLogger::LogChannel("info", LogSeverity::Warning,
                              "GiveItemToPlayer not allowed to collect item: {0}", id);
    return false;
}

static CurrencyType OrDefault(CurrencyType currency) {
    return currency == CurrencyType::None ? CurrencyManager::defaultCurrency : currency;
}

void InventoryItem::GiveItemToPlayer(IInventoryItem& parentItem, CurrencyType currency) {
    if (!MayGive(parentItem)) return;
    currency = OrDefault(currency);
    int price = GetItemPrice(currency);
    // The provisional copy has to exist before the purchase is sent, because PurchaseFinished can
    // come inside that call and removes it.
    CreateLocalItem(parentItem, currency, price);
    PlayFabWrapper::Instance().PurchaseItem(parentItem, PlayFabWrapper::CurrentCatalog(), GetItemId(), price,
                                            ToText(currency));
}

void InventoryItem::GiveItemToPlayerQuest(IInventoryItem& parentItem, CurrencyType currency) {
    if (!MayGive(parentItem)) return;
    currency = OrDefault(currency);
    int price = GetItemPrice(currency);
    // The same id goes to the provisional copy and to the service.
    std::string instanceId = NewInstanceId(GetItemId());
    CreateLocalItemQuest(parentItem, currency, price, instanceId);
    PlayFabWrapper::Instance().PurchaseItemQuest(parentItem, PlayFabWrapper::CurrentCatalog(), GetItemId(),
                                                 price, ToText(currency), instanceId);
}

void InventoryItem::CreateLocalItem(IInventoryItem& parentItem, CurrencyType currency, int price) {
    CreateLocalItemQuest(parentItem, currency, price, "");
}

void InventoryItem::CreateLocalItemQuest(IInventoryItem& parentItem, CurrencyType currency, int price,
                                         std::string instanceId) {
    currentPurchase = std::make_shared<ItemInstance>();
    currentPurchase->Annotation = Constants::Purchase_LocalPurchase;
    currentPurchase->ItemId = GetItemId();
    currentPurchase->ItemClass = GetItemClass();
    currentPurchase->ItemInstanceId = std::move(instanceId);
    currentPurchase->UnitCurrency = ToText(currency);
    currentPurchase->UnitPrice = price;
    currentPurchase->CustomData = parentItem.GetLevelFoundCustomData();
    PlayerData::Instance().AddPurchasedItemsToInventory({currentPurchase});
}

void InventoryItem::PurchaseFinished(const PurchaseEvent& event) {
    if (!event.Success()) return;
    items.insert(items.end(), event.result.begin(), event.result.end());
    // The exchange empties currentPurchase first, so a repeated call cannot remove the copy twice.
    if (auto provisional = std::exchange(currentPurchase, nullptr))
        PlayerData::Instance().RemovePurchasedItemFromInventory(provisional);
    PlayerData::Instance().AddPurchasedItemsToInventory(event.result);
    // Loops over a copy, so a listener may add or remove listeners.
    for (auto& listener : std::vector(onPurchaseFinished)) listener(event.result);
    if (catalogItem) SyncPurchasedItemCurrenciesLocal(catalogItem->Bundle.BundledVirtualCurrencies);
}

void InventoryItem::SyncPurchasedItemCurrenciesLocal(const std::map<std::string, uint32_t>& itemCurrencies) {
    // Codes that name no CurrencyType are skipped.
    for (auto& [code, amount] : itemCurrencies)
        if (auto currency = Enumerations::TryParse<CurrencyType>(code))
            PlayerData::Instance().currencyManager->LocalAddCurrency(int(amount), *currency);
}

// One matching pair is enough: for {a:1, b:2} an item with a:1 and b:3 is found. An item that
// matches both is listed once, and an empty customData finds nothing.
ItemInstances InventoryUtils::GetItemsWithCustomData(const ItemInstances& items, const TextMap& customData) {
    ItemInstances found;
    for (auto& [key, value] : customData)
        for (auto& item : items) {
            std::string held;
            if (TryGetCustomData(item.get(), key, held) && held == value &&
                std::ranges::find(found, item) == found.end())
                found.push_back(item);
        }
    return found;
}

// value is cleared first, so it is empty after every false; a true may also carry an empty text.
bool InventoryUtils::TryGetCustomData(const ItemInstance* item, std::string_view key, std::string& value) {
    value.clear();
    if (!item || !item->CustomData) return false;
    auto entry = item->CustomData->find(std::string(key));
    if (entry == item->CustomData->end()) return false;
    value = entry->second;
    return true;
}
