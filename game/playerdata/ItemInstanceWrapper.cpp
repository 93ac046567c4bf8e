/*
 * Handles the granting, using up and id parsing of one held item. GiveItemToPlayer sends a
 * purchase request that carries the wrapper itself, and PurchaseFinished takes the first item of a
 * successful answer as the new held item before the result goes to the player's inventory. ParseId
 * reads enumeration members off the end of an ItemId once the item class has been cut away. The
 * methods cope with an empty wrapper, in which itemInstance is null.
 */
#include "game/playerdata/ItemInstanceWrapper.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Enumerations.h"
#include "game/playerdata/CurrencyManager.h"
#include "game/playerdata/NewInstanceId.h"
#include "game/playerdata/PlayerData.h"

std::string ItemInstanceWrapper::GetItemId() const { return itemInstance ? itemInstance->ItemId : ""; }

// A missing item, or a UnitCurrency that names no CurrencyType, gives the default currency.
CurrencyType ItemInstanceWrapper::GetItemPriceType() const {
    auto currency =
        itemInstance ? Enumerations::TryParse<CurrencyType>(itemInstance->UnitCurrency) : std::nullopt;
    return currency.value_or(CurrencyManager::defaultCurrency);
}

void ItemInstanceWrapper::GiveItemToPlayer(CurrencyType currency) {
    // None stands for the item's own currency.
    if (currency == CurrencyType::None) currency = GetItemPriceType();
    std::string id = GetItemId();
    if (id.empty()) {
        ChannelLogger::LogChannel("item", LogSeverity::Error, "GiveItemToPlayer item has no ItemId: {0}",
                                  ReadableTypeName(typeid(*this).name()));
        return;
    }
    if (!CanPlayerPurchase()) {
        ChannelLogger::LogChannel("item", LogSeverity::Warning,
                                  "GiveItemToPlayer not allowed to collect item: {0}", id);
        return;
    }
    // The instance id is made before the request, from the item's id and random digits, and goes
    // along with it.
    PlayFabWrapper::Instance().PurchaseItemQuest(*this, PlayFabWrapper::CurrentCatalog(), id,
                                                 int(GetItemPrice()), ToText(currency), NewInstanceId(id));
}

void ItemInstanceWrapper::PurchaseFinished(const PurchaseEvent& event) {
    if (!event.Success() || event.result.empty()) return;
    if (event.result.size() > 1)
        ChannelLogger::LogChannel(
            "item", LogSeverity::Error,
            "ItemInstanceWrapper PurchaseFinished purchase returned more than one item");
    itemInstance = event.result.front();
    // The result holds shared items, so an id filled in here also reaches the inventory through
    // event.result below.
    if (itemInstance->ItemInstanceId.empty())
        itemInstance->ItemInstanceId = NewInstanceId(itemInstance->ItemId);
    // The hook runs once itemInstance is the new item; when it returns false, nothing of the
    // result enters the inventory.
    if (OnPurchaseFinished()) PlayerData::Instance().AddPurchasedItemsToInventory(event.result);
}

void ItemInstanceWrapper::TakeItemFromPlayer(int) {
    if (!itemInstance) {
        ChannelLogger::LogChannel("item", LogSeverity::Error,
                                  "TakeItemFromPlayer item has no itemInstance: {0}",
                                  ReadableTypeName(typeid(*this).name()));
        return;
    }
    if (itemInstance->RemainingUses && *itemInstance->RemainingUses <= 1) RemoveItemFromPlayer();
}

void ItemInstanceWrapper::RemoveItemFromPlayer() {
    if (itemInstance) itemInstance->RemainingUses = 0;
}

// The first member, by value, whose name ends the text; the text then loses it.
static std::optional<int> TakeMemberOff(const EnumInfo& info, std::string& text) {
    auto members = info.Members();
    std::ranges::stable_sort(members, {}, &EnumInfo::Member::value);
    // One name may be the ending of another, and then the member with the lower value wins.
    for (auto& member : members) {
        if (!text.ends_with(member.name)) continue;
        text.resize(text.size() - member.name.size());
        return member.value;
    }
    return {};
}

bool ItemInstanceWrapper::ParseId(const EnumInfo& one, const EnumInfo* two, bool valid, int& first,
                                  int* second, std::string_view itemClass) const {
    if (!valid || itemClass.empty()) {
        ChannelLogger::LogChannel("item", LogSeverity::Error,
                                  "ItemInstanceWrapper ParseItemId now set up properly: {0}",
                                  ReadableTypeName(typeid(*this).name()));
        return false;
    }
    if (!itemInstance || !itemInstance->ItemId.ends_with(itemClass)) return false;
    // For "PickaxeToolBlueprint" with the class "Blueprint", rest is "PickaxeTool"; the first
    // parse takes "Tool" off and leaves "Pickaxe" for the second.
    std::string rest = itemInstance->ItemId.substr(0, itemInstance->ItemId.size() - itemClass.size());
    auto parse = [&](const EnumInfo& info, int& value) {
        auto member = TakeMemberOff(info, rest);
        if (!member)
            ChannelLogger::LogChannel("item", LogSeverity::Error,
                                      "ParseItemId itemId not set correctly for {0} type: {1}", info.Name(),
                                      itemInstance->ItemId);
        value = member.value_or(0);
        return member.has_value();
    };
    // The order matters: the second member stands at the end of rest only after the first is gone.
    // If the first fails, second is not written.
    return parse(one, first) && (!two || parse(*two, *second));
}
