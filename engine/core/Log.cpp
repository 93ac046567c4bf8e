/*
 * Writes log lines to stderr and to the newest listener, from a list of plain pointers that
 * listeners enter when made and leave when destroyed.
 */
#include "engine/core/Log.h"

#include <cstdio>

static std::vector<const Log::Listening*> logListeners;

Log::Listening::Listening(std::function<void(LogLevel, std::string_view)> listener)
    : listener(std::move(listener)) {
    logListeners.push_back(this);
}

Log::Listening::~Listening() { std::erase(logListeners, this); }

void Log::Write(LogLevel level, std::string_view message) {
    static constexpr const char* NAMES[] = {"debug", "info", "warning", "error"};
    // The length is passed along because a string_view need not end with a zero.
    std::fprintf(stderr, "%s: %.*s\n", NAMES[int(level)], int(message.size()), message.data());
    if (!logListeners.empty()) logListeners.back()->listener(level, message);
}
