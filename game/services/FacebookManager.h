#pragma once

#include "game/foundation/Singleton.h"

// Starts the social network's service once in a run, and tells it that the game was opened.
class FacebookManager : public Singleton<FacebookManager> {
public:
    static Ref<FacebookManager> CreateAndInit();

private:
    void OnSingletonAwake() override;
};
