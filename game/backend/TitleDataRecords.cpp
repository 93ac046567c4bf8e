/*
 * Names the GameConfig fields for reflection and answers lookups in its tables. The heal and
 * continue lookups clamp their index, while unlock costs beyond the table are 0.
 */
#include "game/backend/TitleDataRecords.h"

#include <algorithm>

#include "engine/core/Reflection.h"
#include "engine/services/Application.h"

REFLECT(GameConfig) {
    FIELD(unlimitedContinuesLevelMax);
    FIELD(continues);
    FIELD(continueHealthMult);
    FIELD(pagesDropModifier);
    FIELD(adPlatformIDList);
    FIELD(adType);
    FIELD(inkReviveCost);
    FIELD(adHealValue);
    FIELD(inkHealValue);
    FIELD(inkHealCost);
    FIELD(unlockCost);
    FIELD(unlockCostGroupB);
}

template <class T>
static T EntryOf(const std::vector<T>& array, int index) {
    // With three entries, index 5 gives the third and -1 the first; an empty table gives 0.
    return array.empty() ? T(0) : array[std::clamp(index, 0, int(array.size()) - 1)];
}
int GameConfig::GetIntArray(const std::vector<int>& array, int index) { return EntryOf(array, index); }
float GameConfig::GetFloatArray(const std::vector<float>& array, int index) { return EntryOf(array, index); }

float GameConfig::GetAdHealValue(int n) const { return GetFloatArray(adHealValue, n); }
float GameConfig::GetInkHealValue(int n) const { return GetFloatArray(inkHealValue, n); }
int GameConfig::GetInkHealCost(int n) const { return GetIntArray(inkHealCost, n); }
float GameConfig::GetContinueHealthMult(int n) const {
    // Here n counts from 1, so 1 reads the first entry. Without a table the factor is 1, not 0.
    return continueHealthMult.empty() ? 1 : GetFloatArray(continueHealthMult, n - 1);
}

// The table begins with the third stage of the first level.
int GameConfig::GetUnlockCost(int level, int stage, bool isAlternative) const {
    // The alternative table counts only with at least two entries.
    auto& costs = isAlternative && unlockCostGroupB.size() > 1 ? unlockCostGroupB : unlockCost;
    // Level 1 stage 3 gives 0, level 2 stage 1 gives 1.
    int index = level * 3 + stage - 6;
    return index >= 0 && index < int(costs.size()) ? costs[index] : 0;
}

bool GameConfig::IsAdPlatform() const {
    std::string platform = Application::Platform();
    // Other platforms become -1, which matches only if the list holds -1.
    int id = platform == "Android" ? 11 : platform == "iOS" ? 8 : -1;
    return std::find(adPlatformIDList.begin(), adPlatformIDList.end(), id) != adPlatformIDList.end();
}
