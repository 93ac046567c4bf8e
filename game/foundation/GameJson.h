#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Json.h"
#include "engine/services/HostedRecords.h"
#include "game/playerdata/CurrencyType.h"

class DrawingData;
enum class NPCType : int;
struct AchData;
struct DropsData;
struct NPCQuestData;
struct NPCRebuildData;
struct RewardDropsData;
struct TreeData;

// The JSON of the player's files, of the game's settings and of the catalog. Readers forgive: a text that is
// no JSON, or of another shape, gives an empty result, and a missing member its default.
namespace GameJson {

// What the player's files hold: no spaces, only ASCII, an empty text as null.
std::string SerializeObject(const DrawingData& drawing);
std::string SerializeObject(const ItemInstances& inventory);
std::string SerializeObject(const CurrencyBalances& balances);
std::string SerializeObject(const TextMap& texts);
std::string SerializeObject(const FriendInfos& friends);
std::string SerializeObject(const Json& values);  // anything but an object gives an empty text

std::shared_ptr<DrawingData> DeserializeDrawingData(std::string_view text);  // never none
ItemInstances DeserializeInventory(std::string_view text);
std::map<std::string, int> DeserializeCurrency(std::string_view text);  // by the currency's code
TextMap DeserializeCustomData(std::string_view text);
UserDataRecords DeserializePlayerTitleInternalData(std::string_view text);
FriendInfos DeserializeFriends(std::string_view text);

// Settings by key, each as a JSON text of its own: a text keeps its quotes.
TextMap DeserializeTitleData(std::string_view text);
inline TextMap DeserializeTitleInternalData(std::string_view text) { return DeserializeTitleData(text); }

// These raise an Error for a key that is no tree or villager, and for a drop without its list.
std::map<std::string, std::vector<TreeData>> DeserializeTreeData(std::string_view text);
std::map<NPCType, TextMap> DeserializeNPCDialog(std::string_view text);
std::vector<DropsData> DeserializeDropsData(std::string_view text);
std::vector<RewardDropsData> DeserializeRewardDropsData(std::string_view text);

std::vector<NPCQuestData> DeserializeNPCQuest(std::string_view text);
std::vector<AchData> DeserializeAchievements(std::string_view text);
std::vector<NPCRebuildData> DeserializeNPCRebuildData(std::string_view text);
CatalogItems DeserializeCatalogItems(std::string_view text);
CatalogItems DeserializeCatalogResult(std::string_view text);  // {"Catalog": [...]}, as the service gives it

// One member of a catalog item's custom data: a text, several texts, or a whole drawing in a text.
template <class T>
T DeserializeCatalogCustomData(std::string_view key, std::string_view text) = delete;
template <>
std::string DeserializeCatalogCustomData(std::string_view key, std::string_view text);
template <>
std::vector<std::string> DeserializeCatalogCustomData(std::string_view key, std::string_view text);
std::shared_ptr<DrawingData> DeserializeCatalogCustomDataDrawings(std::string_view key,
                                                                  std::string_view text);

}  // namespace GameJson
