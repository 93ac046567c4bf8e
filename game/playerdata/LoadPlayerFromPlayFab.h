#pragma once

#include "game/playerdata/PlayerDataLoader.h"

// Plays with the hosted service: what the player owns came with the login, and every change goes there.
class LoadPlayerFromPlayFab : public PlayerDataLoader {
public:
    using PlayerDataLoader::PlayerDataLoader;

    void LoadPlayerData() override;
    void SetInventory() override;

protected:
    void ProcessCurrency() override;

private:
    const LoginResult::Payload* NewPayload() const;
    void SetAsideLocalFiles() const;
    std::shared_ptr<const LoginResult> loaded;  // the login whose items and balances are in the game
};
