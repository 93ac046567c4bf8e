#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/Text.h"

enum class LogLevel { Debug, Info, Warning, Error, Nothing };

// The console. A line below the level is dropped before its text is put together:
//   LOG_WARNING("Level {0} has no exit", level);
namespace Log {
inline LogLevel level = LogLevel::Info;

void Write(LogLevel level, std::string_view message);

// Hears every line for as long as it lives. The latest one alone hears them.
class Listening {
public:
    explicit Listening(std::function<void(LogLevel, std::string_view)> listener);
    Listening(const Listening&) = delete;
    ~Listening();

    const std::function<void(LogLevel, std::string_view)> listener;
};
}  // namespace Log

#define LOG_AT(at, ...)                                                \
    do {                                                               \
        if ((at) >= Log::level) Log::Write((at), Format(__VA_ARGS__)); \
    } while (false)
#define LOG_DEBUG(...) LOG_AT(LogLevel::Debug, __VA_ARGS__)
#define LOG_INFO(...) LOG_AT(LogLevel::Info, __VA_ARGS__)
#define LOG_WARNING(...) LOG_AT(LogLevel::Warning, __VA_ARGS__)
#define LOG_ERROR(...) LOG_AT(LogLevel::Error, __VA_ARGS__)
