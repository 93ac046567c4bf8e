#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/services/HostedRecords.h"

// The account as this device saw it last, as texts by key. What differs from it here was changed here, what
// differs from it there was changed on another device, and only these differences travel.
class LastExchange {
public:
    static constexpr const char* VALUES_FILE = "ExchangedValues.json";
    static constexpr const char* POSSESSIONS_FILE = "ExchangedPossessions.json";

    explicit LastExchange(const char* file) : file(file) {}

    TextMap entries;
    std::optional<std::string> Find(const std::string& key) const;

    bool Open();   // that of the account that is logged in; false when they have never met
    void Save();   // together with the game that it describes, or later
    void Close();  // the files are another player's now
    void Forget();

    static bool WasWith(const std::string& account);  // the game here has been whole with it

    // Keeps what an exchange replaces, in the folder "Replaced".
    static void SetAside(const std::string& name, std::string_view content);

private:
    const char* file;
    std::string account, saved;
    bool met = false;
};
