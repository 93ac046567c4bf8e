/*
 * Turns each part of the player's data into JSON and hands it to FileService under that part's own
 * file name. The public functions differ in type and file only; one template does the work and
 * passes back what the write returned.
 */
#include "game/playerdata/SavePlayerData.h"

#include "game/foundation/ChannelLogger.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/FileService.h"

// The log line comes before the write, so it tells of an attempt and not of a success.
template <class T>
static bool Save(const char* name, const std::string& file, const T& data) {
    ChannelLogger::LogChannel("save", LogSeverity::Message, name);
    return FileService::Instance().Write(file, GameJson::SerializeObject(data));
}

// Null counts as success: nothing is written, and the caller sees no failure.
bool SavePlayerData::SaveInventory(const ItemInstances* items) {
    return !items || Save("SaveInventory", FileService::File_JSON_Inventory, *items);
}

bool SavePlayerData::SavePlayerTitleData(const TextMap& values) {
    return Save("SavePlayerTitleData", FileService::File_JSON_PlayerTitleData, values);
}

bool SavePlayerData::SaveVirtualCurrencies(const CurrencyBalances& balances) {
    return Save("SaveVirtualCurrencies", FileService::File_JSON_VirtualCurrencies, balances);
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
