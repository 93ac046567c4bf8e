#include "game/progress/StatManager.h"

#include <algorithm>

#include "game/foundation/Constants.h"
#include "game/playerdata/PlayerData.h"
#include "game/services/AnalyticsManager.h"

void StatManager::OnPlayerDataLoaded() {
    if (!ready) AnalyticsManager::StaticMainFtueEvent(Constants::Analytics_FTUE_Step::player_data_loaded);
    stats = PlayerData::Instance().GetPlayerStats();
    ready = true;
}

void StatManager::OnNewDrawing(DrawingType type) {
    if (!ready) return;
    auto& list = stats.drawingStats;
    auto known = std::ranges::find(list, type, &DrawingStat::drawingType);
    if (known == list.end()) known = list.insert(known, {type, 0});
    known->stat++;
    PlayerData::Instance().UpdatePlayerStat(stats, false);
}
