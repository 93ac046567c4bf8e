/*
 * Reads the player's inventory, title data and balances from local files and turns the items into
 * pencils and drawings of the player. LoadPlayerData sets the inventory first, because the pencil
 * and drawing steps walk it, and premium drawings are gone through again when the catalog reports
 * that it is loaded. Purchases and items of the account join the same inventory and share the code
 * that builds drawings. Each item object is shared between the inventory and the instanceReference
 * of its drawing, so a reload refreshes known objects instead of replacing them. An unset
 * inventory means not loaded yet, which is different from an empty one.
 */
#include "game/playerdata/PlayerDataLoader.h"

#include <algorithm>
#include <unordered_map>

#include "engine/data/Files.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/foundation/GameJson.h"
#include "game/foundation/Utilities.h"
#include "game/playerdata/CatalogData.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/InventoryItem.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

// "SkyObjectDrawing" is a SkyObject, not an Object: the longest name counts.
SketchbookDrawingType PlayerDataLoader::DrawingTypeOf(std::string_view itemId) {
    auto& suffix = CatalogInfo::Catalog_Item_Drawing;
    if (!itemId.ends_with(suffix)) return SketchbookDrawingType::None;
    itemId.remove_suffix(suffix.size());
    const EnumInfo::Member* best = nullptr;
    // Only the end of the id is compared, so an id with other text before the type name still
    // finds its type. An id that ends with no known name gives None.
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
        if (item->ItemClass == itemClass)
            drawings[PlayerDataLoader::DrawingTypeOf(item->ItemId)].push_back(item);
    // Items whose id names no known type were gathered under None and are dropped here, so callers
    // meet real types only.
    drawings.erase(SketchbookDrawingType::None);
    return drawings;
}

static bool IsDrawingItem(const ItemInstance& item) {
    // Class and id must both fit. An item of a drawing class whose id names no type does not
    // count, and MendDrawingItems then corrects it from its record.
    bool ofDrawings = item.ItemClass == CatalogInfo::Catalog_Item_Drawing ||
                      item.ItemClass == CatalogInfo::Catalog_Item_PremiumDrawing;
    return ofDrawings && PlayerDataLoader::DrawingTypeOf(item.ItemId) != SketchbookDrawingType::None;
}

// A drawing is kept before the inventory is, and its own file says what it is. So whatever became of the
// inventory, every drawing that was finished comes back. True when an item was missing or wrong.
static bool MendDrawingItems(ItemInstances& items) {
    auto& drawingClass = CatalogInfo::Catalog_Item_Drawing;
    // The keys are views into the ids of the items. They stay valid while items grows, because the
    // vector moves only the shared pointers and not the items, and the id of a known item is not
    // rewritten below.
    std::unordered_map<std::string_view, ItemInstance*> known;
    for (auto& item : items)
        if (item->ItemInstanceId.find(drawingClass) != std::string::npos)
            known[item->ItemInstanceId] = item.get();
    bool mended = false;
    for (std::string_view file : Files::List("")) {
        std::string_view id = Utilities::WithoutExtension(file);
        if (!file.ends_with(".json") || id.find(drawingClass) == id.npos) continue;
        ItemInstance* item = known.contains(id) ? known[id] : nullptr;
        // An item that already fits is left alone, and its record is not even read.
        if (item && IsDrawingItem(*item)) continue;
        auto drawing = GameJson::DeserializeDrawingData(Files::ReadOrSetAside(file).value_or(""));
        // A record without a drawing type cannot say what the item is, so no item is made from it.
        if (drawing->type == DrawingType::None) continue;
        // A missing item is created, while a wrong one is corrected in place and keeps its
        // instance id.
        if (!item) item = items.emplace_back(std::make_shared<ItemInstance>()).get();
        item->ItemClass = drawingClass;
        // Type name plus class is the form that DrawingTypeOf takes apart again, so the mended
        // item passes IsDrawingItem on the next load.
        item->ItemId = ToText(drawing->GetSketchbookDrawingType()) + drawingClass;
        // A new item takes its instance id from the file name, which ties it to its record again.
        if (item->ItemInstanceId.empty()) item->ItemInstanceId = id;
        mended = true;
    }
    return mended;
}

