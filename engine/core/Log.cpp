#include "engine/core/Log.h"

#include <cstdio>

static std::function<void(LogLevel, std::string_view)> listener;

void Log::SetListener(std::function<void(LogLevel, std::string_view)> newListener) {
    listener = std::move(newListener);
}

void Log::Write(LogLevel level, std::string_view message) {
    static constexpr const char* NAMES[] = {"debug", "info", "warning", "error"};
    std::fprintf(stderr, "%s: %.*s\n", NAMES[int(level)], int(message.size()), message.data());
    if (listener) listener(level, message);
}
