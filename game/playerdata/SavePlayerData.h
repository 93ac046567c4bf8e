#pragma once

#include <string>

#include "engine/data/Json.h"
#include "engine/services/HostedRecords.h"
#include "game/playerdata/CurrencyType.h"

// Writes one part of the player's data to its file.
namespace SavePlayerData {
void SaveInventory(const ItemInstances* items);  // what was never read is not written
void SavePlayerTitleData(const TextMap& values);
void SaveCustomData(const Json& update);
void SaveVirtualCurrencies(const CurrencyBalances& balances);
void SaveProfileInfo(const TextMap& profile);
void SaveFriends(const FriendInfos& friends);
}  // namespace SavePlayerData
