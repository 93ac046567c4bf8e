#pragma once

#include <functional>
#include <optional>

#include "engine/core/Stream.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/IPlayerDataLoader.h"

// What both loaders share: the inventory, and what follows from it: pencils, drawings and balances.
class PlayerDataLoader : public IPlayerDataLoader {
public:
    explicit PlayerDataLoader(PlayerData& player) : player(player) {}
    ~PlayerDataLoader() override { catalogLoaded.Dispose(); }

    PlayerData& playerData() const override { return player; }
    const ItemInstances* playerInventory() const override { return inventory ? &*inventory : nullptr; }

    void LoadPlayerData() override;
    void ProcessDrawings() override;
    void SavePlayer() override;

    ItemInstances GetInventoryItems(std::string_view itemId) const override;
    ItemInstances GetInventoryByItemClass(std::string_view itemClass) const override;
    int GetInventoryCountByItemId(std::string_view itemId) const override;
    void AddPurchasedItemsToInventory(const ItemInstances& items) override;
    void UpdatePurchasedItems(const ItemInstances& items) override;
    void RemovePurchasedItemFromInventory(const std::shared_ptr<ItemInstance>& item) override;
    void RemoveSketchbookDrawing(const std::shared_ptr<DrawingData>& drawing,
                                 const std::shared_ptr<ItemInstance>& item) override;

protected:
    // Items that are known already stay the objects that drawings point to.
    void ReplaceInventory(ItemInstances items);
    void ProcessPencils();
    virtual void ProcessCurrency();
    void WaitForCatalogToLoad();

    // A file of the player, decoded. One that cannot be read is set aside, so that nobody writes over it.
    template <class T>
    static T ReadOrSetAside(const std::string& file, T (*decode)(std::string_view)) {
        std::string text = FileService::Instance().ReadText(file);
        T data = decode(text);
        if (data.empty() && !text.empty()) SetAsideUnlessJson(file, text);
        return data;
    }

    std::optional<ItemInstances> inventory;  // none while it was not read

private:
    static void SetAsideUnlessJson(const std::string& file, const std::string& text);

    void ReadInventoryBeforeAdding(const ItemInstances& items);
    void ProcessPencilsFromPurchase(const ItemInstances& items);
    void ProcessDrawingsFromPurchase(const ItemInstances& items);
    void ProcessCatalogDrawings();
    bool AddSketchbookDrawing_Local(const std::shared_ptr<ItemInstance>& item, bool addToLoadout);
    void AddSketchbookDrawingFromCatalogItem(SketchbookDrawingType type,
                                             const std::shared_ptr<CatalogItem>& catalogItem,
                                             const std::shared_ptr<ItemInstance>& item);

    PlayerData& player;
    Subscription catalogLoaded;
};
