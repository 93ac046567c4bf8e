#pragma once

#include <optional>
#include <string>

#include "engine/core/Event.h"
#include "game/backend/PlayFabEvents.h"
#include "game/backend/PlayerConnect.h"

class PlayerData;

// This device no longer plays in the name of its account: whatever still waits to be sent is dropped.
Event<>& AccountLeft();

// Knows whose game lies on this device, and owns its change to another account: from the question to the new
// player's first frame. The former game stays within reach until the other one is whole. So whatever fails,
// and however the program ends, the player can go on with one of the two.
class AccountChange {
public:
    enum class State {
        None,       // the game here is that of the device's account
        Parting,    // the present game goes to its own account a last time
        SigningIn,  // the password is checked, and the device linked to the other account
        Decided,    // the next start brings that account's game, in this run or a later one
        Starting,   // the title waits for the login …
        Arriving,   // … and for the game
    };

    explicit AccountChange(PlayerData& player);
    ~AccountChange() { waiting.Dispose(); }

    State Now() const { return state; }
    bool IsSigningIn() const { return state == State::Parting || state == State::SigningIn; }
    bool IsWaitedFor() const { return state == State::Starting || state == State::Arriving; }

    // The game here.
    bool HasGame() const;     // one that could be lost
    bool HasAccount() const;  // since its first login
    bool HasName() const;     // with which it can be fetched on any device, and back on this one
    void NoteName(const std::string& userName);
    const char* Question() const;  // before it makes room for another, as a term
    // It has been played since the player agreed to that, and would be lost. Until the next answer it stays.
    bool MustAsk() const;
    void Agree();

    // Signs in to an account that exists already; this device then belongs to it.
    void SignIn(const LoginRequest& request, LoginIdentityProvider kind, const ConnectFinished& finished);

    void LeaveGame();  // before the title shows again
    // The title's Start. False when the game here can begin at once; else the player's data are loaded later.
    bool Start();
    void PlayOnHere();  // without waiting any longer. The next start tries again

    // For every login: why it cannot count, or nothing.
    std::optional<Failure> Admit(const LoginResult& login);
    void FetchGame();  // of the account that has logged in
    void GameArrived();
    void GameMissing();  // just now
    void AccountDeleted();

private:
    void Leave();
    void LogOut();
    void SendGame(std::function<void(bool sent)> then);
    void When(std::function<bool()> ready, std::function<void()> then);
    void Enter(LoginRequest request, LoginIdentityProvider kind, const ConnectFinished& finished);
    void Settle();
    bool IsBackupOf(const std::string& account) const;
    bool IsPlaying() const;
    bool IsWhole() const;
    bool GiveDeviceTo(const std::string& account);

    PlayerData& player;
    State state;
    Subscription waiting;
};