void PlayerDataLoader::SetInventory() {
    auto saved = FileService::Load(FileService::File_JSON_Inventory, &GameJson::DeserializeInventory);
    // A missing inventory and missing balances in ProcessCurrency both make the possessions start
    // over.
    if (!saved) player.playerLogin->possessions.StartOver();
    // The flag says whether the list in memory equals the file. It is false when no file could be
    // loaded, and also after mending, since the file then lacks the mended items.
    inventoryAsInFile = saved.has_value();
    ItemInstances items = std::move(saved).value_or(ItemInstances());
    if (MendDrawingItems(items)) inventoryAsInFile = false;
    ReplaceInventory(std::move(items));
}

void PlayerDataLoader::ReadValues() {
    auto saved = FileService::Load(FileService::File_JSON_PlayerTitleData,
                                   &GameJson::DeserializePlayerTitleInternalData);
    // Title data is set even when nothing could be loaded, then with no records.
    PlayerTitleData::Instance().SetInitialPlayerTitleData(std::move(saved).value_or(UserDataRecords()));
}

void PlayerDataLoader::LoadPlayerData() {
    ChannelLogger::LogChannel("playerdata", LogSeverity::Message, "LoadPlayerData");
    SetInventory();
    ProcessPencils();
    ProcessDrawings();
    ProcessCurrency();
    // This comes after SetInventory because ProcessCatalogDrawings reads the inventory and may run
    // from here on.
    WaitForCatalogToLoad();
    ChannelLogger::LogChannel("playerdata", LogSeverity::Message, "LoadPlayerData: Done");
    player.InventoryReport();
}

