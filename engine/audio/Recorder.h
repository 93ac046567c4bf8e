#pragma once

#include <fstream>
#include <string>

#include "engine/core/Subscription.h"

// Writes what is heard to a WAV file, frame by frame, for as long as it lives. The speakers are silent
// meanwhile. It goes on where another recording of that name ended.
class Recorder {
public:
    explicit Recorder(const std::string& path);  // raises an Error when the file cannot be written
    ~Recorder();

private:
    void Write();

    std::fstream file;
    Subscriptions subscriptions;
};
