#pragma once

#include "engine/core/SceneObject.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/InventoryItem.h"

class Body;
class Collectible;
class Pickup;
class RewardSpawner;
class Template;

ENUM(ChestType, Generic, Wrench, Ice, Vines, Mechanical, Lava)

// Holds a stage's treasure, a shower of pickups and perhaps a collectible. Its state machine opens it.
class Chest : public Component, public IInventoryItem {
public:
    std::string chestKey;  // tells the chests of a stage apart
    ChestType chestType = ChestType::Generic;
    Ref<RewardSpawner> rewardSpawner;  // none: its own
    InventoryItem item;

    // The collectible that leaps out: made from a template …
    std::shared_ptr<Template> rewardCollectiblePrefab;
    std::string catalogItemID;  // of a guide or a drawing
    SketchbookDrawingType sketchbookDrawingType = SketchbookDrawingType::None;
    // … or waiting in the scene.
    Ref<Collectible> rewardCollectibleReference;
    Ref<Body> rewardRigidbody;
    Ref<Collider> rewardCollider;
    Ref<Pickup> rewardPickup;
    float rewardItemForce = 250;

    static bool IsCatalogItem(const CatalogItem& entry) {
        return entry.ItemId == "Treasure" && entry.ItemClass == "Treasure";
    }

    void OpenChest();
    bool GetOpen() const { return open; }
    void LoadFromCatalogItem();

    std::string GetItemId() const override { return item.GetItemId(); }
    void GiveItemToPlayer(CurrencyType currency) override;
    bool CanPlayerPurchase() const override { return !DoesPlayerHave(); }
    bool DoesPlayerHave() const override;
    TextMap GetLevelFoundCustomData() const override;
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }

    void OnCreate() override;

private:
    void PlayOpeningSound();
    void MakeReward();
    void LaunchReward();

    bool open = false;
};
