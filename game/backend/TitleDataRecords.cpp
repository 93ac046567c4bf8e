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
static T At(const std::vector<T>& values, int index, T otherwise) {
    if (values.empty()) return otherwise;
    return values[std::clamp(index, 0, int(values.size()) - 1)];
}

float GameConfig::GetAdHealValue(int n) const { return At(adHealValue, n, 0.f); }
float GameConfig::GetInkHealValue(int n) const { return At(inkHealValue, n, 0.f); }
int GameConfig::GetInkHealCost(int n) const { return At(inkHealCost, n, 0); }
float GameConfig::GetContinueHealthMult(int n) const { return At(continueHealthMult, n - 1, 1.f); }

// The table begins with the third stage of the first level.
int GameConfig::GetUnlockCost(int level, int stage, bool isAlternative) const {
    auto& costs = isAlternative && unlockCostGroupB.size() > 1 ? unlockCostGroupB : unlockCost;
    int index = level * 3 + stage - 6;
    return index >= 0 && index < int(costs.size()) ? costs[index] : 0;
}

bool GameConfig::IsAdPlatform() const {
    std::string platform = Application::Platform();
    int id = platform == "Android" ? 11 : platform == "iOS" ? 8 : -1;
    return std::find(adPlatformIDList.begin(), adPlatformIDList.end(), id) != adPlatformIDList.end();
}