// Takes over a new list but keeps the item objects that are already known by instance id. Drawings
// point to those objects, so they see the new values without being linked again.
void PlayerDataLoader::ReplaceInventory(ItemInstances items) {
    std::unordered_map<std::string_view, std::shared_ptr<ItemInstance>> known;
    // Items without an instance id cannot be told apart, so they are not matched and come in as
    // new objects.
    if (inventory)
        for (auto& item : *inventory)
            if (!item->ItemInstanceId.empty()) known.emplace(item->ItemInstanceId, item);
    for (auto& item : items) {
        auto before = known.find(item->ItemInstanceId);
        // If both lists hold the very same object there is nothing to copy.
        if (before == known.end() || before->second == item) continue;
        // The pointer is taken out first because the erase ends before. The old object then
        // receives the new values and takes the place of the new one. A second item with the same
        // id finds no match any more and stays an object of its own.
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

// A login loads the player again in the middle of a level: what was taken along stays at hand.
void PlayerDataLoader::ProcessPencils() {
    // An empty inventory leaves the pencil states as they are instead of taking every pencil away.
    if (!inventory || inventory->empty()) return;
    for (auto type : EnumValues<PencilType>()) {
        // Has is the lowest state for an owned pencil: None becomes Has, and InLoadout stays
        // InLoadout. A pencil without an item falls back to None whatever its state was.
        auto owned = std::max(player.HasPencil(type), LoadoutState::Has);
        player.HasPencil(type, HasPencilItem(*inventory, type) ? owned : LoadoutState::None);
    }
}

void PlayerDataLoader::ProcessDrawings() {
    if (!inventory) return;
    // The loop runs over a copy of the list, so it stays valid even if adding a drawing changes
    // the inventory.
    for (auto& item : ItemInstances(*inventory))
        if (IsDrawingItem(*item)) AddSketchbookDrawing_Local(item, false);
}

bool PlayerDataLoader::AddSketchbookDrawing_Local(const std::shared_ptr<ItemInstance>& item,
                                                  bool addToLoadout) {
    std::string file = DrawingItemInstance::RecordFile(*item);
    // Without a file name there is no record to look for, and the fallback is not tried either.
    if (file.empty()) return false;
    auto text = Files::ReadOrSetAside(file);
    if (!text) return AddDrawingWithoutRecord(item, addToLoadout);
    auto drawing = GameJson::DeserializeDrawingData(*text);
    if (drawing->type == DrawingType::None) {
        // The unusable record is set aside before the fallback runs, because the fallback may save
        // a new record for the same item.
        Files::SetAside(file);
        return AddDrawingWithoutRecord(item, addToLoadout);
    }
    // The link to the item is set here, before the drawing is handed to the player, so the player
    // gets it complete.
    drawing->instanceReference = item;
    return player.AddSketchbookDrawing(drawing, addToLoadout);
}

// The catalog, the item or the picture still tells what it is. When none does, the item stays all the same:
// the account may have the drawing.
bool PlayerDataLoader::AddDrawingWithoutRecord(const std::shared_ptr<ItemInstance>& item, bool addToLoadout) {
    auto type = DrawingTypeOf(item->ItemId);
    // The catalog is asked first, and only for offers of the premium class. True here means that
    // an offer was found, not that a drawing was added, and addToLoadout has no effect on this
    // path.
    if (auto offer = CatalogData::Instance().Find(item->ItemId, CatalogInfo::Catalog_Item_PremiumDrawing)) {
        AddSketchbookDrawingFromCatalogItem(type, offer, item);
        return true;
    }
    // A picture file named in the custom data comes next. This path publishes drawingAdded, while
    // the one below, for a picture that already exists, does not.
    if (!DrawingData::GetDrawingCustomData(item->CustomData, Constants::CustomData_Key_DrawingData_CDNFile)
             .empty())
        return AddSketchbookDrawing_DrawingPNG(type, item, addToLoadout, true);

    auto drawing = std::make_shared<DrawingData>();
    drawing->SetSketchbookDrawingType(type);
    drawing->instanceReference = item;
    if (!drawing->FindExistingFile()) {
        ChannelLogger::LogChannel(
            "playerdata", LogSeverity::Message,
            "AddSketchbookDrawing_Local {0} skipped because it has no drawing data {1}:{2}", type,
            item->ItemClass, item->ItemInstanceId);
        return false;
    }
    std::string_view picture = drawing->pngFileName;
    // The name is the file name without folder and extension: "a/b/Fox.png" has its last slash at
    // 3, so the text from 4 on gives "Fox". Without a slash rfind returns npos, and npos + 1 wraps
    // to 0, which keeps the whole name.
    drawing->name = Utilities::WithoutExtension(picture).substr(picture.rfind('/') + 1);
    // A failed save is only logged, and the player still gets the drawing.
    if (!DrawingItemInstance(drawing).SaveCustomDataLocal()) drawing->LogError();
    return player.AddSketchbookDrawing(drawing, addToLoadout);
}

bool PlayerDataLoader::AddSketchbookDrawing_DrawingPNG(SketchbookDrawingType type,
                                                       const std::shared_ptr<ItemInstance>& item,
                                                       bool addToLoadout, bool addNew) {
    auto drawing = DrawingData::FromCustomData(type, item);
    ChannelLogger::LogChannel("DrawingData", LogSeverity::Message,
                              "AddSketchbookDrawing_DrawingPNG: {0}: {1}: {2}", drawing->name,
                              drawing->pngFileName, item->ItemInstanceId);
    // A drawing that names no picture file passes. One that names a picture must also get its
    // sprites, or it is not added.
    if (!drawing->pngFileName.empty() && !drawing->SetAndSynchSprites()) return false;
    // Here a failed save ends the attempt, unlike in AddDrawingWithoutRecord, so the player gets
    // no drawing whose record could not be written.
    if (!DrawingItemInstance(drawing).SaveCustomDataLocal()) return false;
    if (!player.AddSketchbookDrawing(drawing, addToLoadout)) return false;
    // Published after the player has accepted the drawing, so a subscriber that looks for it can
    // find it.
    if (addNew) player.drawingAdded.Publish(drawing);
    return true;
}

bool PlayerDataLoader::AddSketchbookDrawing_DrawingJSON(SketchbookDrawingType type,
                                                        const std::shared_ptr<ItemInstance>& item,
                                                        bool addToLoadout, bool addNew) {
    std::string record;
    // The record sits in the custom data of the item under the type name in lower case, so
    // SkyObject is looked up as "skyobject". This way of adding writes no record file.
    if (!InventoryUtils::TryGetCustomData(item.get(), ToLower(ToText(type)), record)) return false;
    auto drawing = GameJson::DeserializeDrawingData(record);
    drawing->instanceReference = item;
    if (drawing->type == DrawingType::None || !player.AddSketchbookDrawing(drawing, addToLoadout))
        return false;
    if (addNew) player.drawingAdded.Publish(drawing);
    return true;
}

bool PlayerDataLoader::AddSketchbookDrawing(const std::shared_ptr<ItemInstance>& item, bool addToLoadout) {
    return item && AddSketchbookDrawing_Local(item, addToLoadout);
}

// Despite the name this is an exact comparison: a value that merely holds the text gives false,
// and so does a missing key.
bool PlayerDataLoader::CustomDataContains(const ItemInstance* item, std::string_view key,
                                          std::string_view value) {
    std::string stored;
    return InventoryUtils::TryGetCustomData(item, key, stored) && stored == value;
}

void PlayerDataLoader::ProcessCurrency() {
    auto saved = FileService::Load(FileService::File_JSON_VirtualCurrencies, &GameJson::DeserializeCurrency);
    if (!saved) player.playerLogin->possessions.StartOver();
    // Without a loaded file the balances are set to an empty map, not left as they were.
    player.currencyManager->SetCurrency(saved.value_or(std::map<std::string, int>()));
}

void PlayerDataLoader::WaitForCatalogToLoad() {
    // LoadPlayerData can run more than once. Dropping the earlier subscription keeps the catalog
    // drawings from being processed once per load.
    catalogLoaded.Dispose();
    catalogLoaded = CatalogData::Instance().catalogDataLoaded.Subscribe([this](bool loaded) {
        if (loaded) ProcessCatalogDrawings();
    });
}

void PlayerDataLoader::ProcessCatalogDrawings() {
    auto& catalog = CatalogData::Instance();
    auto& itemClass = CatalogInfo::Catalog_Item_PremiumDrawing;
    // An unset inventory counts as empty here, so the default drawings of the catalog are still
    // added.
    auto drawings = DrawingItems(inventory.value_or(ItemInstances()), itemClass);
    for (auto type : EnumValues<SketchbookDrawingType>()) {
        if (type == SketchbookDrawingType::None) continue;
        // A type without items gets an empty list from the map, and the loop simply does nothing.
        for (auto& item : drawings[type])
            if (CatalogData::IsCatalogDrawingItem(item.get()))
                AddSketchbookDrawingFromCatalogItem(type, catalog.Find(item->ItemId, itemClass), item);
        player.AddDefaultCatalogToSketchbookDrawings(type, catalog.GetCatalogDrawing(type));
    }
    // Set last, so whoever sees the flag can count on all types having been gone through.
    catalog.catalogDataDrawingsProcessed = true;
}

void PlayerDataLoader::AddSketchbookDrawingFromCatalogItem(SketchbookDrawingType type,
                                                           const std::shared_ptr<CatalogItem>& catalogItem,
                                                           const std::shared_ptr<ItemInstance>& item) {
    std::shared_ptr<DrawingData> drawing;
    // When the catalog item yields no drawing, nothing is added and nothing is saved.
    if (!CatalogData::Instance().GetDrawingFromCatalogItem(type, catalogItem, drawing)) return;
    drawing->instanceReference = item;
    if (player.AddSketchbookDrawing(drawing, false)) {
        drawing->SetSpriteFromCatalog();
        player.drawingAdded.Publish(drawing);
    } else {  // it came before its item: with a pick-up, or with the stand-in of a grant
        // The drawing built above is given up for the one the player already has, found by its
        // type and index.
        drawing = player.GetSketchbookDrawings(type)[player.GetDrawingIndex(drawing)];
        bool owned = drawing->instanceReference && !drawing->instanceReference->ItemInstanceId.empty();
        // A drawing tied to an item with an instance id keeps that item. Only one without an item,
        // or with an item that has no id yet, is handed over to the new item and saved.
        if (owned) return;
        drawing->instanceReference = item;
    }
    // A record belongs to an instance id, as MendDrawingItems takes the id from the file name, so
    // an item without one is not saved yet.
    if (!item->ItemInstanceId.empty() && !DrawingItemInstance(drawing).SaveCustomDataLocal())
        drawing->LogError();
}

// What is saved next takes the place of the whole file.
void PlayerDataLoader::ReadInventoryBeforeAdding(const ItemInstances& items) {
    SetInventory();
    if (!inventory) inventory.emplace();
    // A new drawing can be known already, by its own file.
    std::erase_if(*inventory, [&](auto& known) {
        // The incoming item replaces the saved one with the same id. Items without an id are left
        // out of the comparison, or a single new item without an id would push out every saved one
        // that has none.
        return !known->ItemInstanceId.empty() &&
               std::ranges::find(items, known->ItemInstanceId, &ItemInstance::ItemInstanceId) != items.end();
    });
}

void PlayerDataLoader::AddPurchasedItemsToInventory(const ItemInstances& items) {
    if (!inventory) ReadInventoryBeforeAdding(items);
    inventory->insert(inventory->end(), items.begin(), items.end());
    // The list is extended first, so the items are already in the inventory when pencils and
    // drawings are updated from them.
    UpdatePurchasedItems(items);
}

bool PlayerDataLoader::AddItemOfAccount(const std::shared_ptr<ItemInstance>& item) {
    bool isDrawing = DrawingTypeOf(item->ItemId) != SketchbookDrawingType::None;
    // The drawing is built before the list is touched, so on failure the inventory stays as it
    // was. Items that are no drawings need only a loaded inventory.
    if (!inventory || (isDrawing && !AddDrawingWithoutRecord(item, false))) return false;
    // An entry with the same instance id gives way to the item of the account, so the drawing is
    // not listed twice.
    if (isDrawing)
        std::erase_if(*inventory, [&](auto& lost) { return lost->ItemInstanceId == item->ItemInstanceId; });
    inventory->push_back(item);
    return true;
}

// Updates pencils and drawings only. The list itself grows in AddPurchasedItemsToInventory.
void PlayerDataLoader::UpdatePurchasedItems(const ItemInstances& items) {
    ProcessPencilsFromPurchase(items);
    ProcessDrawingsFromPurchase(items);
}

void PlayerDataLoader::ProcessPencilsFromPurchase(const ItemInstances& items) {
    // A bought pencil goes straight into the loadout, while loading gives a pencil that was not
    // owned before just Has.
    for (auto type : EnumValues<PencilType>())
        if (HasPencilItem(items, type)) player.HasPencil(type, LoadoutState::InLoadout);
}

void PlayerDataLoader::ProcessDrawingsFromPurchase(const ItemInstances& items) {
    // Plain drawings are added with addToLoadout set, and premium ones go through the catalog,
    // which adds them without it. Both are grouped by type, so they arrive in the order of the
    // types and not in that of the purchase.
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
    // An empty itemId matches every item. The result is a list of its own, but its pointers lead
    // to the same items as the inventory.
    std::ranges::copy_if(*inventory, std::back_inserter(found),
                         [&](auto& item) { return itemId.empty() || item->ItemId == itemId; });
    return found;
}

ItemInstances PlayerDataLoader::GetInventoryByItemClass(std::string_view itemClass) const {
    ItemInstances found;
    if (!inventory) return found;
    // An empty class is no wildcard here, unlike an empty id in GetInventoryItems.
    std::ranges::copy_if(*inventory, std::back_inserter(found),
                         [&](auto& item) { return item->ItemClass == itemClass; });
    return found;
}

int PlayerDataLoader::GetInventoryCountByItemId(std::string_view itemId) const {
    return int(GetInventoryItems(itemId).size());
}

void PlayerDataLoader::RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item) {
    if (!inventory || !item) return;
    // The very same object is looked for first, which also finds an item without an instance id.
    // At most one entry is removed.
    auto found = std::ranges::find(*inventory, item);
    // A drawing may still hold the stand-in of its grant.
    if (found == inventory->end() && !item->ItemInstanceId.empty())
        found = std::ranges::find(*inventory, item->ItemInstanceId, &ItemInstance::ItemInstanceId);
    if (found != inventory->end()) inventory->erase(found);
}

void PlayerDataLoader::TakeItemsAway(const ItemInstances& items) {
    // Record and item have to go together: MendDrawingItems would bring a drawing back on the next
    // load if its record were still there.
    Files::Together([&] {
        for (auto& item : items) {
            RemovePurchasedItemFromInventory(item);
            if (!item || !IsDrawingItem(*item)) continue;
            auto drawing = player.FindDrawing(item->ItemInstanceId);
            player.RemoveDrawing(drawing);
            // Even when the player does not have the drawing, its record may exist. A bare drawing
            // that carries the item is enough to delete it.
            if (!drawing) drawing = std::make_shared<DrawingData>();
            drawing->instanceReference = item;
            DrawingItemInstance(drawing).DeleteCustomDataLocal();
        }
        // One save after the loop covers all items taken away.
        player.SavePlayerData();
    });
}

void PlayerDataLoader::RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing,
                                               const std::shared_ptr<ItemInstance>& item) {
    // Without an item nothing happens, and the drawing stays too.
    if (!item) return;
    // The given drawing is removed directly, because the search by instance id in TakeItemsAway
    // need not find it.
    player.RemoveDrawing(drawing);
    TakeItemsAway({item});
}

bool PlayerDataLoader::SavePlayer() {
    bool saved = SavePlayerData::SaveInventory(playerInventory());
    auto& values = PlayerTitleData::Instance();
    // Title data that was not loaded is not written, so it cannot replace the saved values. It is
    // written even when saving the inventory failed, and the result is true only if every save
    // that was tried succeeded.
    if (values.VerifyDataLoaded())
        saved &= SavePlayerData::SavePlayerTitleData(values.GetPlayerTitleDataDict());
    return saved;
}
