#pragma once

#include "engine/core/Enumeration.h"
#include "engine/core/Log.h"

ENUM(LogSeverity, Message, Warning, Error)

// What happens inside the game, by channel. Silent for players; a developer sees it at the log level Debug.
class ChannelLogger {
public:
    template <class... Arguments>
    static void LogChannel(std::string_view channel, LogSeverity severity, std::string_view message,
                           const Arguments&... arguments) {
        if (Log::level > LogLevel::Debug) return;
        Log::Write(LogLevel::Debug, Format("[{0}] {1}: ", channel, severity) + Format(message, arguments...));
    }
};
