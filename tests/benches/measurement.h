#pragma once
#include <benchmark/benchmark.h>

#include <exception>
#include <functional>
#include <string>
#include <utility>

namespace lumora {

// A line of ./bench: the seconds that `measure` tells, on average of so many times, or a number of what `unit` says.
struct Measurement {
  Measurement(const std::string& name, std::function<double()> measure, int times = 1, const std::string& unit = "") {
    const auto run = [measure = std::move(measure), unit](benchmark::State& state) {
      try {
        for (auto _ : state) state.SetIterationTime(measure());
      } catch (const std::exception& error) {
        state.SkipWithError(error.what());
      }
      state.SetLabel(unit);
    };
    benchmark::RegisterBenchmark(name.c_str(), run)
        ->UseManualTime()
        ->Iterations(times)
        ->Unit(unit.empty() ? benchmark::kMillisecond : benchmark::kSecond);
  }
};

}  // namespace lumora
