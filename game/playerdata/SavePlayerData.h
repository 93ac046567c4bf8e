#pragma once

#include <string>

#include "engine/data/Json.h"
#include "engine/services/HostedRecords.h"
#include "game/playerdata/CurrencyType.h"

// Writes one part of the player's data to its file.
namespace SavePlayerData {
// The player's progress. What could not be written is tried again until it is.
bool SaveInventory(const ItemInstances* items);  // what was never read is not written
bool SavePlayerTitleData(const TextMap& values);
bool SaveVirtualCurrencies(const CurrencyBalances& balances);

bool SaveCustomData(const Json& update);
bool SaveProfileInfo(const TextMap& profile);
bool SaveFriends(const FriendInfos& friends);
}  // namespace SavePlayerData
