#pragma once

#include <string>
#include <utility>
#include <vector>

#include "engine/core/Log.h"

// The warnings and errors that are logged while this lives.
class Complaints {
public:
    Complaints() {
        Log::SetListener([this](LogLevel level, std::string_view line) {
            if (level >= LogLevel::Warning) lines.emplace_back(line);
        });
    }
    ~Complaints() { Log::SetListener({}); }
    std::vector<std::string> Take() { return std::exchange(lines, {}); }

private:
    std::vector<std::string> lines;
};
