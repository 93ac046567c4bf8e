#pragma once

#include <benchmark/benchmark.h>

#include <string>

// Two benchmarks whose ratio we watch, such as our way against the bare library. "measure" prints a line for
// each, and fails when one costs more than it may:
//   static const Ratio ENCODING("Encoding a picture", "Encode", "EncodeBare", 1.1);
struct Ratio {
    Ratio(std::string what, std::string ours, std::string bare, double atMost);

    std::string what, ours, bare;
    double atMost;
};
