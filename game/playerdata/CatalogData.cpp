/*
 * Fills the catalog and answers questions about it. WaitForLogin reads the copy that comes with
 * the game, while a successful answer from the service goes through ProcessCatalogItems and
 * replaces the whole list. The lookups scan that list by item id and class, with many ids put
 * together from an enum's text and a class text, and give null or an empty result when nothing
 * fits. Custom data is parsed anew at each call, and drawings are built by the loader, which reads
 * the same list.
 */
#include "game/playerdata/CatalogData.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Loop.h"
#include "engine/core/Reflection.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayFabEvents.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/LoadingProgress.h"
#include "game/playerdata/CatalogDataLoader.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/DataMocks.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/EnhancementData.h"
#include "game/playerdata/FriendData.h"
#include "game/playerdata/PageInfo.h"

CatalogData::CatalogData() = default;
CatalogData::~CatalogData() = default;

CatalogData& CatalogData::Instance() { return Loop::Get().Part<CatalogData>(); }

void CatalogData::WaitForLogin() {
    LoadingProgress::Instance().AddInternalProgress("GetCatalogItems");
    catalog = GameJson::DeserializeCatalogResult(DataMocks::Instance().GetCatalogData());
    // An empty catalog is logged but does not stop the start. The flag below is raised all the
    // same, so it says that reading is over, not that there are items.
    if (catalog.empty()) LOG_ERROR("The catalog cannot be read");
    catalogDataLoaded = true;
}

void CatalogData::OnSuccessfulCatalogRequest(const CatalogEvent& event) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "OnSuccessfulCatalogRequest");
    ProcessCatalogItems(event.result);
    LoadingProgress::Instance().AddInternalProgress("GetCatalogItems Success");
}

// The catalog is left as it was, so whatever was loaded before stays in use.
void CatalogData::OnFailedCatalogRequest(const CatalogEvent&) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "OnFailedCatalogRequest");
    LoadingProgress::Instance().AddInternalProgress("GetCatalogItems Failed");
}

void CatalogData::ProcessCatalogItems(const CatalogItems& result) {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "Processing CatalogItems.");
    // The items are in place before the flag is raised, so whoever reacts to the flag finds the
    // new list.
    lastResult = catalog = result;
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "Catalog loaded");
    catalogDataLoaded = true;
}

// Made on first use and then kept. The loader holds a reference to this object and not a copy of
// the items, so it stays valid when the catalog is replaced.
CatalogDataLoader& CatalogData::GetDataLoader() {
    if (!loader) loader = std::make_unique<CatalogDataLoader>(*this);
    return *loader;
}

std::shared_ptr<CatalogItem> CatalogData::Find(std::string_view itemId, std::string_view itemClass) const {
    // Id and class must both match exactly, case included. Of several matches the first in catalog
    // order wins.
    auto found = std::ranges::find_if(
        catalog, [&](auto& item) { return item->ItemId == itemId && item->ItemClass == itemClass; });
    return found == catalog.end() ? nullptr : *found;
}

std::shared_ptr<CatalogItem> CatalogData::GetCatalogDrawing(SketchbookDrawingType type) const {
    // The id is the type's text and "Drawing", so Rararadi gives "RararadiDrawing". Premium
    // drawings use the same form of id and differ by class alone, which is why both classes are
    // accepted.
    std::string id = ToText(type) + CatalogInfo::Catalog_Item_Drawing;
    auto found = std::ranges::find_if(catalog, [&](auto& item) {
        return item->ItemId == id && (item->ItemClass == CatalogInfo::Catalog_Item_PremiumDrawing ||
                                      item->ItemClass == CatalogInfo::Catalog_Item_Drawing);
    });
    return found == catalog.end() ? nullptr : *found;
}

std::shared_ptr<CatalogItem> CatalogData::GetCatalogItem(const DrawingData* drawing) const {
    // A missing drawing is treated like one of type None, and both give null.
    auto type = drawing ? drawing->GetSketchbookDrawingType() : SketchbookDrawingType::None;
    return type == SketchbookDrawingType::None ? nullptr : GetCatalogDrawing(type);
}

bool CatalogData::GetDrawingFromCatalogItem(SketchbookDrawingType type,
                                            const std::shared_ptr<CatalogItem>& item,
                                            std::shared_ptr<DrawingData>& drawing) {
    return GetDataLoader().GetDrawingFromCatalogItem(type, item, drawing);
}

std::vector<std::shared_ptr<EnhancementData>> CatalogData::GetEnhancements(BlueprintType type) {
    std::vector<std::shared_ptr<EnhancementData>> enhancements;
    if (type == BlueprintType::None) return enhancements;
    auto& itemClass = CatalogInfo::Catalog_Item_Enhancement;
    // The class alone is not enough here: the id must contain the class text as well.
    // GetEnhancement below does not ask for that, so it can find an item that this list leaves
    // out.
    for (auto& item : GetDataLoader().GetCatalogItemByItemClass(itemClass))
        if (item->ItemId.find(itemClass) != std::string::npos)
            enhancements.push_back(EnhancementData::Create(type, item));
    return enhancements;
}

