/*
 * Lets a thing in a level act as an inventory item by passing most calls to the InventoryItem it
 * holds.
 */
#pragma once

#include "engine/core/Component.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/InventoryItem.h"

// Something in a level that the player can pick up and then owns.
class Collectible : public Component, public IInventoryItem {
public:
    InventoryItem item;

    std::string GetItemId() const override { return item.GetItemId(); }
    // The item is handed this object too, since it does not know its owner.
    void GiveItemToPlayer(CurrencyType currency) override { item.GiveItemToPlayer(*this, currency); }
    bool CanPlayerPurchase() const override { return true; }
    // Owned as soon as the item has an instance.
    bool DoesPlayerHave() const override { return item.HasItemInstance(); }
    TextMap GetLevelFoundCustomData() const override;
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }
};
