#include "game/playerdata/PlayerDataLoader.h"

#include <algorithm>
#include <unordered_map>

#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"
#include "game/sketchbook/SketchbookMenu.h"

// "SkyObjectDrawing" is a SkyObject, not an Object: the longest name counts.
static SketchbookDrawingType DrawingTypeOf(std::string_view itemId) {
    auto& suffix = CatalogInfo::Catalog_Item_Drawing;
    if (!itemId.ends_with(suffix)) return SketchbookDrawingType::None;
    itemId.remove_suffix(suffix.size());
    const EnumInfo::Member* best = nullptr;
    for (auto& member : EnumOf<SketchbookDrawingType>().Members())
        if (itemId.ends_with(member.name) && (!best || member.name.size() > best->name.size()))
            best = &member;
    return best ? SketchbookDrawingType(best->value) : SketchbookDrawingType::None;
}

// The items of a class that are drawings, by what they show.
static std::map<SketchbookDrawingType, ItemInstances> DrawingItems(const ItemInstances& items,
                                                                   const std::string& itemClass) {
    std::map<SketchbookDrawingType, ItemInstances> drawings;
    for (auto& item : items)
        if (item->ItemClass == itemClass) drawings[DrawingTypeOf(item->ItemId)].push_back(item);
    drawings.erase(SketchbookDrawingType::None);
    return drawings;
}

void PlayerDataLoader::SetAsideUnlessJson(const std::string& file, const std::string& text) {
    auto json = Json::Parse(text);
    if (!json || !json->IsObject()) Files::SetAside(file);
}

void PlayerDataLoader::LoadPlayerData() {
    ChannelLogger::LogChannel("playerdata", LogSeverity::Message, "LoadPlayerData");
    SetInventory();
    ProcessPencils();
    ProcessDrawings();
    ProcessCurrency();
    WaitForCatalogToLoad();
    ChannelLogger::LogChannel("playerdata", LogSeverity::Message, "LoadPlayerData: Done");
    player.InventoryReport();
}

void PlayerDataLoader::ReplaceInventory(ItemInstances items) {
    std::unordered_map<std::string_view, std::shared_ptr<ItemInstance>> known;
    if (inventory)
        for (auto& item : *inventory)
            if (!item->ItemInstanceId.empty()) known.emplace(item->ItemInstanceId, item);
    for (auto& item : items) {
        auto before = known.find(item->ItemInstanceId);
        if (before == known.end() || before->second == item) continue;
        auto same = before->second;
        known.erase(before);  // its key is part of the item
        *same = *item;
        item = same;
    }
    inventory = std::move(items);
}

static bool HasPencilItem(const ItemInstances& items, PencilType type) {
    auto& itemClass = CatalogInfo::Catalog_Item_Pencil;
    std::string id = ToText(type) + itemClass;
    return std::ranges::any_of(
        items, [&](auto& item) { return item->ItemClass == itemClass && item->ItemId == id; });
}

void PlayerDataLoader::ProcessPencils() {
    if (!inventory || inventory->empty()) return;
    for (auto type : EnumValues<PencilType>())
        player.HasPencil(type, HasPencilItem(*inventory, type) ? LoadoutState::Has : LoadoutState::None);
}

void PlayerDataLoader::ProcessDrawings() {
    if (!inventory) return;
    for (auto& [type, items] : DrawingItems(*inventory, CatalogInfo::Catalog_Item_Drawing))
        for (auto& item : items) AddSketchbookDrawing_Local(item, false);
}

// The picture of a drawing whose own file is broken still tells its name.
static std::shared_ptr<DrawingData> RestoreFromPicture(const std::shared_ptr<ItemInstance>& item) {
    auto drawing = std::make_shared<DrawingData>();
    drawing->SetSketchbookDrawingType(DrawingTypeOf(item->ItemId));
    drawing->instanceReference = item;
    std::string path = drawing->GetCDNPathAndFileName(), folder = path.substr(0, path.rfind('/') + 1);
    for (auto& file : Files::List(DrawingData::GetPersistentFilePath(folder))) {
        if (!file.ends_with(".png")) continue;
        drawing->name = file.substr(0, file.size() - 4);
        drawing->pngFileName = folder + file;
        return drawing;
    }
    return nullptr;
}

bool PlayerDataLoader::AddSketchbookDrawing_Local(const std::shared_ptr<ItemInstance>& item,
                                                  bool addToLoadout) {
    std::string file = DrawingItemInstance::RecordFile(*item);
    auto text = file.empty() || item->ItemInstanceId.empty() ? std::nullopt : Files::Read(file);
    if (!text) {
        ChannelLogger::LogChannel("playerdata", LogSeverity::Message,
                                  "AddSketchbookDrawing_Local skipped because it has no drawing data {0}:{1}",
                                  item->ItemClass, item->ItemInstanceId);
        return false;
    }
    auto drawing = GameJson::DeserializeDrawingData(*text);
    bool broken = drawing->type == DrawingType::None;
    if (broken) {
        Files::SetAside(file);
        drawing = RestoreFromPicture(item);
        if (!drawing) return false;
    }
    drawing->instanceReference = item;
    if (broken) DrawingItemInstance(drawing).SaveCustomDataLocal();
    return player.AddSketchbookDrawing(drawing, addToLoadout);
}

