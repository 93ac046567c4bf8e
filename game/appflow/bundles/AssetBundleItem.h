#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Enumeration.h"
#include "engine/core/Stream.h"
#include "engine/data/Bundle.h"
#include "game/playerdata/IInventoryItem.h"
#include "game/playerdata/InventoryItem.h"

class AssetBundleItemInstance;

// Incomplete: its own file is there, but not that of a bundle on which it depends.
ENUM(AssetBundleState, Unavailable, Purchased, Downloading, Incomplete, Available, Loaded)

// One bundle of the manifest: an item of the catalog, a file in the cache, and perhaps open.
class AssetBundleItem : public IInventoryItem, public std::enable_shared_from_this<AssetBundleItem> {
public:
    std::string name, path;
    std::unique_ptr<Bundle> bundle;  // while it is open
    Property<AssetBundleState> state{AssetBundleState::Unavailable};
    std::vector<std::string> dependencies;  // direct or not
    InventoryItem item;
    std::shared_ptr<AssetBundleItemInstance> itemInstance;  // downloads it
    bool unloadObjects = true;                              // closing it lets go of what was loaded from it

    bool Is(AssetBundleState wanted) const { return state.Get() == wanted; }
    bool IsUsable() const { return state.Get() > AssetBundleState::Incomplete; }

    void LoadBundle();  // open by the next frame; a file that cannot be opened is discarded
    void UnloadBundle();
    void Discard();  // closed, deleted and unavailable
    void DoOnAvailable(Owner owner, std::function<void()> action);

    std::string GetItemId() const override { return item.GetItemId(); }
    void GiveItemToPlayer(CurrencyType currency) override { item.GiveItemToPlayer(*this, currency); }
    bool CanPlayerPurchase() const override { return true; }
    bool DoesPlayerHave() const override { return false; }
    TextMap GetLevelFoundCustomData() const override { return {}; }
    void PurchaseFinished(const PurchaseEvent& event) override { item.PurchaseFinished(event); }

private:
    void BundleLoaded();

    bool opening = false;
};
