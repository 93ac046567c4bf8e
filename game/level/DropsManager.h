#pragma once

#include "game/backend/TitleData.h"
#include "game/foundation/Singleton.h"

// What things drop, what rewards hold and what a villager's house costs.
class DropsManager : public Quenlo::Singleton<DropsManager> {
public:
    Value<bool> dataLoaded{false};
    TitleData::List<DropsData> dropDataList;
    TitleData::List<RewardDropsData> rewardDataList;
    TitleData::List<NPCRebuildData> npcRebuildList;

    void Init() {
        auto& data = TitleData::Instance();
        dropDataList = data.GetDropsData();
        npcRebuildList = data.GetNPCRebuildDatas();
        rewardDataList = data.GetRewardDropData();
        dataLoaded = true;
    }
};
