/*
 * Gives the loader's online calls their default, which is to hand their arguments to the PlayFab
 * service. A loader that keeps such data elsewhere overrides the call. Nothing is returned here,
 * so results have to come back by other ways, such as the item or the notify target passed along.
 */
#include "game/playerdata/IPlayerDataLoader.h"

#include "game/backend/PlayFabWrapper.h"

// Fetches the instance at each call, so the loader keeps no pointer to the service.
static PlayFabWrapper& Service() { return PlayFabWrapper::Instance(); }

void IPlayerDataLoader::GetCatalogItems() { Service().GetCatalogItems(true); }
void IPlayerDataLoader::SubtractUserVirtualCurrency(int amount, CurrencyType type) {
    Service().SubtractUserVirtualCurrency(amount, type);
}
void IPlayerDataLoader::AddUserVirtualCurrency(int amount, CurrencyType type) {
    Service().AddUserVirtualCurrency(amount, type);
}
// The item is passed by reference and hears of the outcome through its PurchaseFinished.
void IPlayerDataLoader::PurchaseItem(IInventoryItem& item, const std::string& catalogVersion,
                                     const std::string& itemId, int price,
                                     const std::string& virtualCurrency) {
    Service().PurchaseItem(item, catalogVersion, itemId, price, virtualCurrency);
}
void IPlayerDataLoader::ConsumeItem(const std::shared_ptr<ItemInstance>& item, int consumeCount) {
    Service().ConsumeItem(item, consumeCount);
}
void IPlayerDataLoader::RevokeItems(const ItemInstances& items) { Service().RevokeItems(items); }
void IPlayerDataLoader::RevokeItem(const std::shared_ptr<ItemInstance>& item) { Service().RevokeItem(item); }
void IPlayerDataLoader::AddOrUpdateContactEmail(const std::string& email) {
    Service().AddOrUpdateContactEmail(email);
}
void IPlayerDataLoader::AddUsernamePassword(const std::string& username, const std::string& password,
                                            const std::string& email) {
    Service().AddUsernamePassword(username, password, email);
}
void IPlayerDataLoader::UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                                         const TextMap& data) {
    Service().UpdateCustomData(item, type, data);
}
void IPlayerDataLoader::GetFriends() { Service().GetFriends(); }
void IPlayerDataLoader::AddFriend(InputFieldType idType, const std::string& friendId) {
    Service().AddFriend(idType, friendId);
}
void IPlayerDataLoader::RemoveFriend(const std::shared_ptr<FriendInfo>& friendInfo) {
    // The service takes the record by reference, so a null pointer has to end here; the call then
    // does nothing.
    if (friendInfo) Service().RemoveFriend(*friendInfo);
}
void IPlayerDataLoader::RemoveFriend(const std::string& friendId) { Service().RemoveFriend(friendId); }
// One call serves the different kinds of title data; GetTitleInternalData and
// GetPlayerTitleInternalData come through here with a fixed type.
void IPlayerDataLoader::GetTitleData(TitleDataType type) { Service().GetTitleData(type); }
void IPlayerDataLoader::SetPlayerTitleData(const TextMap& values, bool forced) {
    Service().SetPlayerTitleData(values, forced);
}
// notify is this function's own copy, so it can be moved on to the service.
void IPlayerDataLoader::GetCDNFileURLFromPlayFab(const std::string& key, NotifyTarget notify) {
    Service().GetCDNFileURLFromPlayFab(key, std::move(notify));
}
