#pragma once

#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayFabSubscription.h"

// Hands the friends list to the player data, and asks again once a minute after a failure.
class FriendManager : public PlayFabSubscription {
public:
    explicit FriendManager(PlayerData& playerData);

private:
    Subscription retryRead, retryWrite;
};
