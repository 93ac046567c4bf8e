#pragma once

#include "game/backend/TitleData.h"
#include "game/foundation/Singleton.h"

// The challenges that can be won for prizes.
class VersusChallengeController : public Quenlo::Singleton<VersusChallengeController> {
public:
    Value<bool> dataLoaded{false};
    TitleData::List<NPCQuestData> challengeList;

    void InitializeQuest() {
        challengeList = TitleData::Instance().GetVSChallengeDataData();
        dataLoaded = true;
    }
};
