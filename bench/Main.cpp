#include <algorithm>
#include <cstdio>
#include <map>
#include <vector>

#include "bench/Ratio.h"
#include "engine/data/Resource.h"

static std::vector<Ratio*>& Ratios() {
    static std::vector<Ratio*> ratios;
    return ratios;
}

Ratio::Ratio(std::string what, std::string ours, std::string bare, double atMost)
    : what(std::move(what)), ours(std::move(ours)), bare(std::move(bare)), atMost(atMost) {
    Ratios().push_back(this);
}

static std::vector<Excess*>& Excesses() {
    static std::vector<Excess*> excesses;
    return excesses;
}

Excess::Excess(std::string what, std::string unit, double atMost, std::function<double()> measure)
    : what(std::move(what)), unit(std::move(unit)), atMost(atMost), measure(std::move(measure)) {
    Excesses().push_back(this);
}

// Keeps the quickest repetition of each: whatever else the machine does only ever slows one down.
class Quickest : public benchmark::ConsoleReporter {
public:
    Quickest() : ConsoleReporter(OO_None) {}

    std::map<std::string, double> seconds;

    void ReportRuns(const std::vector<Run>& runs) override {
        ConsoleReporter::ReportRuns(runs);
        for (auto& run : runs) {
            if (run.run_type != Run::RT_Iteration || run.error_occurred) continue;
            double time = run.real_accumulated_time / double(run.iterations);
            auto [known, isNew] = seconds.try_emplace(run.run_name.function_name, time);
            known->second = std::min(known->second, time);
        }
    }
};

int main(int count, char** arguments) {
    std::vector<char*> all(arguments, arguments + count);
    char repeated[] = "--benchmark_repetitions=5", mixed[] = "--benchmark_enable_random_interleaving=true";
    all.insert(all.begin() + 1, {repeated, mixed});
    count = int(all.size());
    benchmark::Initialize(&count, all.data());
    Resources::SetFolder(CONTENT_FOLDER);

    Quickest times;
    benchmark::RunSpecifiedBenchmarks(&times);
    int failed = 0;
    for (Ratio* one : Ratios()) {
        if (!times.seconds.count(one->ours) || !times.seconds.count(one->bare)) continue;
        double ratio = times.seconds[one->ours] / times.seconds[one->bare];
        bool good = ratio <= one->atMost;
        failed += !good;
        std::printf("%s: %.2f times the bare way, %s %.2f\n", one->what.c_str(), ratio,
                    good ? "at most" : "MORE THAN", one->atMost);
    }
    for (Excess* one : Excesses()) {
        double excess = one->measure();
        if (excess == 0) continue;
        bool good = excess <= one->atMost;
        failed += !good;
        std::printf("%s: %.1f %s above the bare way, %s %.1f\n", one->what.c_str(), excess, one->unit.c_str(),
                    good ? "at most" : "MORE THAN", one->atMost);
    }
    return failed ? 1 : 0;
}
