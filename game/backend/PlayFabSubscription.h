#pragma once

#include "engine/core/Stream.h"

class PlayerData;

// Listens to the back end for the player data object.
class PlayFabSubscription {
public:
    explicit PlayFabSubscription(PlayerData& playerData) : playerData(playerData) {}
    virtual ~PlayFabSubscription() = default;
    PlayFabSubscription(const PlayFabSubscription&) = delete;

    void Destroy() { subscriptions.Dispose(); }

protected:
    PlayerData& playerData;
    Subscriptions subscriptions;
};
