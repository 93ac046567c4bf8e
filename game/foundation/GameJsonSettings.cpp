/*
 * Reads the settings, quests, achievements, drops and catalog from JSON into records. A public
 * function parses the text, ReadContainer or a loop of its own walks the members, and a small
 * reader builds each record; quests and achievements share ReadQuest. Missing members mostly turn
 * into defaults, but the lists inside drops are required and throw when they are absent. Names of
 * trees and speakers go through Enumerations::Parse, with no fallback to None here.
 */
#include <algorithm>

#include "engine/core/Error.h"
#include "engine/core/Text.h"
#include "game/backend/TitleDataRecords.h"
#include "game/foundation/Enumerations.h"
#include "game/foundation/GameJson.h"
#include "game/foundation/GameJsonValues.h"
#include "game/progress/QuestData.h"

// The game's settings and the catalog, which are only read.
namespace GameJson {

// Each setting is turned back into JSON text, so it can be parsed on its own later. A plain text
// keeps its quotes: {"a": "x"} gives a the three characters "x" with quotes.
TextMap DeserializeTitleData(std::string_view text) {
    TextMap settings;
    // Held in a variable because the loop refers to its members; a temporary would be gone before
    // the first pass.
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers())
        if (!member.value.IsNull()) settings[member.key] = WriteText(member.value);
    return settings;
}

template <class T>
static std::vector<T> ReadList(const Json& array, T (*read)(const Json&)) {
    // An entry that is no object becomes a default record, so the others keep their index.
    std::vector<T> list;
    for (auto& item : array.AsItems()) list.push_back(item.IsObject() ? read(item) : T());
    return list;
}

// Only a missing member throws; one that is there but null passes the test. Nothing here catches
// the error, so one incomplete record ends the reading of the whole text without a partial list.
template <class T>
static std::vector<T> ReadRequiredList(const Json& object, std::string_view key, T (*read)(const Json&)) {
    if (!object.Find(key)) throw Error(Format("a drop has no member {0}", key));
    return ReadList(object[key], read);
}

// {"AnyName": [...]}: the last list counts.
template <class T>
static std::vector<T> ReadContainer(std::string_view text, T (*read)(const Json&)) {
    // Each list replaces the one before instead of adding to it: {"A": [1 record], "B": [2
    // records]} gives the two of B. A null member is passed over, so it doesn't wipe out an
    // earlier list.
    std::vector<T> list;
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers())
        if (!member.value.IsNull()) list = ReadList(member.value, read);
    return list;
}

// Leaves type and setup alone; DeserializeTreeData fills them in, as the type stands in the name
// of the list.
static TreeData ReadTree(const Json& json) {
    TreeData tree;
    tree.level = SafeGetInt(json, "level").value_or(0);
    tree.cooldown = SafeGetInt(json, "cooldown").value_or(0);
    tree.production = SafeGetInt(json, "production").value_or(0);
    return tree;
}

std::map<std::string, std::vector<TreeData>> DeserializeTreeData(std::string_view text) {
    std::map<std::string, std::vector<TreeData>> trees;
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers()) {
        if (member.value.IsNull()) continue;
        // The reference stays good while the map grows, as a std::map doesn't move its entries.
        auto& levels = trees[member.key] = ReadList(member.value, ReadTree);
        auto type = Enumerations::Parse<TreeType>(member.key);
        // Runs over the default records too, so a level that was no object still gets its type and
        // counts as set up.
        for (TreeData& tree : levels) {
            tree.type = type;
            tree.setup = true;
        }
    }
    return trees;
}

std::map<NPCType, TextMap> DeserializeNPCDialog(std::string_view text) {
    std::map<NPCType, TextMap> dialogs;
    Json json = ParseObject(text);
    for (auto& member : json.AsMembers()) {
        if (member.value.IsNull()) continue;
        // Parsed before the check for an object, so the name of a speaker matters even when the
        // value is then skipped.
        auto speaker = Enumerations::Parse<NPCType>(member.key);
        // Lines that are numbers or truth values are kept in their text form.
        if (member.value.IsObject()) dialogs[speaker] = SafeGetDictionaryOfStringAndString(json, member.key);
    }
    return dialogs;
}

// Missing and null count as 0, -5 becomes 0 and 2,000,000 becomes 1,000,000. Conditions and
// rewards both take their quantity from here.
static int ReadQuantity(const Json& json) {
    constexpr int MOST = 1'000'000;
    return std::clamp(SafeGetInt(json, "Quantity").value_or(0), 0, MOST);
}

static QuestCondition ReadCondition(const Json& json) {
    return {SafeGetString(json, "Target"), ReadQuantity(json)};
}

static NPCQuestReward ReadReward(const Json& json) {
    return {SafeGetString(json, "ItemClass"), SafeGetString(json, "ItemID"),
            SafeGetString(json, "CustomData"), ReadQuantity(json)};
}

