#include "game/playerdata/LoadPlayerFromPlayFab.h"

#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/backend/PlayerLogin.h"
#include "game/foundation/ChannelLogger.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/PlayerData.h"
#include "game/playerdata/SavePlayerData.h"

static PlayFabWrapper& Service() { return PlayFabWrapper::Instance(); }

// What the last login brought, or none when that has been played with already.
const LoginResult::Payload* LoadPlayerFromPlayFab::NewPayload() const {
    auto& login = playerData().playerLogin->lastLoginResult;
    return login && login != loaded && login->InfoResultPayload ? &*login->InfoResultPayload : nullptr;
}

// What was played on this device before its first login stays readable in a folder of its own.
void LoadPlayerFromPlayFab::SetAsideLocalFiles() const {
    static constexpr const char* DONE = "LocalPlayerSetAside";
    if (Settings::Has(DONE)) return;
    for (auto& file : {FileService::File_JSON_Inventory, FileService::File_JSON_PlayerTitleData,
                       FileService::File_JSON_VirtualCurrencies})
        if (auto text = Files::Read(file)) Files::Write("LocalPlayer/" + file, *text);
    Settings::SetInteger(DONE, 1);
    Settings::Save();
}

void LoadPlayerFromPlayFab::LoadPlayerData() {
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "LoadFromPlayfab: LoadPlayerData");
    SetAsideLocalFiles();
    PlayerDataLoader::LoadPlayerData();
    loaded = playerData().playerLogin->lastLoginResult;
    SavePlayer();
    ChannelLogger::LogChannel("playfab", LogSeverity::Message, "LoadFromPlayfab: Done");
}

void LoadPlayerFromPlayFab::SetInventory() {
    if (auto* payload = NewPayload()) ReplaceInventory(payload->UserInventory.value_or(ItemInstances()));
}

void LoadPlayerFromPlayFab::ProcessCurrency() {
    auto* payload = NewPayload();
    if (!payload) return;
    auto& manager = *playerData().currencyManager;
    manager.SetCurrency(payload->UserVirtualCurrency);
    // For the next start, which may be without the service.
    SavePlayerData::SaveVirtualCurrencies(*manager.currencyValues);
}

void LoadPlayerFromPlayFab::GetCatalogItems() { Service().GetCatalogItems(true); }
void LoadPlayerFromPlayFab::SubtractUserVirtualCurrency(int amount, CurrencyType type) {
    Service().SubtractUserVirtualCurrency(amount, type);
}
void LoadPlayerFromPlayFab::AddUserVirtualCurrency(int amount, CurrencyType type) {
    Service().AddUserVirtualCurrency(amount, type);
}
void LoadPlayerFromPlayFab::PurchaseItem(IInventoryItem& item, const std::string& catalogVersion,
                                         const std::string& itemId, int price,
                                         const std::string& virtualCurrency, const std::string&,
                                         const std::string&) {
    Service().PurchaseItem(item, catalogVersion, itemId, price, virtualCurrency);
}
void LoadPlayerFromPlayFab::ConsumeItem(const std::shared_ptr<ItemInstance>& item, int consumeCount,
                                        const std::string&) {
    Service().ConsumeItem(item, consumeCount);
}
void LoadPlayerFromPlayFab::RevokeItems(const ItemInstances& items) { Service().RevokeItems(items); }
void LoadPlayerFromPlayFab::RevokeItem(const std::shared_ptr<ItemInstance>& item) {
    Service().RevokeItem(item);
}
void LoadPlayerFromPlayFab::AddOrUpdateContactEmail(const std::string& email) {
    Service().AddOrUpdateContactEmail(email);
}
void LoadPlayerFromPlayFab::AddUsernamePassword(const std::string& username, const std::string& password,
                                                const std::string& email) {
    Service().AddUsernamePassword(username, password, email);
}
void LoadPlayerFromPlayFab::UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                                             const TextMap& data) {
    Service().UpdateCustomData(item, type, data);
}
void LoadPlayerFromPlayFab::GetFriends() { Service().GetFriends(); }
void LoadPlayerFromPlayFab::AddFriend(InputFieldType idType, const std::string& friendId) {
    Service().AddFriend(idType, friendId);
}
void LoadPlayerFromPlayFab::RemoveFriend(const std::shared_ptr<FriendInfo>& friendInfo) {
    if (friendInfo) Service().RemoveFriend(*friendInfo);
}
void LoadPlayerFromPlayFab::RemoveFriend(const std::string& friendId) { Service().RemoveFriend(friendId); }
void LoadPlayerFromPlayFab::GetTitleData(TitleDataType type) { Service().GetTitleData(type); }
void LoadPlayerFromPlayFab::SetPlayerTitleData(const TextMap& values, bool forced) {
    Service().SetPlayerTitleData(values, forced);
}
void LoadPlayerFromPlayFab::GetCDNFileURLFromPlayFab(const std::string& key, NotifyTarget notify) {
    Service().GetCDNFileURLFromPlayFab(key, std::move(notify));
}
