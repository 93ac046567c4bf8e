#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Stream.h"
#include "game/backend/LastExchange.h"

class DrawingData;
class PlayerData;

// Keeps items, drawings and balances the same on this device and in the account. Most of them are earned
// without the service, so a round fetches the account, takes what has changed there, and then sends what has
// changed here. Where both have changed an item, this device counts; what gives way is set aside.
class PossessionsExchange {
public:
    explicit PossessionsExchange(PlayerData& player);
    ~PossessionsExchange();

    // Nothing happens without a login. A round that has failed is tried again after a minute.
    void Exchange(std::function<void()> taken = {});  // told once the account's part is here, or cannot come
    void ExchangeSoon();
    bool IsRunning() const { return running; }
    bool HasFailed() const { return failed; }

    void Stop();       // the device is leaving this account
    void StartOver();  // a file is lost: what is missing here was not spent or deleted

private:
    // An item here; of a drawing, with the record as its custom data.
    struct Possession {
        std::shared_ptr<ItemInstance> item, described;
        std::shared_ptr<DrawingData> drawing;
    };
    using Possessions = std::map<std::string, Possession>;  // by instance id
    using Step = void (PossessionsExchange::*)();

    bool GiveIds();  // to items that have none yet; true when there were such
    Possessions Here() const;

    void FetchAccount();
    void FetchPictures();
    void Take();
    void Send();
    void Finish();

    bool HasAccountLostItems() const;
    void TakeBalances(bool met);
    void PayBackEnhancements();
    void TakeItems();
    bool TakeItem(const std::shared_ptr<ItemInstance>& theirs, const Possession* ours);
    bool TakeDrawing(const std::shared_ptr<ItemInstance>& theirs, const Possession* ours);
    bool TakeEnhancement(const ItemInstance& theirs);
    void GiveUp(const Possession& ours);
    void SendBalances();
    void SendItems(ItemInstances items, std::function<void(bool)> answered);
    void SendDrawing(const Possession& ours);
    void Revoke(const std::vector<std::string>& ids);
    void DeleteStoredPicture(const std::string& id, const std::string& unless);

    // The step follows once every call that was begun with Await has its answer.
    std::function<void(bool succeeded)> Await();
    void Then(Step step);

    PlayerData& player;
    LastExchange last{LastExchange::POSSESSIONS_FILE};
    Subscription purchases, nextRound;

    // Of the running round.
    bool running = false, failed = false, again = false, inventoryChanged = false;
    int round = 0, awaited = 0;
    Step next = nullptr;
    InventoryResult account;
    std::map<std::string, std::string> pictures;  // of the drawings that have changed there, by instance id
    std::vector<std::function<void()>> waiting;
};
