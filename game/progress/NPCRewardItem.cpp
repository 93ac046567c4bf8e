#include "game/progress/NPCRewardItem.h"

#include "game/playerdata/PlayerData.h"

void NPCRewardItem::GiveItemToPlayer(CurrencyType currency) {
    item.GiveItemToPlayerQuest(*this, currency);
    PlayerData::Instance().SavePlayerData();
}
