// How long the computer takes to plan its game, while the dice scene is set up: for every seed that the game can draw.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <numeric>

#include "modules/dice_game/opponents/intelligent_enemy_ai.h"

namespace lumora::yatzy {
namespace {

constexpr int Seeds = 10000;

// Each seed's best of a few tries, so that another program's turn on the processor does not count.
const std::vector<double>& SecondsOfAllSeeds() {
  static const std::vector<double> all = [] {
    const Patterns patterns = GetPatterns();
    std::vector<double> seconds(Seeds, 1);
    for (int round = 0; round < 3; ++round)
      for (int seed = 0; seed < Seeds; ++seed) {
        const auto start = std::chrono::steady_clock::now();
        IntelligentEnemyAI opponent(230, 10, patterns, seed);
        benchmark::DoNotOptimize(opponent.GetNextTurn());
        const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
        seconds[static_cast<size_t>(seed)] = std::min(seconds[static_cast<size_t>(seed)], took.count());
      }
    return seconds;
  }();
  return all;
}

void PlanMean(benchmark::State& state) {
  const auto& all = SecondsOfAllSeeds();
  for (auto _ : state) state.SetIterationTime(std::accumulate(all.begin(), all.end(), 0.0) / Seeds);
}
BENCHMARK(PlanMean)->Name("dice/plan_mean")->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

void PlanSlowest(benchmark::State& state) {
  for (auto _ : state) state.SetIterationTime(std::ranges::max(SecondsOfAllSeeds()));
}
BENCHMARK(PlanSlowest)->Name("dice/plan_slowest")->Unit(benchmark::kMillisecond)->Iterations(1)->UseManualTime();

}  // namespace
}  // namespace lumora::yatzy
