#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <vector>

// For comparing a small case with a large one. Of whole repetitions a short one can slip between the
// machine's other work, and a long one never does. So each iteration counts with its own quickest time:
//
//   static QuickestTimes times;  // lasts through the repetitions, whose nth iterations do the same work
//   for (size_t frame = 0; auto _ : state) times.Take(state, frame++, [&] { loop.Step(1 / 60.0f); });
//
// The benchmark needs UseManualTime and a fixed number of iterations.
class QuickestTimes {
public:
    template <class Work>
    void Take(benchmark::State& state, size_t iteration, const Work& work) {
        auto start = std::chrono::steady_clock::now();
        work();
        double took = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        if (iteration == seconds.size()) seconds.push_back(took);
        seconds[iteration] = std::min(seconds[iteration], took);
        state.SetIterationTime(seconds[iteration]);
    }

private:
    std::vector<double> seconds;
};
