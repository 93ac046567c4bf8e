#pragma once

// The client of the desktop store, which this game is built without.
struct SteamManager {
    static constexpr bool Initialized = false;
};
