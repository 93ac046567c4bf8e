#pragma once

#include "game/playerdata/PlayerDataLoader.h"

// Plays with the hosted service: every call goes there. The game begins as this device knows it, which may be
// further than the account is; the exchange after the login brings what the account has besides.
class LoadPlayerFromPlayFab : public PlayerDataLoader {
public:
    using PlayerDataLoader::PlayerDataLoader;

    void LoadPlayerData() override;
};
