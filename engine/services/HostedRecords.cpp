/*
 * Tells the engine's reflection which fields the item, catalog and user data records have, and
 * turns a service error into text for the log. The bundle, consumable and container parts are
 * described before the catalog item that holds them.
 */
#include "engine/services/HostedRecords.h"

#include "engine/core/Reflection.h"
#include "engine/core/Text.h"

REFLECT(ItemInstance) {
    FIELD(ItemId);
    FIELD(ItemInstanceId);
    FIELD(ItemClass);
    FIELD(CatalogVersion);
    FIELD(DisplayName);
    FIELD(Annotation);
    FIELD(CustomData);
    FIELD(Expiration);
    FIELD(PurchaseDate);
    FIELD(RemainingUses);
    FIELD(UsesIncrementedBy);
    FIELD(UnitCurrency);
    FIELD(UnitPrice);
    FIELD(BundleContents);
    FIELD(BundleParent);
}

REFLECT(CatalogItem::BundleInfo) {
    FIELD(BundledItems);
    FIELD(BundledResultTables);
    FIELD(BundledVirtualCurrencies);
}

REFLECT(CatalogItem::ConsumableInfo) {
    FIELD(UsageCount);
    FIELD(UsagePeriod);
    FIELD(UsagePeriodGroup);
}

REFLECT(CatalogItem::ContainerInfo) {
    FIELD(ItemContents);
    FIELD(ResultTableContents);
    FIELD(KeyItemId);
    FIELD(VirtualCurrencyContents);
}

REFLECT(CatalogItem) {
    FIELD(ItemId);
    FIELD(ItemClass);
    FIELD(CatalogVersion);
    FIELD(DisplayName);
    FIELD(Description);
    FIELD(CustomData);
    FIELD(ItemImageUrl);
    FIELD(Tags);
    FIELD(VirtualCurrencyPrices);
    FIELD(RealCurrencyPrices);
    FIELD(Bundle);
    FIELD(Consumable);
    FIELD(Container);
    FIELD(CanBecomeCharacter);
    FIELD(IsLimitedEdition);
    FIELD(IsStackable);
    FIELD(IsTradable);
    FIELD(InitialLimitedEditionCount);
}

REFLECT(UserDataRecord) {
    FIELD(Value);
    FIELD(LastUpdated);
    FIELD(Permission);
}

// The first line has the form "endpoint (InvalidParams, http 1): message", with the code given by
// name.
std::string ServiceError::Report() const {
    std::string report =
        Format("{0} ({1}, http {2}): {3}", ApiEndpoint, ToText(Error), HttpCode, ErrorMessage);
    // Without details the report stays at one line. The map is sorted, so fields come in the order
    // of their names: two problems a and b of Email add the line "Email: a, b".
    for (auto& [field, problems] : ErrorDetails) report += "\n" + field + ": " + Join(problems, ", ");
    return report;
}
