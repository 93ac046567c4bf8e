#pragma once

#include <signal.h>
#include <sys/resource.h>

#include "engine/data/Files.h"

// While this lives, no file can get larger than so many bytes. That holds for the test's own output too:
// look at the results afterwards.
class FullDisk {
public:
    explicit FullDisk(rlim_t bytes = 0) {
        Files::WaitForSpares();
        getrlimit(RLIMIT_FSIZE, &before);
        rlimit limit{bytes, before.rlim_max};
        signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() {
        Files::WaitForSaves();
        setrlimit(RLIMIT_FSIZE, &before);
    }

private:
    rlimit before;
};