std::shared_ptr<EnhancementData> CatalogData::GetEnhancement(BlueprintType type, std::string_view itemId) {
    // An empty id skips the search and gives null, as an unknown id does.
    auto item = itemId.empty() ? nullptr : Find(itemId, CatalogInfo::Catalog_Item_Enhancement);
    return item ? EnhancementData::Create(type, item) : nullptr;
}

CatalogItems CatalogData::GetToolBlueprints() {
    CatalogItems blueprints = GetDataLoader().GetCatalogItemByItemClass(CatalogInfo::Catalog_Item_Blueprint);
    std::string part = CatalogInfo::Catalog_Item_Tool + CatalogInfo::Catalog_Item_Blueprint;
    // "RararadiBlueprint" lacks "ToolBlueprint" and drops out. The list is a copy, so erasing from
    // it leaves the catalog whole.
    std::erase_if(blueprints, [&](auto& item) { return item->ItemId.find(part) == std::string::npos; });
    return blueprints;
}

CatalogItems CatalogData::GetPencils() {
    return GetDataLoader().GetCatalogItemByItemClass(CatalogInfo::Catalog_Item_Pencil);
}

template <class T>
static std::optional<T> ReadCustomData(const CatalogItem* item) {
    T data;
    // No item, no custom data, broken JSON or JSON that is not an object give no record at all. An
    // object gives a record even when none of its members fit, so callers still have to look at
    // the fields they need.
    if (!item || item->CustomData.empty()) return {};
    auto json = Json::Parse(item->CustomData);
    if (!json || !json->IsObject()) return {};
    // Other kinds of items have further members, which are none of this record's business.
    TypeInfo::Of<T>().ForEachField(&data, [&](const Field& field, void* owner) {
        // Members that are missing or not text are passed over and leave their field at its
        // default. For a DrawingCustomData, {"CDNFile":"a.png","SketchbookDrawingType":3} fills
        // CDNFile and leaves the type's text empty.
        Reading reading;
        if (auto* value = json->Find(field.name); value && value->IsText())
            field.Read(owner, *value, reading);
    });
    return data;
}

std::optional<BlueprintCustomData> CatalogData::GetBlueprintCustomData(SketchbookDrawingType type) const {
    std::string id = ToText(type);
    // Rararadi's blueprint has no "Tool" in its id: it is "RararadiBlueprint", while the other
    // types give their text followed by "ToolBlueprint". Case is ignored in this comparison,
    // unlike in Find.
    if (type != SketchbookDrawingType::Rararadi) id += CatalogInfo::Catalog_Item_Tool;
    id += CatalogInfo::Catalog_Item_Blueprint;
    for (auto& item : catalog)
        if (item->ItemClass == CatalogInfo::Catalog_Item_Blueprint && EqualsIgnoringCase(item->ItemId, id))
            return ReadCustomData<BlueprintCustomData>(item.get());
    return {};
}

std::optional<DrawingCustomData> CatalogData::GetDrawingCustomData(const CatalogItem* item) {
    return ReadCustomData<DrawingCustomData>(item);
}
std::optional<GuideCustomData> CatalogData::GetGuideCustomData(const CatalogItem* item) {
    return ReadCustomData<GuideCustomData>(item);
}
std::optional<AssetBundleCustomData> CatalogData::GetAssetBundleCustomData(const CatalogItem* item) {
    return ReadCustomData<AssetBundleCustomData>(item);
}

bool CatalogData::IsCatalogDrawingItem(const ItemInstance* item) {
    // The key's presence decides, not its value: an entry with an empty file name already makes
    // the item the player's. Without custom data the answer is true, without an item false.
    return item && !(item->CustomData && item->CustomData->contains("CDNFile"));
}

static std::shared_ptr<Sprite> LoadSprite(const char* path) { return Resources::Load<Sprite>(path); }

PlayerPageInfo CatalogData::RararadiHubInfo() { return PlayerPageInfo(FriendData::Rararadi()); }
std::shared_ptr<Sprite> CatalogData::GetRararadiHubBackground() const {
    return LoadSprite("temp/rararadi_background");
}
std::shared_ptr<Sprite> CatalogData::GetRararadiAvatar() const { return LoadSprite("temp/rararadi_avatar"); }
// Friends share one picture here and in GetFriendAvatar; the argument is not looked at.
std::shared_ptr<Sprite> CatalogData::GetFriendHubBackground(const FriendInfo*) const {
    return LoadSprite("temp/friend_background");
}
std::shared_ptr<Sprite> CatalogData::GetFriendAvatar(const FriendInfo*) const {
    return LoadSprite("temp/friend");
}
std::shared_ptr<Sprite> CatalogData::GetPlayerAvatar() const { return LoadSprite("temp/player_avatar"); }
std::shared_ptr<Sprite> CatalogData::GetHubBackground() const { return LoadSprite("temp/player_background"); }
