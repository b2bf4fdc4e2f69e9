#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <optional>
#include <vector>

#include "puzzle/level/sources/level_source.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {
namespace {

// Games of the levels that players get, from the first to the last and round again, each with a new seed.
class Games {
 public:
  Games(int first, int last) {
    for (int number = first; number <= last; ++number)
      levels.emplace_back(fmt::format("content/levels/level_{:02}.json", number));
  }
  Game& Next() {
    ++seed;
    return game.emplace(levels[size_t(seed) % levels.size()].Make(seed), seed);
  }

 private:
  std::vector<LevelSource> levels;
  std::optional<Game> game;
  int32_t seed = 0;
};

// What `puzzle simulate` counts: the player's choice and the whole turn, with new pieces, groups and all results.
void Tap(benchmark::State& state, int first, int last) {
  Games games(first, last);
  Game* game = &games.Next();
  for (auto _ : state) {
    while (game->IsOver()) {
      state.PauseTiming();
      game = &games.Next();
      state.ResumeTiming();
    }
    if (!game->Tap(GreedyPlayer(*game))) return state.SkipWithError("the tap was refused");
  }
}
BENCHMARK_CAPTURE(Tap, all, 1, 12)->Name("puzzle/tap")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Tap, bonuses, 8, 8)->Name("puzzle/tap_on_level_08")->Unit(benchmark::kMicrosecond);

// What comes before the first tap: the last game is dropped, a document read and its board filled.
void LevelStart(benchmark::State& state) {
  Games games(1, 12);
  for (auto _ : state) games.Next();
}
BENCHMARK(LevelStart)->Name("puzzle/level_start")->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace lumora::puzzle
