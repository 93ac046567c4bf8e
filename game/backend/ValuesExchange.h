#pragma once

#include "game/backend/LastExchange.h"

// Decides which of the player's values travel between this device and the account.
class ValuesExchange {
public:
    // The values here, with what has changed in the account. Where both have changed, this device counts,
    // unless the two meet for the first time; the furthest stage never moves back. None when what gives way
    // cannot be set aside.
    std::optional<TextMap> Merge(TextMap here, const TextMap& account);
    void Merged(TextMap account);  // and the result is on the disk

    TextMap ToSend(const TextMap& here) const;  // nothing before a merge
    void Sent(const TextMap& values);

    bool HasMetAccount() { return last.Open(); }
    void Close() { merged = false; }  // until the next merge

private:
    LastExchange last{LastExchange::VALUES_FILE};
    bool merged = false;
};
