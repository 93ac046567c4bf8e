#pragma once

#include <gtest/gtest.h>
#include <sched.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <functional>

#include "engine/data/Disk.h"

// Does the work in a process of its own, and kills that as soon as the condition holds.
inline void KillOnce(const std::function<bool()>& condition, const std::function<void()>& work) {
    pid_t child = fork();
    if (child == 0) {
        work();
        _exit(0);
    }
    while (!condition()) sched_yield();
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

// The same in place of a certain change of the disk, counted from 1.
inline void KillAtChange(int change, const std::function<void()>& work) {
    pid_t child = fork();
    if (child == 0) {
        std::atomic<int> changes = 0;
        Disk::mayChange = [&] { return ++changes < change || kill(getpid(), SIGKILL) != 0; };
        work();
        _exit(0);
    }
    waitpid(child, nullptr, 0);
}

// The same a moment after so many reports. Gives the last report.
inline int KillAfter(int reports, useconds_t moment,
                     const std::function<void(const std::function<void(int)>& report)>& work) {
    int ends[2], last = 0;
    EXPECT_EQ(pipe(ends), 0);
    auto hear = [&] { return read(ends[0], &last, sizeof last) == sizeof last; };
    auto hasReported = [&] {
        close(ends[1]);  // this process has its own copy
        for (int heard = 0; heard < reports; heard++) EXPECT_TRUE(hear());
        usleep(moment);
        return true;
    };
    KillOnce(hasReported, [&] {
        work([&](int report) {
            if (write(ends[1], &report, sizeof report) != sizeof report) _exit(1);
        });
    });
    while (hear()) {
    }
    close(ends[0]);
    return last;
}
