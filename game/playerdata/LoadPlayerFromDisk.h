/*
 * Declares the loader that serves the player from local files in place of the hosted service. The
 * public overrides take the same calls as any PlayerDataLoader, so callers need not know which
 * loader is in use. Arguments that matter only to a server, such as the catalog version or the
 * password, are accepted and not used. The private helpers hold the steps that several overrides
 * share.
 */
#pragma once

#include "game/playerdata/PlayerDataLoader.h"

// Plays without the hosted service: everything comes from this device's files and goes there.
class LoadPlayerFromDisk : public PlayerDataLoader {
public:
    using PlayerDataLoader::PlayerDataLoader;

    static constexpr const char* HAS_PRO_DRAWS = "HasProDraws";  // the device has given the ready-made heroes

    void LoadPlayerData() override;
    void GetCatalogItems() override;
    void SubtractUserVirtualCurrency(int amount, CurrencyType type) override;
    void AddUserVirtualCurrency(int amount, CurrencyType type) override;
    void PurchaseItem(IInventoryItem& item, const std::string& catalogVersion, const std::string& itemId,
                      int price, const std::string& virtualCurrency) override;
    void ConsumeItem(const std::shared_ptr<ItemInstance>& item, int consumeCount) override;
    void RevokeItems(const ItemInstances& items) override;
    void RevokeItem(const std::shared_ptr<ItemInstance>& item) override;
    void AddOrUpdateContactEmail(const std::string& email) override;
    void AddUsernamePassword(const std::string& username, const std::string& password,
                             const std::string& email) override;
    void UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                          const TextMap& data) override;
    void GetFriends() override;
    void AddFriend(InputFieldType idType, const std::string& friendId) override;
    void RemoveFriend(const std::shared_ptr<FriendInfo>& friendInfo) override;
    void RemoveFriend(const std::string& friendId) override;
    void GetTitleData(TitleDataType type) override;
    void SetPlayerTitleData(const TextMap& values, bool forced) override;
    void GetCDNFileURLFromPlayFab(const std::string&, NotifyTarget) override {
    }  // there is no content storage

private:
    void ProcessProDrawings();
    // Takes a signed amount; both currency calls go through it, so the check against a negative
    // balance stands in one place.
    void ChangeBalance(int amount, CurrencyType type);
    void SaveProfile(const TextMap& changes);
    // Returns a copy, which AddFriend and RemoveFriend change and pass on to SaveFriends.
    FriendInfos KnownFriends();
    void SaveFriends(FriendInfos friends);
};
