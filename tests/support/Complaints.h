#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Log.h"

// The warnings and errors that are logged while this lives. Any error fails a test unless it was taken here.
class Complaints {
public:
    ~Complaints() {
        for (auto& error : errors)
            ADD_FAILURE() << "An error was logged that the test did not take: " << error;
    }
    std::vector<std::string> Take() {
        errors.clear();
        return std::exchange(lines, {});
    }
    // Without what a player who is not signed in causes with every step towards an achievement.
    std::vector<std::string> TakeUnusual() {
        std::erase(lines, "[Game Service Failed Authentication");
        return Take();
    }

private:
    std::vector<std::string> lines, errors;
    Log::Listening listening{[this](LogLevel level, std::string_view line) {
        if (level >= LogLevel::Warning) lines.emplace_back(line);
        if (level == LogLevel::Error) errors.emplace_back(line);
    }};
};

// While this lives, errors with these words may be logged, and each has to be.
class ExpectedErrors {
public:
    ExpectedErrors(std::initializer_list<const char*> words)
        : wanted(words.begin(), words.end()), missing(wanted) {}
    ~ExpectedErrors() {
        for (auto& words : missing) ADD_FAILURE() << "This error was never logged: " << words;
    }

private:
    std::vector<std::string> wanted, missing;
    Log::Listening listening{[this](LogLevel level, std::string_view line) {
        auto fits = [&](const std::string& words) { return line.find(words) != line.npos; };
        if (level != LogLevel::Error) return;
        if (std::ranges::none_of(wanted, fits)) ADD_FAILURE() << "An error was logged: " << line;
        std::erase_if(missing, fits);
    }};
};
