/*
 * Wraps one shared ItemInstance and answers for it through the two item interfaces. The
 * ParseItemId templates turn enumeration types into descriptions, pass them to the untyped ParseId
 * and convert the numbers back. Derived kinds steer this through virtual methods:
 * ValidateParseItemType accepts or refuses the enumerations, and OnPurchaseFinished accepts or
 * refuses a granted item. The defaults accept everything.
 */
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>

#include "engine/core/Enumeration.h"
#include "game/foundation/DrawingAttributes.h"
#include "game/playerdata/IInventoryItem.h"

// Taking an owned item away, and what its id says about it.
class IItemInstance {
public:
    virtual ~IItemInstance() = default;
    virtual void SetItem(std::shared_ptr<ItemInstance> item) = 0;
    virtual void RemoveItemFromPlayer() = 0;
    virtual void TakeItemFromPlayer(int consumeCount) = 0;
};

// Around one item that the player owns, or is about to. Made where it is needed, used and dropped.
class ItemInstanceWrapper : public IInventoryItem, public IItemInstance {
public:
    explicit ItemInstanceWrapper(std::shared_ptr<ItemInstance> item = nullptr)
        : itemInstance(std::move(item)) {}

    const std::shared_ptr<ItemInstance>& GetItem() const { return itemInstance; }
    std::string GetItemId() const override;
    uint32_t GetItemPrice() const { return itemInstance ? itemInstance->UnitPrice : 0; }
    CurrencyType GetItemPriceType() const;
    void SetItem(std::shared_ptr<ItemInstance> item) override { itemInstance = std::move(item); }
    bool IsType(std::string_view itemClass) const {
        return itemInstance && itemInstance->ItemClass == itemClass;
    }
    // The base sets no limit; an override that returns false makes GiveItemToPlayer stop before
    // its request.
    bool CanPlayerPurchase() const override { return true; }
    bool DoesPlayerHave() const override { return false; }
    bool HasAttributeType(DrawingAttributes::AttributeType) const { return false; }
    TextMap GetLevelFoundCustomData() const override { return {}; }

    void GiveItemToPlayer(CurrencyType currency) override;
    void PurchaseFinished(const PurchaseEvent& event) override;
    void TakeItemFromPlayer(int consumeCount) override;
    void RemoveItemFromPlayer() override;

    // Which enumerations this kind of item has in its id.
    virtual bool ValidateParseItemType(const std::type_info& one) const { return true; }
    virtual bool ValidateParseItemType(const std::type_info& one, const std::type_info& two) const {
        return true;
    }

    // "PickaxeDrawing" -> Pickaxe; "PickaxeToolBlueprint" -> Tool, Pickaxe.
    template <DescribedEnum One>
    bool ParseItemId(One& one, std::string_view itemClass) const {
        int first = 0;
        bool found =
            ParseId(EnumOf<One>(), nullptr, ValidateParseItemType(typeid(One)), first, nullptr, itemClass);
        // Written even when nothing was found, then with the value 0, so callers must look at the
        // result first.
        one = One(first);
        return found;
    }
    // One is the member next to the item class and Two the one before it, so the arguments run
    // against the reading order of the id.
    template <DescribedEnum One, DescribedEnum Two>
    bool ParseItemId(One& one, Two& two, std::string_view itemClass) const {
        int first = 0, second = 0;
        bool found = ParseId(EnumOf<One>(), &EnumOf<Two>(), ValidateParseItemType(typeid(One), typeid(Two)),
                             first, &second, itemClass);
        one = One(first);
        two = Two(second);
        return found;
    }

protected:
    virtual bool OnPurchaseFinished() { return true; }  // false: the item cannot be kept

    // Shared with whoever handed it in: a change made here, such as RemainingUses set to 0, shows
    // there too.
    std::shared_ptr<ItemInstance> itemInstance;

private:
    // second may be null only when two is null, since a parse of two writes through it.
    bool ParseId(const EnumInfo& one, const EnumInfo* two, bool valid, int& first, int* second,
                 std::string_view itemClass) const;
};