// Quests and achievements say the same under different names.
struct QuestKeys {
    // All members are of one type, so two names swapped in a KEYS table would still compile. Only
    // names that differ belong here; "Description", "Reward" and "RewardDescription" are the same
    // for both.
    const char *id, *name, *action, *attribute, *conditions, *required, *completion;
};

// Fills the part that quests and achievements have in common, in a record the caller made; the
// caller then adds its own fields.
static void ReadQuest(const Json& json, const QuestKeys& keys, QuestData& quest) {
    const std::string& attribute = SafeGetString(json, keys.attribute);
    // Marks a record that was really read. Default records that ReadList puts in for broken
    // entries never come through here.
    quest.setup = true;
    quest.ID = SafeGetString(json, keys.id);
    quest.Name = SafeGetDictionaryOfStringAndString(json, keys.name);
    // An unknown action leaves the value the record was made with, while the attribute below falls
    // back to None.
    quest.ActionType =
        ParseEnum<PlayerActionType>(SafeGetString(json, keys.action)).value_or(quest.ActionType);
    // One name may say what is drawn, which tool is used and what is counted, all at once.
    quest.interaction_DrawingType = ParseEnum<DrawingType>(attribute).value_or(DrawingType::None);
    quest.interaction_ToolType = ParseEnum<ToolType>(attribute).value_or(ToolType::None);
    quest.ActionAttribute = ParseEnum<PlayerActionAttribute>(attribute).value_or(PlayerActionAttribute::None);
    quest.RequiredConditionComplete = SafeGetInt(json, keys.required).value_or(0);
    quest.Description = SafeGetDictionaryOfStringAndString(json, "Description");
    quest.CompletionText = SafeGetDictionaryOfStringAndString(json, keys.completion);
    // Conditions keep their index, because broken entries are replaced and not dropped.
    quest.Condition = ReadList(json[keys.conditions], ReadCondition);
    quest.Reward = ReadList(json["Reward"], ReadReward);
    quest.RewardDescription = SafeGetDictionaryOfStringAndString(json, "RewardDescription");
}

// The names stand in the order of QuestKeys: "QuestDetails" is the list of conditions,
// "RequiredQuestComplete" the number for RequiredConditionComplete.
static NPCQuestData ReadNPCQuest(const Json& json) {
    static constexpr QuestKeys KEYS = {"QuestID",
                                       "QuestName",
                                       "QuestType",
                                       "QuestAttribute",
                                       "QuestDetails",
                                       "RequiredQuestComplete",
                                       "QuestCompletionText"};
    NPCQuestData quest;
    ReadQuest(json, KEYS, quest);
    quest.npcType = ParseEnum<NPCType>(SafeGetString(json, "NPC")).value_or(NPCType::None);
    quest.Prerequisite = SafeGetString(json, "Prerequisite");
    quest.Priority = SafeGetInt(json, "Priority").value_or(0);
    return quest;
}

// Uses the same reader as the quests with names of its own; the platform ids, icons and hints
// exist only for achievements.
static AchData ReadAchievement(const Json& json) {
    static constexpr QuestKeys KEYS = {"ID",
                                       "Name",
                                       "ActionType",
                                       "ActionAttribute",
                                       "ConditionDetails",
                                       "RequiredConditionComplete",
                                       "CompletionText"};
    AchData achievement;
    ReadQuest(json, KEYS, achievement);
    achievement.Android_GPGID = SafeGetString(json, "ANDROID_GPG_ID");
    achievement.Ios_GCID = SafeGetString(json, "IOS_GC_ID");
    achievement.Steamwork_ID = SafeGetString(json, "STEAMWORK_ID");
    achievement.Steamwork_Stat_ID = SafeGetString(json, "STEAMWORK_STAT_ID");
    achievement.icon = SafeGetString(json, "ICON");
    achievement.icon_bg = SafeGetString(json, "ICON_BG");
    achievement.hints = SafeGetDictionaryOfStringAndString(json, "Hints");
    return achievement;
}

std::vector<NPCQuestData> DeserializeNPCQuest(std::string_view text) {
    return ReadContainer(text, ReadNPCQuest);
}
std::vector<AchData> DeserializeAchievements(std::string_view text) {
    return ReadContainer(text, ReadAchievement);
}

// The cost is taken as it stands, without the limits ReadQuantity sets.
static NPCRebuildData ReadRebuild(const Json& json) {
    return {SafeGetString(json, "NPCId"), SafeGetInt(json, "RebuildCost").value_or(0)};
}

std::vector<NPCRebuildData> DeserializeNPCRebuildData(std::string_view text) {
    return ReadContainer(text, ReadRebuild);
}

// DropRate may be a number or a text, as SafeGetFloat reads both.
static Drop ReadDrop(const Json& json) {
    return {SafeGetString(json, "ItemId"), SafeGetInt(json, "Amount").value_or(0),
            SafeGetInt(json, "AmountRange").value_or(0), SafeGetFloat(json, "DropRate")};
}

