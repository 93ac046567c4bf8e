#pragma once

#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayFabSubscription.h"

// Runs a server function that failed again, once a minute, until one succeeds.
class CloudScriptManager : public PlayFabSubscription {
public:
    explicit CloudScriptManager(PlayerData& playerData);

private:
    Subscription retry;
};
