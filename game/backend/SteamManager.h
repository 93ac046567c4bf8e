#pragma once

// The desktop store's client, which phones do not have.
struct SteamManager {
    static constexpr bool Initialized = false;
};
