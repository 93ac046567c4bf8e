/*
 * Runs the benchmarks and turns the limits in the Ratio and Excess objects into an exit status.
 * main lists the benchmarks that the command line selects, joins those that a Ratio compares into
 * groups, and starts this same program once for each group with a filter for its names. A process
 * that finds a single group measures it itself and checks the limits. The parent only collects the
 * statuses of its children.
 */
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <map>
#include <set>
#include <sstream>
#include <vector>

#include "bench/Ratio.h"
#include "engine/core/Memory.h"
#include "engine/data/Resource.h"

// The Ratio objects are statics of several source files, whose constructors run in no fixed order
// between files. A list made at its first use is there for whichever comes first. It holds
// addresses, so a Ratio has to stay where it was constructed.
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
    bool anyError = false;

    void ReportRuns(const std::vector<Run>& runs) override {
        ConsoleReporter::ReportRuns(runs);
        for (auto& run : runs) {
            anyError |= run.error_occurred;
            // Aggregates such as the mean of the repetitions arrive here too, with another run
            // type, and must not pass for a measured time.
            if (run.run_type != Run::RT_Iteration || run.error_occurred) continue;
            // The accumulated time covers all iterations of a run: 0.5 s over 1,000 iterations
            // counts as 0.0005 s.
            double time = run.real_accumulated_time / double(run.iterations);
            auto [known, isNew] = seconds.try_emplace(run.run_name.function_name, time);
            known->second = std::min(known->second, time);
        }
    }
};

using Arguments = std::vector<std::string>;
using Group = std::set<std::string>;  // of benchmarks that are compared with each other

// The pointers lead into the given strings, so they hold only while the arguments live unchanged.
// The null at the end is what a spawned program's argument list needs.
static std::vector<char*> Pointers(Arguments& arguments) {
    std::vector<char*> pointers;
    for (auto& argument : arguments) pointers.push_back(argument.data());
    pointers.push_back(nullptr);
    return pointers;
}

// What the command line says comes later, and so holds over ours.
static void Configure(Arguments arguments, const Arguments& ours) {
    arguments.insert(arguments.begin() + 1, ours.begin(), ours.end());
    int count = int(arguments.size());
    benchmark::Initialize(&count, Pointers(arguments).data());
}

static std::vector<Group> ChosenGroups(const Arguments& arguments) {
    Configure(arguments, {"--benchmark_list_tests=true"});
    std::stringstream list;
    benchmark::ConsoleReporter lister;
    lister.SetOutputStream(&list);
    benchmark::RunSpecifiedBenchmarks(&lister);

    std::vector<Group> groups;
    auto groupOf = [&](const std::string& name) {
        return std::ranges::find_if(groups, [&](const Group& group) { return group.contains(name); });
    };
    // A listed name may carry settings after a slash: "Boxes/iterations:1/repeats:20" counts as
    // "Boxes". Without a slash the whole line is the name.
    for (std::string line; std::getline(list, line);)
        if (auto name = line.substr(0, line.find('/')); groupOf(name) == groups.end())
            groups.push_back({name});
    for (Ratio* ratio : Ratios()) {
        auto ours = groupOf(ratio->ours), bare = groupOf(ratio->bare);
        // Both sides may be in one group already, through an earlier Ratio. Going on would then
        // erase that very group.
        if (ours == groups.end() || bare == groups.end() || ours == bare) continue;
        ours->merge(*bare);
        groups.erase(bare);
    }
    return groups;
}

static bool HoldsHere(const Arguments& arguments) {
    Configure(arguments, {"--benchmark_list_tests=false", "--benchmark_repetitions=5",
                          "--benchmark_enable_random_interleaving=true"});
    Resources::SetFolder(CONTENT_FOLDER);
    Quickest times;
    benchmark::RunSpecifiedBenchmarks(&times);
    int failed = times.anyError;
    for (Ratio* one : Ratios()) {
        // A side that was filtered out or failed has no time. Without this check, operator[] would
        // add a 0 for it and the ratio would mean nothing.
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
        std::printf("%s: %.2f %s above the bare way, %s %.2f\n", one->what.c_str(), excess, one->unit.c_str(),
                    good ? "at most" : "MORE THAN", one->atMost);
    }
    return failed == 0;
}

static bool HoldsInNewProcess(Arguments arguments, const std::string& names) {
    // The anchors keep names apart that begin alike: ^(Boxes)(/|$) matches "Boxes/iterations:1"
    // but not "BoxesBare". As the last argument, it holds over a filter given earlier.
    arguments.push_back("--benchmark_filter=^(" + names + ")(/|$)");
    pid_t child = 0;
    int status = 1;
    if (posix_spawn(&child, "/proc/self/exe", nullptr, nullptr, Pointers(arguments).data(), environ))
        return false;
    // A status of 0 means an exit with code 0, so a child that was killed by a signal counts as
    // failed too.
    return waitpid(child, &status, 0) == child && status == 0;
}

// Each group gets a process of its own. In a shared one its figure would depend on what ran before: on the
// holes in the heap, on threads and singletons that were left, and on the memory that was once in use.
int main(int count, char** words) {
    Memory::KeepPicturesApart();
    Arguments arguments(words, words + count);
    auto groups = ChosenGroups(arguments);
    if (groups.empty()) return 1;
    // This also ends the spawning: a child's filter leaves it one group, which it measures here.
    if (groups.size() == 1) return HoldsHere(arguments) ? 0 : 1;

    std::vector<std::string> failed;
    for (const Group& group : groups) {
        std::string names;
        for (auto& name : group) names += (names.empty() ? "" : "|") + name;
        if (!HoldsInNewProcess(arguments, names)) failed.push_back(names);
    }
    std::printf("\n%zu of %zu measurements hold.\n", groups.size() - failed.size(), groups.size());
    for (auto& names : failed) std::printf("FAILED: %s\n", names.c_str());
    return failed.empty() ? 0 : 1;
}
