#pragma once

#include <optional>
#include <string_view>

#include "game/backend/TitleData.h"
#include "game/foundation/Singleton.h"

// What things drop, what rewards hold and what a villager's house costs: the same for every player.
// It only looks up, and the first entry that fits wins; whoever asks rolls the dice.
class DropsManager : public Quenlo::Singleton<DropsManager> {
public:
    Property<bool> dataLoaded{false};
    TitleData::List<DropsData> dropDataList;
    TitleData::List<RewardDropsData> rewardDataList;
    TitleData::List<NPCRebuildData> npcRebuildList;

    void Init();

    std::optional<DropsData> GetDropData(std::string_view objectId, std::string_view sceneName) const;
    std::optional<RewardDropsData> GetRewardDropData(std::string_view rewardId) const;
    std::optional<NPCRebuildData> GetNPCRebuildCost(std::string_view npcId) const;
};
