#pragma once

#include <string>

#include "engine/data/Json.h"
#include "engine/services/HostedRecords.h"
#include "game/playerdata/CurrencyType.h"

// Writes one part of the player's data to its file. False when the disk does not have it yet; it gets it as
// soon as it takes it.
namespace SavePlayerData {
bool SaveInventory(const ItemInstances* items);  // what was never read is not written
bool SavePlayerTitleData(const TextMap& values);
bool SaveVirtualCurrencies(const CurrencyBalances& balances);

bool SaveCustomData(const Json& update);
bool SaveProfileInfo(const TextMap& profile);
bool SaveFriends(const FriendInfos& friends);
}  // namespace SavePlayerData
