/*
 * Runs the player's data from local files, doing on the device what a server would otherwise do.
 * LoadPlayerData fills the inventory, drawings, title values and currency in a fixed order and
 * then saves what is needed. Later calls check their own conditions, change the shared player data
 * and, for profile and friends, write the whole record back through SavePlayerData. Because whole
 * records are written, these calls start from what is already known and add to it.
 */
#include "game/playerdata/LoadPlayerFromDisk.h"

#include <algorithm>

#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/render/Texture.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerTitleData.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/CatalogInfo.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/DrawingData.h"
#include "game/playerdata/DrawingItemInstance.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/RararadiProDraws.h"
#include "game/playerdata/SavePlayerData.h"

void LoadPlayerFromDisk::LoadPlayerData() {
    // The inventory has to come first, since ProcessProDrawings searches it for instance ids and
    // adds to it.
    SetInventory();
    ProcessPencils();
    ProcessProDrawings();
    ProcessDrawings();
    GetTitleData(TitleDataType::Player);  // starts the game's managers
    ProcessCurrency();
    // What lies in the files already is not written again.
    if (!inventoryAsInFile) SavePlayerData::SaveInventory(playerInventory());
    // The argument is true just when no title data file exists yet, as on a first start.
    PlayerTitleData::Instance().SavePlayerTitleData(!Files::Exists(FileService::File_JSON_PlayerTitleData));
}

void LoadPlayerFromDisk::ProcessProDrawings() {
    // A setting that was never written reads as -1, so only a stored positive value skips the
    // work.
    if (Settings::GetInteger(HAS_PRO_DRAWS, -1) > 0) return;
    auto ready = Resources::Load<RararadiProDraws>("RararadiProDraws");
    if (!ready) return;
    for (auto& hero : ready->newDraws) {
        auto item = std::make_shared<ItemInstance>();
        item->ItemId = ToText(SketchbookDrawingType::RararadiPro) + CatalogInfo::Catalog_Item_Drawing;
        item->ItemClass = CatalogInfo::Catalog_Item_Drawing;
        item->ItemInstanceId = hero.itemInstanceId;
        item->CatalogVersion = PlayFabWrapper::CurrentCatalog();
        // The instance ids are fixed in the resource, so a hero given by an earlier, interrupted
        // run is recognised here and not given twice.
        bool known = std::ranges::any_of(
            *inventory, [&](auto& other) { return other->ItemInstanceId == item->ItemInstanceId; });
        if (known || !hero.image) continue;

        auto drawing = std::make_shared<DrawingData>();
        drawing->type = DrawingType::RararadiPro;
        drawing->name = hero.name;
        drawing->instanceReference = item;
        // The image's own PNG file is used if it can be loaded; otherwise the texture is encoded.
        auto file = Resources::LoadFile(hero.image->path + ".png");
        // The picture is written before the item is added, so a failed write leaves no item in the
        // inventory without its drawing.
        if (!drawing->SavePNGFile(file ? *file : hero.image->EncodePng())) return;  // the next start goes on
        playerData().AddPurchasedItemsToInventory({item});
    }
    // The setting may be stored only after the inventory is on disk. Set earlier, it would stop
    // the next start from giving heroes that a failed save had lost.
    if (!SavePlayerData::SaveInventory(playerInventory())) return;
    Settings::SetInteger(HAS_PRO_DRAWS, 1);
    Settings::Save();
}

void LoadPlayerFromDisk::GetTitleData(TitleDataType type) {
    // Both kinds of player data come from the same values here; other types are ignored.
    if (type == TitleDataType::Player || type == TitleDataType::PlayerReadOnly) ReadValues();
}

void LoadPlayerFromDisk::SetPlayerTitleData(const TextMap& values, bool) {
    SavePlayerData::SavePlayerTitleData(values);
    // No server answers here, so the event that tells listeners the update is finished is raised
    // at once.
    PlayFabWrapper::AddToEventStream(std::make_shared<const TitleDataUpdateFinishedEvent>());
}

