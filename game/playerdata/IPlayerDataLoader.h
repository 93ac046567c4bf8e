#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/services/HostedRecords.h"
#include "game/backend/IPlayFabNotify.h"
#include "game/backend/RequestTypes.h"
#include "game/playerdata/CurrencyType.h"

class DrawingData;
class IInventoryItem;
class PlayerData;

// Where the player's data comes from and goes to: this device's files, or the hosted service.
class IPlayerDataLoader {
public:
    virtual ~IPlayerDataLoader() = default;

    virtual PlayerData& playerData() const = 0;
    virtual const ItemInstances* playerInventory() const = 0;  // none while it was not read

    virtual void LoadPlayerData() = 0;
    virtual void SetInventory() = 0;
    virtual void ProcessDrawings() = 0;
    virtual bool SavePlayer() = 0;  // false when the disk has refused a part

    virtual ItemInstances GetInventoryItems(std::string_view itemId) const = 0;  // all of them for ""
    virtual ItemInstances GetInventoryByItemClass(std::string_view itemClass) const = 0;
    virtual int GetInventoryCountByItemId(std::string_view itemId) const = 0;
    virtual void AddPurchasedItemsToInventory(const ItemInstances& items) = 0;
    // One that the player got on another device; false for a drawing whose picture is not here.
    virtual bool AddItemOfAccount(const std::shared_ptr<ItemInstance>& item) = 0;
    virtual void UpdatePurchasedItems(const ItemInstances& items) = 0;
    virtual void RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item) = 0;
    // For good, and saved: the record of a drawing would bring its item back.
    virtual void TakeItemsAway(const ItemInstances& items) = 0;
    virtual void RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing,
                                         const std::shared_ptr<ItemInstance>& item) = 0;

    // These go to the hosted service, unless a loader keeps them elsewhere.
    virtual void GetCatalogItems();
    virtual void SubtractUserVirtualCurrency(int amount, CurrencyType type);
    virtual void AddUserVirtualCurrency(int amount, CurrencyType type);
    virtual void PurchaseItem(IInventoryItem& item, const std::string& catalogVersion,
                              const std::string& itemId, int price, const std::string& virtualCurrency);
    virtual void ConsumeItem(const std::shared_ptr<ItemInstance>& item, int consumeCount);
    virtual void RevokeItems(const ItemInstances& items);
    virtual void RevokeItem(const std::shared_ptr<ItemInstance>& item);
    virtual void AddOrUpdateContactEmail(const std::string& email);
    virtual void AddUsernamePassword(const std::string& username, const std::string& password,
                                     const std::string& email);
    virtual void UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                                  const TextMap& data);
    virtual void GetFriends();
    virtual void AddFriend(InputFieldType idType, const std::string& friendId);
    virtual void RemoveFriend(const std::shared_ptr<FriendInfo>& friendInfo);
    virtual void RemoveFriend(const std::string& friendId);
    virtual void GetTitleData(TitleDataType type);
    void GetTitleInternalData() { GetTitleData(TitleDataType::TitleInternal); }
    virtual void SetPlayerTitleData(const TextMap& values, bool forced);
    void GetPlayerTitleInternalData() { GetTitleData(TitleDataType::PlayerInternal); }
    virtual void GetCDNFileURLFromPlayFab(const std::string& key, NotifyTarget notify);
};
