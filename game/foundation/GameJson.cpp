/*
 * Converts inventories, currency balances, text maps and player records to JSON texts and back.
 * Writers build a Json value and hand it to a shared text writer; readers parse first, then pick
 * members one by one. A value of the wrong shape is reported through NoteBrokenValue and replaced
 * by a default, left out or kept as it stands, so one bad entry does not cost the others.
 */
#include "game/foundation/GameJson.h"

#include <utility>

#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "game/foundation/GameJsonValues.h"

namespace GameJson {

// An absent value becomes a null Json, which keeps it apart from a stored 0.
template <class T>
static Json ValueOrNull(const std::optional<T>& value) {
    return value ? Json(*value) : Json();
}

static Json DateOrNull(const std::optional<DateTime>& date) { return date ? Json(WriteDate(*date)) : Json(); }

static Json WriteTexts(const TextMap& texts) {
    // Begins as an object, so an empty map gives an object without members, while absent custom
    // data is null.
    Json json = Json::Object();
    for (auto& [key, text] : texts) json.Append(key, text);
    return json;
}

static Json WriteItemInstance(const ItemInstance& item) {
    return Json::Object({
        {"Annotation", TextOrNull(item.Annotation)},
        {"CatalogVersion", TextOrNull(item.CatalogVersion)},
        {"CustomData", item.CustomData ? WriteTexts(*item.CustomData) : Json()},
        {"DisplayName", TextOrNull(item.DisplayName)},
        {"Expiration", DateOrNull(item.Expiration)},
        {"ItemId", TextOrNull(item.ItemId)},
        {"ItemClass", TextOrNull(item.ItemClass)},
        {"ItemInstanceId", TextOrNull(item.ItemInstanceId)},
        {"PurchaseDate", DateOrNull(item.PurchaseDate)},
        {"RemainingUses", ValueOrNull(item.RemainingUses)},
        {"UnitCurrency", TextOrNull(item.UnitCurrency)},
        {"UnitPrice", item.UnitPrice},
    });
}

static ItemInstance ReadItemInstance(const Json& json) {
    ItemInstance item;
    // Whatever is no object still yields an item, with its defaults, and is noted as broken.
    if (!json.IsObject()) {
        NoteBrokenValue();
        return item;
    }
    item.Annotation = SafeGetString(json, "Annotation");
    item.CatalogVersion = SafeGetString(json, "CatalogVersion");
    item.CustomData = SafeGetCustomData(json, "CustomData");
    item.DisplayName = SafeGetString(json, "DisplayName");
    item.Expiration = SafeGetDate(json, "Expiration");
    item.ItemId = SafeGetString(json, "ItemId");
    item.ItemClass = SafeGetString(json, "ItemClass");
    // The two classes become one on reading, so code after this sees only Drawing, and writing the
    // item again stores Drawing.
    if (item.ItemClass == "PremiumDrawing") item.ItemClass = "Drawing";
    item.ItemInstanceId = SafeGetString(json, "ItemInstanceId");
    item.PurchaseDate = SafeGetDate(json, "PurchaseDate");
    item.RemainingUses = SafeGetInt(json, "RemainingUses");
    item.UnitCurrency = SafeGetString(json, "UnitCurrency");
    item.UnitPrice = SafeGetUInt(json, "UnitPrice");
    return item;
}

std::string SerializeObject(const ItemInstances& inventory) {
    return WriteByPosition(inventory, WriteItemInstance);
}
ItemInstances DeserializeInventory(std::string_view text) { return ReadMembers(text, ReadItemInstance); }

std::string SerializeObject(const CurrencyBalances& balances) {
    Json json = Json::Object();
    for (auto& [currency, balance] : balances) json.Append(ToText(currency), balance);
    return WriteText(json);
}

// Keys stay plain texts here, although the writer takes them from an enumeration, so a code
// without a member there is kept too.
std::map<std::string, int> DeserializeCurrency(std::string_view text) {
    std::map<std::string, int> balances;
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers()) {
        auto balance = ParseInteger(TextFormOf(member.value));
        // The range is checked before narrowing: 3000000000 does not fit a 32-bit int, so it is
        // noted and left out instead of wrapping to a negative balance.
        if (balance && std::in_range<int>(*balance))
            balances[member.key] = int(*balance);
        else if (!member.value.IsNull())
            NoteBrokenValue();
    }
    return balances;
}

std::string SerializeObject(const TextMap& texts) { return WriteText(WriteTexts(texts)); }

std::string SerializeObject(const Json& values) { return values.IsObject() ? WriteText(values) : ""; }

TextMap DeserializeCustomData(std::string_view text) {
    TextMap texts;
    const Json json = ParseObject(text);
    // Null members are dropped, so a key present in the result has a text.
    for (auto& member : json.AsMembers())
        if (!member.value.IsNull()) texts[member.key] = TextFormOf(member.value);
    return texts;
}

UserDataRecords DeserializePlayerTitleInternalData(std::string_view text) {
    UserDataRecords records;
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers()) {
        if (member.value.IsNull()) continue;
        // The entry is made before its value is looked at: a member that is no text leaves a
        // record without Value. A repeated key starts afresh, so the last one holds.
        UserDataRecord& record = records[member.key] = {};
        if (member.value.IsText()) record.Value = member.value.AsText();
        // Many of them are records of their own, such as the badges.
        bool isRecord = record.Value && record.Value->starts_with('{');
        // A text that opens with a brace must parse as JSON. If it does not, it is noted but stays
        // in the record unchanged; other texts pass unparsed.
        if (!record.Value || (isRecord && !Json::Parse(*record.Value))) NoteBrokenValue();
    }
    return records;
}

}  // namespace GameJson
