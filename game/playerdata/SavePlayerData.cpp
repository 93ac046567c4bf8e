#include "game/playerdata/SavePlayerData.h"

#include "game/foundation/ChannelLogger.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/FileService.h"
#include "game/playerdata/PlayerData.h"

template <class T>
static bool Save(const char* name, const std::string& file, const T& data) {
    ChannelLogger::LogChannel("save", LogSeverity::Message, name);
    return FileService::Instance().Write(file, GameJson::SerializeObject(data));
}

// What was refused is saved again as a whole. A part alone could pass a stage without its pencil.
template <class T>
static bool SaveProgress(const char* name, const std::string& file, const T& data) {
    if (PlayerData::Exists() && PlayerData::Instance().WillSaveAgain()) return false;
    if (Save(name, file, data)) return true;
    if (PlayerData::Exists()) PlayerData::Instance().SaveAgainLater();
    return false;
}

bool SavePlayerData::SaveInventory(const ItemInstances* items) {
    return !items || SaveProgress("SaveInventory", FileService::File_JSON_Inventory, *items);
}

bool SavePlayerData::SavePlayerTitleData(const TextMap& values) {
    return SaveProgress("SavePlayerTitleData", FileService::File_JSON_PlayerTitleData, values);
}

bool SavePlayerData::SaveVirtualCurrencies(const CurrencyBalances& balances) {
    return SaveProgress("SaveVirtualCurrencies", FileService::File_JSON_VirtualCurrencies, balances);
}

bool SavePlayerData::SaveCustomData(const Json& update) {
    return Save("SaveCustomData", FileService::File_JSON_CustomData, update);
}

bool SavePlayerData::SaveProfileInfo(const TextMap& profile) {
    return Save("SaveProfileInfo", FileService::File_JSON_ProfileInfo, profile);
}

bool SavePlayerData::SaveFriends(const FriendInfos& friends) {
    return Save("SaveFriends", FileService::File_JSON_Friends, friends);
}
