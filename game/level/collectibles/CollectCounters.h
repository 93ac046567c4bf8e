#pragma once

#include "game/backend/TitleDataRecords.h"
#include "game/level/collectibles/Collectible.h"

class GemPickup;
class InkPickup;

// The collectibles that are counted, not drawn with.

// For a kind whose one item has the same text as its id and as its class.
template <class Counted>
struct CountedItem {
    static bool IsInstanceItem(const ItemInstance& instance) {
        return instance.ItemId == Counted::NAME && instance.ItemClass == Counted::NAME;
    }
    static bool IsCatalogItem(const CatalogItem& entry) {
        return entry.ItemId == Counted::NAME && entry.ItemClass == Counted::NAME;
    }
};

// A stage may have several of these, told apart by their keys. Each only remembers that it was found: its
// worth comes from its pickup, or with its item in the catalog.
class CollectHoard : public Collectible {
public:
    int amount = 0;
    std::string key;  // a chest gives its own to one that has none

    void GiveItemToPlayer(CurrencyType currency) override;
    bool DoesPlayerHave() const override;

protected:
    explicit CollectHoard(Kind kind) : Collectible(kind) {}
    virtual std::optional<int> AmountOfPickup() const = 0;

private:
    void ValidateComponents() const override;
    void WaitForCatalog() override;
    void UpdateCustomData(const std::shared_ptr<ItemInstance>& instance) override;
    void Report() const override { ReportCollected(amount); }

    bool hasPickup = false;  // or had: it may be taken first
};

class CollectGemPile : public CollectHoard, public CountedItem<CollectGemPile> {
public:
    static constexpr std::string_view NAME = "GemPile";
    CollectGemPile() : CollectHoard(Kind::GemPile) {}

    Ref<GemPickup> gemPickup;

private:
    std::optional<int> AmountOfPickup() const override;
};

class CollectInkPot : public CollectHoard, public CountedItem<CollectInkPot> {
public:
    static constexpr std::string_view NAME = "InkPot";
    CollectInkPot() : CollectHoard(Kind::InkPot) {}

    Ref<InkPickup> inkPickup;

private:
    std::optional<int> AmountOfPickup() const override;
};

// One more heart, for good.
class CollectHeartCrystal : public Collectible, public CountedItem<CollectHeartCrystal> {
public:
    static constexpr std::string_view NAME = "HeartCrystal";
    CollectHeartCrystal() : Collectible(Kind::HeartCrystal) {}

    void OnStart() override;

private:
    void Report() const override { ReportCollected(1); }
};

// Has no item, so it grants nothing, and only the level shows it: the treasures that count lie in chests.
class CollectTreasure : public Collectible {
public:
    CollectTreasure() : Collectible(Kind::Treasure) {}

    static bool IsInstanceItem(const ItemInstance& instance) { return instance.ItemClass == "Treasure"; }

    void LoadFromCatalogItem() override { OnFinishedLoading(); }
    void GiveItemToPlayer(CurrencyType currency) override { item.GiveItemToPlayer(*this, currency); }

private:
    void Report() const override { ReportCollected(1); }
};

class CollectTreeSeed : public Collectible, public CountedItem<CollectTreeSeed> {
public:
    static constexpr std::string_view NAME = "TreeSeed";
    CollectTreeSeed() : Collectible(Kind::TreeSeed) {}

    TreeType type = TreeType::None;

private:
    void Report() const override { ReportCollected(1, {ToText(type)}); }
};
