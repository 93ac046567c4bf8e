#pragma once

#include <functional>
#include <string>
#include <vector>

#include "game/foundation/Singleton.h"
#include "game/progress/PlayerStat.h"
#include "game/progress/QuestData.h"

// The challenges that can be won for prizes: turns what the statistics count into their progress.
class VersusChallengeController : public Quenlo::Singleton<VersusChallengeController> {
public:
    Value<bool> dataLoaded{false};

    void InitializeQuest();
    std::vector<std::string> GetAvailableEventIds() const;  // "EMPTY" alone when there is none
    void UpdateSessionId();
    bool CheckVersus() const;  // the player is signed in to the prize service
    bool IsPassedMinimumPrerequisite() const;

    void UpdateChallengeStat(const PlayerCreatureStat& stat);
    void UpdatePickupStat(const PickupStat& stat);
    void UpdateInteractableStat(const InteractablesStat& stat);
    void UpdateDrawingStat(const DrawingStat& stat);

private:
    void Advance(const char* operation, const std::string& what,
                 const std::function<bool(const NPCQuestData&)>& counts);

    std::vector<NPCQuestData> challengeList;
};
