/*
 * Keeps one player's inventory for the loaders derived from it, and offers the operations that
 * look items up, add, update or take them away, and turn them into drawings. The state is a
 * reference to the player, an optional item list with a flag beside it, and one subscription.
 * Derived loaders can reach the list and call the protected steps directly, while replacing the
 * list and handling purchases stay private to this class.
 */
#pragma once

#include <optional>

#include "engine/core/Stream.h"
#include "game/foundation/DrawingTypes.h"
#include "game/playerdata/IPlayerDataLoader.h"

// What both loaders share: the inventory, and what follows from it: pencils, drawings and balances.
class PlayerDataLoader : public IPlayerDataLoader {
public:
    // The player is held by reference and not owned, so it must outlive the loader.
    explicit PlayerDataLoader(PlayerData& player) : player(player) {}
    // The body of a destructor runs before the members are destroyed, so the subscription is
    // disposed of while the inventory still exists.
    ~PlayerDataLoader() override { catalogLoaded.Dispose(); }

    PlayerData& playerData() const override { return player; }
    // Null means that no inventory was read, which differs from a pointer to an empty list. The
    // pointer leads into the optional itself, so don't keep it beyond the loader or a reset of the
    // inventory.
    const ItemInstances* playerInventory() const override { return inventory ? &*inventory : nullptr; }

    static SketchbookDrawingType DrawingTypeOf(std::string_view itemId);  // None when it is no drawing's

    void LoadPlayerData() override;
    void SetInventory() override;
    void ProcessDrawings() override;
    bool SavePlayer() override;

    // The list comes back by value, so adding or removing entries in it leaves the inventory's own
    // list alone.
    ItemInstances GetInventoryItems(std::string_view itemId) const override;
    ItemInstances GetInventoryByItemClass(std::string_view itemClass) const override;
    int GetInventoryCountByItemId(std::string_view itemId) const override;
    void AddPurchasedItemsToInventory(const ItemInstances& items) override;
    bool AddItemOfAccount(const std::shared_ptr<ItemInstance>& item) override;
    void UpdatePurchasedItems(const ItemInstances& items) override;
    void RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item) override;
    void TakeItemsAway(const ItemInstances& items) override;
    void RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing,
                                 const std::shared_ptr<ItemInstance>& item) override;

    bool AddSketchbookDrawing(const std::shared_ptr<ItemInstance>& item, bool addToLoadout);  // from its file
    // From the record that the item itself carries; with addNew the sketchbook is told.
    bool AddSketchbookDrawing_DrawingJSON(SketchbookDrawingType type,
                                          const std::shared_ptr<ItemInstance>& item, bool addToLoadout,
                                          bool addNew);
    static bool CustomDataContains(const ItemInstance* item, std::string_view key, std::string_view value);

protected:
    // Protected, so that a derived loader can run these as steps of its own loading.
    void ProcessPencils();
    void ProcessCurrency();
    void ReadValues();
    void WaitForCatalogToLoad();

    std::optional<ItemInstances> inventory;  // none while it was not read
    bool inventoryAsInFile = false;          // when it was read

private:
    // Items that are known already stay the objects that drawings point to.
    void ReplaceInventory(ItemInstances items);

    void ReadInventoryBeforeAdding(const ItemInstances& items);
    void ProcessPencilsFromPurchase(const ItemInstances& items);
    void ProcessDrawingsFromPurchase(const ItemInstances& items);
    void ProcessCatalogDrawings();
    bool AddSketchbookDrawing_Local(const std::shared_ptr<ItemInstance>& item, bool addToLoadout);
    bool AddDrawingWithoutRecord(const std::shared_ptr<ItemInstance>& item, bool addToLoadout);
    bool AddSketchbookDrawing_DrawingPNG(SketchbookDrawingType type,
                                         const std::shared_ptr<ItemInstance>& item, bool addToLoadout,
                                         bool addNew);
    void AddSketchbookDrawingFromCatalogItem(SketchbookDrawingType type,
                                             const std::shared_ptr<CatalogItem>& catalogItem,
                                             const std::shared_ptr<ItemInstance>& item);

    PlayerData& player;
    Subscription catalogLoaded;
};
