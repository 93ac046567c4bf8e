#pragma once

#include <atomic>
#include <cstdlib>

#include "engine/data/Disk.h"
#include "engine/data/Files.h"

// While this lives, the disk refuses one change, counted from 1, or all from there on. The second leaves it
// as a kill does, if the game ends while this lives.
class FailingDisk {
public:
    enum class Refuses { One, AllFromThere };

    // A test that refuses one after another leaves some out, unless EVERY_CHANGE is set.
    static int Step() { return getenv("EVERY_CHANGE") ? 1 : 4; }

    FailingDisk(int at, Refuses which) {
        Files::WaitForSpares();
        Disk::mayChange = [=, this] {
            int change = ++changes;
            return which == Refuses::One ? change != at : change < at;
        };
    }
    ~FailingDisk() {
        Files::WaitForSpares();
        Disk::mayChange = {};
    }
    int Changes() const { return changes; }

private:
    std::atomic<int> changes = 0;
};
