#pragma once

#include <benchmark/benchmark.h>

// For what is measured in a window, up to the moment when it is seen. Where there is no display, Xvfb serves
// as one until the program ends. False, with the benchmark marked as failed, when that is missing too.
bool HasDisplay(benchmark::State& state);
