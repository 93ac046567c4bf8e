#pragma once

#include <benchmark/benchmark.h>

#include <functional>
#include <string>

// Two benchmarks whose ratio we watch, such as our way against the bare library. "measure" prints a line for
// each, and fails when one costs more than it may:
//   static const Ratio ENCODING("Encoding a picture", "Encode", "EncodeBare", 1.1);
struct Ratio {
    Ratio(std::string what, std::string ours, std::string bare, double atMost);

    std::string what, ours, bare;
    double atMost;
};

// What ours takes beyond the bare way, known once the benchmarks ran.
struct Excess {
    Excess(std::string what, std::string unit, double atMost, std::function<double()> measure);

    std::string what, unit;
    double atMost;
    std::function<double()> measure;  // 0 when it was not measured
};
