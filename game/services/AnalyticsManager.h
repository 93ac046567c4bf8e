#pragma once

#include <string_view>

#include "game/foundation/ChannelLogger.h"

// Where the game tells what players do.
class AnalyticsManager {
public:
    static void SetPlayfabId(std::string_view id) { Tell("playfabid", id); }
    static void LoginEvent(std::string_view method) { Tell("login", method); }
    static void ReconnectionRetryEvent() { Tell("reconnected_retry", ""); }
    static void ReconnectionRestartEvent(std::string_view endpoint) { Tell("reconnected_restart", endpoint); }
    template <class Step>
    static void StaticMainFtueEvent(Step step) {  // a step of a new player's first hour
        Tell("ftue_m", ToText(step));
    }

private:
    static void Tell(std::string_view event, std::string_view value) {
        ChannelLogger::LogChannel("analytics", LogSeverity::Message, "{0}: {1}", event, value);
    }
};
