#pragma once

#include <vector>

#include "game/backend/LastExchange.h"

enum class NPCType : int;

// Decides which of the player's values travel between this device and the account.
class ValuesExchange {
public:
    struct Merged {
        TextMap values;
        std::vector<NPCType> housesPaidTwice;  // built here and on another device meanwhile
    };
    // The values here, with what has changed in the account. Where both have changed, this device counts,
    // unless the two meet for the first time; but the furthest stage never moves back, nor do counts, badges
    // and quests, and houses and friends of the village add up. What gives way is set aside.
    Merged Merge(TextMap here, const TextMap& account);

    TextMap ToSend(const TextMap& here) const;  // nothing before a merge
    void Sent(const TextMap& values);

    void Begin() { state = State::Reading; }  // the account's values are on their way
    bool IsReading() const { return state == State::Reading; }
    bool IsClosed() const { return state == State::Closed; }
    void Close();  // until the next merge

private:
    enum class State { Closed, Reading, Open };

    LastExchange last{LastExchange::VALUES_FILE};
    State state = State::Closed;
};
