// Catalog, items and currencies.

#include "engine/services/HostedBackend.h"
#include "game/backend/PlayFabWrapper.h"
#include "game/foundation/AppVersion.h"
#include "game/foundation/ChannelLogger.h"
#include "game/foundation/Constants.h"
#include "game/playerdata/CurrencyType.h"

// Names the catalog and handles items and currencies with the hosted service. Answers go out as
// raised events, while the inventory query calls its caller back directly. PurchaseItem and
// PurchaseItemQuest both end in FakePurchaseItem, so listeners get the same kind of event for a
// real purchase and for one made without the service. Custom data and revoking go through server
// functions, and ExecuteCloudScript raises their outcome. Several of the calls return without any
// event when there is no login.
std::string PlayFabWrapper::CurrentCatalog() {
    auto& version = AppVersion::CurrentVersion();
    // Major 2 and minor 7 give "2.7"; other parts of the version do not change the catalog.
    return Format("{0}.{1}", version.Major, version.Minor);
}

void PlayFabWrapper::GetCatalogItems(bool treatErrorAsCritical) {
    HostedBackend::Get().GetCatalogItems(
        CurrentCatalog(), [=, this](const CatalogItems& items, const ServiceError* error) {
            // A retry is offered whether or not this failure is critical, and it always asks as
            // critical.
            if (error)
                return Raise<CatalogEvent>(
                    Failure{*error, [this] { GetCatalogItems(true); }, treatErrorAsCritical});
            Raise<CatalogEvent>(items);
        });
}

void PlayFabWrapper::SubtractUserVirtualCurrency(int amount, CurrencyType type) {
    // Zero is refused like a negative amount, so 1 is the least that goes through. This comes
    // before the login check and raises its event even without a login. No retry is given, as the
    // same amount would be refused again.
    if (amount < 1) {
        ServiceError refused;
        refused.ErrorMessage =
            Format("Tried to Modify User Virtual Currency with a negative value {0}", amount);
        return Raise<CurrencyEvent>(Failure{refused, {}, true});
    }
    if (!LoggedInToPlayFab()) return;
    HostedBackend::Get().SubtractVirtualCurrency(
        amount, ToText(type), [=, this](const CurrencyResult& result, const ServiceError* error) {
            if (error)
                return Raise<CurrencyEvent>(
                    Failure{*error, [=, this] { SubtractUserVirtualCurrency(amount, type); }, true});
            Raise<CurrencyEvent>(result);
        });
}

void PlayFabWrapper::AddUserVirtualCurrency(int amount, CurrencyType type) {
    if (!LoggedInToPlayFab()) return;
    HostedBackend::Get().AddVirtualCurrency(
        amount, ToText(type), [=, this](const CurrencyResult& result, const ServiceError* error) {
            if (error)
                return Raise<CurrencyEvent>(
                    Failure{*error, [=, this] { AddUserVirtualCurrency(amount, type); }, true});
            Raise<CurrencyEvent>(result);
        });
}

// onResult is called without a check and must be set; onError may be left empty.
void PlayFabWrapper::GetRechargableCurrency(std::function<void(const InventoryResult&)> onResult,
                                            std::function<void(const ServiceError&)> onError) {
    HostedBackend::Get().GetInventory([=](const InventoryResult& result, const ServiceError* error) {
        if (!error) return onResult(result);
        if (onError) onError(*error);
    });
}

void PlayFabWrapper::PurchaseItem(IInventoryItem& item, const std::string& catalogVersion,
                                  const std::string& itemId, int price, const std::string& virtualCurrency) {
    PurchaseItemQuest(item, catalogVersion, itemId, price, virtualCurrency, {});
}

void PlayFabWrapper::PurchaseItemQuest(IInventoryItem& item, const std::string& catalogVersion,
                                       const std::string& itemId, int price,
                                       const std::string& virtualCurrency,
                                       const std::string& itemInstanceId) {
    // The service returns the bought item here instead of taking a callback, so the event is
    // raised before this method returns.
    FakePurchaseItem(item, {HostedBackend::Get().PurchaseItem(itemId, catalogVersion, price, virtualCurrency,
                                                              itemInstanceId)});
}

// The event holds the address of item, not a copy, so the item must live as long as a listener
// uses it.
void PlayFabWrapper::FakePurchaseItem(IInventoryItem& item, const ItemInstances& bought) {
    Raise<PurchaseEvent>(&item, bought);
}

void PlayFabWrapper::ConsumeItem(const std::shared_ptr<ItemInstance>& item, int count) {
    if (!item) {
        LOG_ERROR("ConsumeItem tried to consume a null item");
        return;
    }
    HostedBackend::Get().ConsumeItem(item->ItemInstanceId, count,
                                     [=, this](const ConsumeResult& result, const ServiceError* error) {
                                         // A failure names the item that was to be used up; a
                                         // success carries only the service's result.
                                         if (error)
                                             return Raise<ConsumeEvent>(item, Failure{*error, {}, true});
                                         Raise<ConsumeEvent>(result);
                                     });
}

void PlayFabWrapper::UpdateCustomData(const std::shared_ptr<ItemInstance>& item, CustomDataType type,
                                      const TextMap& data) {
    if (!item || !LoggedInToPlayFab()) return;
    Json values = Json::Object();
    for (auto& [key, value] : data) values.Append(key, value);
    // Not critical, so a failure is raised without a retry.
    ExecuteCloudScript({Constants::CloudScript_Function_UpdateUserInventoryItemAllCustomData,
                        Json::Object({{"playFabId", PlayFabId.Get()},
                                      {"itemInstanceId", item->ItemInstanceId},
                                      {"data", std::move(values)},
                                      {"customDataType", ToText(type)}})},
                       false);
}

void PlayFabWrapper::RevokeItems(const ItemInstances& items) {
    if (items.empty() || !LoggedInToPlayFab()) return;
    Json list = Json::Array();
    // Entries that are null or have no instance id are left out: three items with one null among
    // them send two.
    for (auto& item : items)
        if (item && !item->ItemInstanceId.empty())
            list.Add(Json::Object({{"CharacterId", ""},
                                   {"PlayFabId", PlayFabId.Get()},
                                   {"ItemInstanceId", item->ItemInstanceId}}));
    ExecuteCloudScript({Constants::CloudScript_Function_RevokeInventoryItems,
                        Json::Object({{"itemsToRevoke", std::move(list)}})},
                       true);
}

// Critical, so a failed call can be repeated. Field names start with small letters here but with
// capitals in the list of RevokeItems, so the two objects cannot be swapped.
void PlayFabWrapper::RevokeItem(const std::shared_ptr<ItemInstance>& item) {
    if (!item || !LoggedInToPlayFab()) return;
    ExecuteCloudScript(
        {Constants::CloudScript_Function_RevokeInventoryItem,
         Json::Object({{"playFabId", PlayFabId.Get()}, {"itemInstanceId", item->ItemInstanceId}})},
        true);
}
