#pragma once

#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/InventoryItem.h"

struct NPCQuestReward;

// A reward that hands the player an item of the catalog.
class NPCRewardItem : public IInventoryItem {
public:
    InventoryItem item;
    std::string CustomData;  // a JSON object of texts that the granted item carries; may be empty

    static void Pay(const NPCQuestReward& reward);  // of a goal: a currency, or an item if the catalog has it

    void SetItem(InventoryItem other) { item = std::move(other); }

    std::string GetItemId() const override { return item.GetItemId(); }
    void GiveItemToPlayer(CurrencyType currency) override;
    bool CanPlayerPurchase() const override { return true; }
    bool DoesPlayerHave() const override;
    TextMap GetLevelFoundCustomData() const override;
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }

private:
    void UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) const;
};