void PlayerDataLoader::ProcessCurrency() {
    player.currencyManager->SetCurrency(
        ReadOrSetAside(FileService::File_JSON_VirtualCurrencies, &GameJson::DeserializeCurrency));
}

void PlayerDataLoader::WaitForCatalogToLoad() {
    catalogLoaded.Dispose();
    catalogLoaded = CatalogData::Instance().catalogDataLoaded.Subscribe([this](bool loaded) {
        if (loaded) ProcessCatalogDrawings();
    });
}

void PlayerDataLoader::ProcessCatalogDrawings() {
    auto& catalog = CatalogData::Instance();
    auto& itemClass = CatalogInfo::Catalog_Item_PremiumDrawing;
    auto drawings = DrawingItems(inventory.value_or(ItemInstances()), itemClass);
    for (auto type : EnumValues<SketchbookDrawingType>()) {
        if (type == SketchbookDrawingType::None) continue;
        for (auto& item : drawings[type])
            if (CatalogData::IsCatalogDrawingItem(item.get()))
                AddSketchbookDrawingFromCatalogItem(type, catalog.Find(item->ItemId, itemClass), item);
        player.AddDefaultCatalogToSketchbookDrawings(type, catalog.GetCatalogDrawing(type));
    }
    catalog.catalogDataDrawingsProcessed = true;
}

void PlayerDataLoader::AddSketchbookDrawingFromCatalogItem(SketchbookDrawingType type,
                                                           const std::shared_ptr<CatalogItem>& catalogItem,
                                                           const std::shared_ptr<ItemInstance>& item) {
    std::shared_ptr<DrawingData> drawing;
    if (!CatalogData::Instance().GetDrawingFromCatalogItem(type, catalogItem, drawing)) return;
    drawing->instanceReference = item;
    if (!player.AddSketchbookDrawing(drawing, false)) return;
    auto book = SketchbookMenu::Instance();
    if (book) book->AddDrawing(drawing);
    drawing->SetSpriteFromCatalog();
    if (book) book->RefreshDrawing(drawing);
    if (!item->ItemInstanceId.empty()) DrawingItemInstance(drawing).SaveCustomDataLocal();
}

// What is saved next takes the place of the whole file.
void PlayerDataLoader::ReadInventoryBeforeAdding(const ItemInstances& items) {
    SetInventory();
    if (!inventory) inventory.emplace();
    // A new drawing can be known already, by its own file.
    std::erase_if(*inventory, [&](auto& known) {
        return !known->ItemInstanceId.empty() &&
               std::ranges::find(items, known->ItemInstanceId, &ItemInstance::ItemInstanceId) != items.end();
    });
}

void PlayerDataLoader::AddPurchasedItemsToInventory(const ItemInstances& items) {
    if (!inventory) ReadInventoryBeforeAdding(items);
    inventory->insert(inventory->end(), items.begin(), items.end());
    UpdatePurchasedItems(items);
}

void PlayerDataLoader::UpdatePurchasedItems(const ItemInstances& items) {
    ProcessPencilsFromPurchase(items);
    ProcessDrawingsFromPurchase(items);
}

void PlayerDataLoader::ProcessPencilsFromPurchase(const ItemInstances& items) {
    for (auto type : EnumValues<PencilType>())
        if (HasPencilItem(items, type)) player.HasPencil(type, LoadoutState::InLoadout);
}

void PlayerDataLoader::ProcessDrawingsFromPurchase(const ItemInstances& items) {
    for (auto& [type, drawings] : DrawingItems(items, CatalogInfo::Catalog_Item_Drawing))
        for (auto& item : drawings) AddSketchbookDrawing_Local(item, true);
    auto& premium = CatalogInfo::Catalog_Item_PremiumDrawing;
    for (auto& [type, drawings] : DrawingItems(items, premium))
        for (auto& item : drawings)
            AddSketchbookDrawingFromCatalogItem(type, CatalogData::Instance().Find(item->ItemId, premium),
                                                item);
}

ItemInstances PlayerDataLoader::GetInventoryItems(std::string_view itemId) const {
    ItemInstances found;
    if (!inventory) return found;
    std::ranges::copy_if(*inventory, std::back_inserter(found),
                         [&](auto& item) { return itemId.empty() || item->ItemId == itemId; });
    return found;
}

ItemInstances PlayerDataLoader::GetInventoryByItemClass(std::string_view itemClass) const {
    ItemInstances found;
    if (!inventory) return found;
    std::ranges::copy_if(*inventory, std::back_inserter(found),
                         [&](auto& item) { return item->ItemClass == itemClass; });
    return found;
}

int PlayerDataLoader::GetInventoryCountByItemId(std::string_view itemId) const {
    return int(GetInventoryItems(itemId).size());
}

void PlayerDataLoader::RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item) {
    if (!inventory) return;
    auto found = std::ranges::find(*inventory, item);
    if (found != inventory->end()) inventory->erase(found);
}

void PlayerDataLoader::RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing,
                                               const std::shared_ptr<ItemInstance>& item) {
    if (!item) return;
    player.RemoveSketchbookDrawing(drawing);
    RemovePurchasedItemFromInventory(item);
}

void PlayerDataLoader::SavePlayer() {
    SavePlayerData::SaveInventory(playerInventory());
    auto& values = PlayerTitleData::Instance();
    if (values.VerifyDataLoaded()) SavePlayerData::SavePlayerTitleData(values.GetPlayerTitleDataDict());
}