// If the file yields nothing, an empty catalog is set, and PurchaseItem then finds no offer in it.
void LoadPlayerFromDisk::GetCatalogItems() {
    playerData().SetCatalogItems(
        FileService::Load(FileService::File_JSON_CatalogItems, &GameJson::DeserializeCatalogItems)
            .value_or(CatalogItems()));
}

// A change that would take the balance below zero is dropped whole, not cut down: with a balance
// of 50, -80 leaves 50, while -50 leaves 0.
void LoadPlayerFromDisk::ChangeBalance(int amount, CurrencyType type) {
    auto& manager = *playerData().currencyManager;
    if (manager.Balance(type) + amount >= 0) manager.LocalAddCurrency(amount, type);
}

void LoadPlayerFromDisk::SubtractUserVirtualCurrency(int amount, CurrencyType type) {
    // Zero and negative amounts are ignored, so a subtraction can never add currency.
    if (amount > 0) ChangeBalance(-amount, type);
}

void LoadPlayerFromDisk::AddUserVirtualCurrency(int amount, CurrencyType type) {
    if (amount > 0) ChangeBalance(amount, type);
}

void LoadPlayerFromDisk::PurchaseItem(IInventoryItem& item, const std::string&, const std::string& itemId,
                                      int price, const std::string& virtualCurrency) {
    auto currency = ParseEnum<CurrencyType>(virtualCurrency);
    auto& catalog = playerData().playerCatalogItems.Get();
    // An unknown currency name must be ruled out before the balance is read through it. A balance
    // equal to the price is enough.
    if (!currency || playerData().currencyManager->Balance(*currency) < price || !catalog) return;
    bool offered = std::ranges::any_of(*catalog, [&](auto& offer) { return offer->ItemId == itemId; });
    if (!offered || !item.CanPlayerPurchase()) return;
    // The grant, the save and the payment run inside one SaveTogether call, with the item given
    // before the price is taken.
    playerData().SaveTogether([&] {
        // None leaves the choice of currency to the item; ItemInstanceWrapper, for one, then takes
        // its own.
        item.GiveItemToPlayer(CurrencyType::None);
        playerData().SavePlayerData();
        SubtractUserVirtualCurrency(price, *currency);
    });
}

void LoadPlayerFromDisk::ConsumeItem(const std::shared_ptr<ItemInstance>& item, int consumeCount) {
    // The count covers the inventory's items with this ItemId, and nothing is taken if it falls
    // short of the number asked for.
    if (!item || GetInventoryCountByItemId(item->ItemId) < consumeCount) return;
    if (consumeCount > 0) TakeItemsAway({item});
}

void LoadPlayerFromDisk::RevokeItems(const ItemInstances& items) {
    ItemInstances known = items;
    // Null entries and items without an ItemId are dropped from a copy, so the caller's list stays
    // as it was.
    std::erase_if(known, [](auto& item) { return !item || item->ItemId.empty(); });
    if (!known.empty()) TakeItemsAway(known);
}

void LoadPlayerFromDisk::RevokeItem(const std::shared_ptr<ItemInstance>& item) { RevokeItems({item}); }

void LoadPlayerFromDisk::SaveProfile(const TextMap& changes) {
    // Starts from the known profile, so a change of "email" alone keeps a "username" stored
    // before; a key that exists already gets the new value.
    TextMap profile = playerData().playerProfileInfo.Get().value_or(TextMap());
    for (auto& [key, value] : changes) profile[key] = value;
    playerData().SetProfileInfo(profile);
    SavePlayerData::SaveProfileInfo(profile);
}

void LoadPlayerFromDisk::AddOrUpdateContactEmail(const std::string& email) {
    SaveProfile({{"email", email}});
}

// The password is kept nowhere.
void LoadPlayerFromDisk::AddUsernamePassword(const std::string& username, const std::string&,
                                             const std::string& email) {
    SaveProfile({{"username", username}, {"email", email}});
}

