#include "game/playerdata/SavePlayerData.h"

#include "game/foundation/ChannelLogger.h"
#include "game/foundation/GameJson.h"
#include "game/playerdata/FileService.h"

template <class T>
static void Save(const char* name, const std::string& file, const T& data) {
    ChannelLogger::LogChannel("save", LogSeverity::Message, name);
    FileService::Instance().Write(file, GameJson::SerializeObject(data));
}

void SavePlayerData::SaveInventory(const ItemInstances* items) {
    if (items) Save("SaveInventory", FileService::File_JSON_Inventory, *items);
}
void SavePlayerData::SavePlayerTitleData(const TextMap& values) {
    Save("SavePlayerTitleData", FileService::File_JSON_PlayerTitleData, values);
}
void SavePlayerData::SaveCustomData(const Json& update) {
    Save("SaveCustomData", FileService::File_JSON_CustomData, update);
}
void SavePlayerData::SaveVirtualCurrencies(const CurrencyBalances& balances) {
    Save("SaveVirtualCurrencies", FileService::File_JSON_VirtualCurrencies, balances);
}
void SavePlayerData::SaveProfileInfo(const TextMap& profile) {
    Save("SaveProfileInfo", FileService::File_JSON_ProfileInfo, profile);
}
void SavePlayerData::SaveFriends(const FriendInfos& friends) {
    Save("SaveFriends", FileService::File_JSON_Friends, friends);
}
