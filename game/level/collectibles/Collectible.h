#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/SceneObject.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/InventoryItem.h"

class Animator;
class ParticleSystem;

// Something in a level that the player picks up and then owns. It shows once the catalog is there, unless the
// player has it already. At a touch the hero holds it up for a moment; then it is granted, saved and gone.
class Collectible : public Component, public IInventoryItem {
public:
    static constexpr const char* pickedUpTrigger = "PickedUp";  // of its animator

    float pickUpTime = 2.5f;  // seconds that the hero holds it up
    bool canCollect = true;
    bool pickedUp = false;
    Ref<SceneObject> body;                           // what is seen of it
    Ref<ParticleSystem> particleSys;                 // its glitter
    std::vector<std::function<void()>> onCollected;  // right after the grant
    Event<> onCollectedEvent;                        // when it goes; never during a cutscene
    InventoryItem item;

    virtual void LoadFromCatalogItem();
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }
    void HopTo(Vector3 position, float time, float height);
    void OnCollect();
    void OnPostCollectFinished();  // gives the hero back to the player

    std::string GetItemId() const override { return item.GetItemId(); }
    void GiveItemToPlayer(CurrencyType currency) override;
    bool CanPlayerPurchase() const override;
    bool DoesPlayerHave() const override;
    TextMap GetLevelFoundCustomData() const override;
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }

    void OnCreate() override;
    void OnFrame() override;
    void OnTriggerEnter(Collider& other) override { Touched(other); }
    void OnTriggerStay(Collider& other) override { Touched(other); }

protected:
    // The rows of the table in Collectible.cpp.
    enum class Kind {
        Blueprint,
        Guide,
        Drawing,
        Pencil,
        ColorBuddy,
        GemPile,
        InkPot,
        HeartCrystal,
        Treasure,
        TreeSeed
    };
    explicit Collectible(Kind kind) : kind(kind) {}

    // What a kind may do its own way, in the order of its life.
    virtual void ValidateComponents() const;
    virtual void WaitForCatalog();
    virtual void Bind();  // the item to its entry in the catalog
    virtual Routine StartCollection();
    virtual void OnCollectFinished();
    virtual std::shared_ptr<ItemInstance> NewInstance();
    virtual void OnPurchaseFinished(const ItemInstances& items);
    virtual void UpdateCustomData(const std::shared_ptr<ItemInstance>& instance);
    virtual void Report() const = 0;  // to the analytics
    virtual void AfterGrant() {}

    const std::string& ItemClass() const;
    void OnFinishedLoading();
    void AlreadyCollected() { object.Destroy(); }
    void WarnIf(bool wrong, std::string_view message) const;
    void ReportCollected(int amount, const std::vector<std::string>& details = {}) const;

    Subscription foundSubscription;  // the wait for the catalog

private:
    struct Hop {
        Vector3 start, target;
        float time = 0, height = 0, counter = 0;
    };

    void SetShown(bool shown);
    void Touched(const Collider& other);
    void Celebrate();
    Routine Leave();

    const Kind kind;
    Ref<Collider> collider;
    Ref<Animator> animator;
    std::optional<Hop> hop;
};
