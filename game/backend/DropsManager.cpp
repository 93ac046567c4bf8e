/*
 * Takes three tables from the title data in Init and answers each lookup with a linear search
 * through one of them. An absent table gives the same empty answer as an unknown id.
 */
#include "game/backend/DropsManager.h"

#include <algorithm>

#include "engine/core/Log.h"

template <class T, class Test>
static std::optional<T> FirstEntry(const TitleData::List<T>& table, Test fits) {
    if (!table) return {};
    auto found = std::ranges::find_if(*table, fits);
    return found == table->end() ? std::nullopt : std::optional(*found);
}

void DropsManager::Init() {
    LOG_INFO("DropsManager.Init()");
    auto& data = TitleData::Instance();
    dropDataList = data.GetDropsData();
    npcRebuildList = data.GetNPCRebuildDatas();
    rewardDataList = data.GetRewardDropData();
    // Set after the three tables, so whoever sees true finds them assigned.
    dataLoaded = true;
}

std::optional<DropsData> DropsManager::GetDropData(std::string_view objectId,
                                                   std::string_view sceneName) const {
    return FirstEntry(dropDataList, [&](auto& entry) {
        // Only the order in the table counts: an entry for "All" that stands before one for this
        // very scene is the one returned.
        return entry.ObjectId == objectId && (entry.LevelName == sceneName || entry.LevelName == "All");
    });
}

std::optional<RewardDropsData> DropsManager::GetRewardDropData(std::string_view rewardId) const {
    return FirstEntry(rewardDataList, [&](auto& entry) { return entry.RewardId == rewardId; });
}

std::optional<NPCRebuildData> DropsManager::GetNPCRebuildCost(std::string_view npcId) const {
    return FirstEntry(npcRebuildList, [&](auto& entry) { return entry.NPCId == npcId; });
}
