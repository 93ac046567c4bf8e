#pragma once

#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/InventoryItem.h"

// A reward that hands the player an item of the catalog.
class NPCRewardItem : public IInventoryItem {
public:
    InventoryItem item;

    std::string GetItemId() const override { return item.GetItemId(); }
    void GiveItemToPlayer(CurrencyType currency) override;
    bool CanPlayerPurchase() const override { return true; }
    bool DoesPlayerHave() const override { return item.HasItemInstance(); }
    TextMap GetLevelFoundCustomData() const override { return {}; }
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }
};
