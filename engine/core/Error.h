#pragma once

#include <stdexcept>

// What the engine and the game throw. The frame loop catches it, logs it and goes on.
struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
};
