#pragma once

#include <memory>
#include <string>

#include "engine/services/HostedRecords.h"
#include "game/playerdata/CurrencyType.h"

class DrawingData;
class PurchaseEvent;

// Whatever can hand the player an item: collectibles, chests, rewards, tools, the player's own drawings.
class IInventoryItem {
public:
    virtual ~IInventoryItem() = default;
    virtual std::string GetItemId() const = 0;
    virtual void GiveItemToPlayer(CurrencyType currency) = 0;  // None: the item's own
    virtual bool CanPlayerPurchase() const = 0;
    virtual bool DoesPlayerHave() const = 0;
    virtual TextMap GetLevelFoundCustomData() const = 0;
    virtual std::shared_ptr<DrawingData> GetDrawing() const { return {}; }  // that comes with it
    virtual void PurchaseFinished(const PurchaseEvent& event) = 0;          // told inside the purchase
};