// OneTime stays a text here and isn't turned into a truth value.
static DropsData ReadDrops(const Json& json) {
    return {SafeGetString(json, "ObjectId"), SafeGetString(json, "OneTime"), SafeGetString(json, "LevelName"),
            ReadRequiredList(json, "Drops", ReadDrop)};
}

std::vector<DropsData> DeserializeDropsData(std::string_view text) { return ReadContainer(text, ReadDrops); }

static RewardItem ReadRewardItem(const Json& json) {
    return {SafeGetString(json, "ItemClass"), SafeGetString(json, "ItemId"),
            SafeGetInt(json, "Amount").value_or(0), SafeGetString(json, "OneTime")};
}

// The middle of three levels: a reward has rates, each rate has items. "Items" must be there,
// though a missing "Rate" passes.
static RewardDropRate ReadRewardRate(const Json& json) {
    return {SafeGetFloat(json, "Rate"), ReadRequiredList(json, "Items", ReadRewardItem)};
}

static RewardDropsData ReadRewardDrops(const Json& json) {
    return {SafeGetString(json, "RewardId"), ReadRequiredList(json, "DropRates", ReadRewardRate)};
}

std::vector<RewardDropsData> DeserializeRewardDropsData(std::string_view text) {
    return ReadContainer(text, ReadRewardDrops);
}

static CatalogItem ReadCatalogItem(const Json& json) {
    CatalogItem item;
    // These refer into json and may stand for missing members; the item then gets empty lists,
    // texts and counts of 0 in those parts.
    const Json &bundle = json["Bundle"], &consumable = json["Consumable"], &container = json["Container"];
    item.Bundle = {SafeGetListOfString(bundle, "BundledItems"),
                   SafeGetListOfString(bundle, "BundledResultTables"),
                   SafeGetDictionaryOfStringAndUint(bundle, "BundledVirtualCurrencies")};
    item.CanBecomeCharacter = SafeGetBool(json, "CanBecomeCharacter");
    item.CatalogVersion = SafeGetString(json, "CatalogVersion");
    item.Consumable = {SafeGetUInt(consumable, "UsageCount"), SafeGetUInt(consumable, "UsagePeriod"),
                       SafeGetString(consumable, "UsagePeriodGroup")};
    item.Container = {SafeGetListOfString(container, "ItemContents"),
                      SafeGetListOfString(container, "ResultTableContents"),
                      SafeGetString(container, "KeyItemId"),
                      SafeGetDictionaryOfStringAndUint(container, "VirtualCurrencyContents")};
    // Kept as a text, not taken apart here.
    item.CustomData = SafeGetString(json, "CustomData");
    item.Description = SafeGetString(json, "Description");
    item.DisplayName = SafeGetString(json, "DisplayName");
    item.InitialLimitedEditionCount = SafeGetInt(json, "InitialLimitedEditionCount").value_or(0);
    item.IsLimitedEdition = SafeGetBool(json, "IsLimitedEdition");
    item.IsStackable = SafeGetBool(json, "IsStackable");
    item.IsTradable = SafeGetBool(json, "IsTradable");
    item.ItemClass = SafeGetString(json, "ItemClass");
    item.ItemId = SafeGetString(json, "ItemId");
    item.ItemImageUrl = SafeGetString(json, "ItemImageUrl");
    // Prices that are no whole number, or do not fit 32 bits without a sign, are left out of the
    // map, so a missing price differs from a price of 0.
    item.RealCurrencyPrices = SafeGetDictionaryOfStringAndUint(json, "RealCurrencyPrices");
    item.Tags = SafeGetListOfString(json, "Tags");
    item.VirtualCurrencyPrices = SafeGetDictionaryOfStringAndUint(json, "VirtualCurrencyPrices");
    return item;
}

// The items are members of the outer object and their names are ignored. Only null is skipped; any
// other value yields an item.
CatalogItems DeserializeCatalogItems(std::string_view text) {
    CatalogItems items;
    const Json json = ParseObject(text);
    for (auto& member : json.AsMembers())
        if (!member.value.IsNull())
            items.push_back(std::make_shared<CatalogItem>(ReadCatalogItem(member.value)));
    return items;
}

// Here the items stand in an array under "Catalog", and an entry that is no object is skipped
// instead of becoming an item.
CatalogItems DeserializeCatalogResult(std::string_view text) {
    CatalogItems items;
    const Json json = ParseObject(text);
    for (auto& item : json["Catalog"].AsItems())
        if (item.IsObject()) items.push_back(std::make_shared<CatalogItem>(ReadCatalogItem(item)));
    return items;
}

template <>
std::string DeserializeCatalogCustomData(std::string_view key, std::string_view text) {
    // Returned by value: the text is copied before the parsed object it belongs to goes away.
    return SafeGetString(ParseObject(text), key);
}

// The value under key is an array of texts inside the custom data, not a text to be parsed again.
template <>
std::vector<std::string> DeserializeCatalogCustomData(std::string_view key, std::string_view text) {
    return SafeGetListOfString(ParseObject(text), key);
}

}  // namespace GameJson
