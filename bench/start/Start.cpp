/*
 * Measures how long two programs take from launch to exit and how much memory they peak at. Both
 * benchmarks share one routine that starts the program as a child process and waits for it. The
 * smallest peak of each goes into a shared array, which the memory comparison reads when its
 * lambda is called.
 */
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstdio>

#include "bench/Ratio.h"

extern char** environ;

static constexpr double MEGABYTES_AT_MOST = 30;
static long leastMemory[2] = {1L << 40, 1L << 40};  // in KB

// Runs a program from its start to its end and remembers how much memory it took.
static void Run(benchmark::State& state, const char* program, long& memory) {
    for (auto _ : state) {
        pid_t child = 0;
        char* arguments[] = {const_cast<char*>(program), nullptr};
        int status = 1;
        rusage used{};
        // A status other than 0 covers a failing exit code as well as an end by a signal.
        if (posix_spawn(&child, program, nullptr, nullptr, arguments, environ) ||
            wait4(child, &status, 0, &used) < 0 || status)
            return state.SkipWithError("the program did not run");
        memory = std::min(memory, used.ru_maxrss);
    }
}

static void EmptyGame(benchmark::State& state) { Run(state, EMPTY_GAME, leastMemory[0]); }
static void BareWindow(benchmark::State& state) { Run(state, BARE_WINDOW, leastMemory[1]); }
BENCHMARK(EmptyGame)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(BareWindow)->Unit(benchmark::kMillisecond)->UseRealTime();
static const Ratio START("Starting an empty game to its first frame", "EmptyGame", "BareWindow", 2);
static const Excess MEMORY("Memory of an empty game", "MB", MEGABYTES_AT_MOST, [] {
    return leastMemory[1] < 1L << 40 ? double(leastMemory[0] - leastMemory[1]) / 1024 : 0;
});