// Saves a full description of the item together with the change. The item itself is not altered:
// its present entries go under "CustomData" and the new ones under "Data". Optional fields that
// are unset are written as an empty Json value.
void LoadPlayerFromDisk::UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                                          const TextMap& data) {
    if (!item) return;
    auto texts = [](const TextMap& map) {
        Json json = Json::Object();
        for (auto& [key, value] : map) json.Append(key, value);
        return json;
    };
    auto date = [](const std::optional<DateTime>& moment) {
        return moment ? Json(moment->Write("yyyy-MM-dd'T'HH:mm:ss'Z'")) : Json();
    };
    auto number = [](const std::optional<int>& value) { return value ? Json(*value) : Json(); };
    Json contents = Json::Array();
    for (auto& id : item->BundleContents) contents.Add(id);
    SavePlayerData::SaveCustomData(
        Json::Object({{"Annotation", item->Annotation},
                      {"BundleContents", contents},
                      {"BundleParent", item->BundleParent},
                      {"CatalogVersion", item->CatalogVersion},
                      {"CustomData", item->CustomData ? texts(*item->CustomData) : Json()},
                      {"DisplayName", item->DisplayName},
                      {"Expiration", date(item->Expiration)},
                      {"ItemClass", item->ItemClass},
                      {"ItemId", item->ItemId},
                      {"ItemInstanceId", item->ItemInstanceId},
                      {"PurchaseDate", date(item->PurchaseDate)},
                      {"RemainingUses", number(item->RemainingUses)},
                      {"UnitCurrency", item->UnitCurrency},
                      {"UnitPrice", item->UnitPrice},
                      {"UsesIncrementedBy", number(item->UsesIncrementedBy)},
                      {"Type", ToText(type)},
                      {"Data", texts(data)}}));
}

// Read first: what is saved takes the place of the whole file.
FriendInfos LoadPlayerFromDisk::KnownFriends() {
    // GetFriends hands over a list even if the file yields none, and the dereference below counts
    // on that.
    if (!playerData().playerFriends.Get()) GetFriends();
    return *playerData().playerFriends.Get();
}

void LoadPlayerFromDisk::SaveFriends(FriendInfos friends) {
    playerData().SetFriends(friends);
    SavePlayerData::SaveFriends(friends);
}

void LoadPlayerFromDisk::GetFriends() {
    playerData().SetFriends(FileService::Load(FileService::File_JSON_Friends, &GameJson::DeserializeFriends)
                                .value_or(FriendInfos()));
}

void LoadPlayerFromDisk::AddFriend(InputFieldType idType, const std::string& friendId) {
    // Only the field that matches idType is filled in; nothing looks up the friend's other
    // details.
    auto added = std::make_shared<FriendInfo>();
    if (idType == InputFieldType::Email)
        added->Profile.emplace().ContactEmailAddresses.push_back({"", friendId});
    if (idType == InputFieldType::Username) added->Username = friendId;
    if (idType == InputFieldType::DisplayName) added->TitleDisplayName = friendId;
    if (idType == InputFieldType::PlayFabId) added->FriendPlayFabId = friendId;
    FriendInfos friends = KnownFriends();
    friends.push_back(added);
    SaveFriends(std::move(friends));
}

void LoadPlayerFromDisk::RemoveFriend(const std::shared_ptr<FriendInfo>& friendInfo) {
    if (friendInfo) RemoveFriend(friendInfo->FriendPlayFabId);
}

// Removes the first friend with this id at most. The list is saved even when none matched.
void LoadPlayerFromDisk::RemoveFriend(const std::string& friendId) {
    FriendInfos friends = KnownFriends();
    auto found = std::ranges::find_if(friends, [&](auto& one) { return one->FriendPlayFabId == friendId; });
    if (found != friends.end()) friends.erase(found);
    SaveFriends(std::move(friends));
}
