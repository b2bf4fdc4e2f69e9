#include <benchmark/benchmark.h>

#include <algorithm>

#include "engine/native/test_card/test_card.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/level_builder.h"
#include "puzzle/pieces/testing.h"

namespace lumora {
namespace {

// The largest board, played without a pause, so that something bursts, falls or flies in every frame.
void Playing(benchmark::State& state) {
  auto level = puzzle::GenerateTestLevel("CratesLevel", 3);
  level->LimitationSetting.LimitValue = 100000;
  level->QuestTargets = {std::make_shared<puzzle::ColorPieceCollectedTarget>(100000, puzzle::ChipMatching::Green)};
  for (int x : {5, 6}) puzzle::GameBoardHelper::TurnPieceIntoBomb(*level->Slots(x, 4));
  TestBoard board = TestBoard::WithContent(std::move(level), TestBoard::GameAnimations);
  board.world.Use<Drawing>().display = TestCard::Screen({1080, 1920});
  board.Rest();

  std::vector<double> frames;
  int taps = 0;
  for (auto _ : state) {
    const std::clock_t start = std::clock();  // what other programs take does not count
    if (!board.controller->CoreIsBusy()) {
      const Vec2Int cell = taps == 0 ? Vec2Int{5, 4} : Vec2Int{taps * 7 % 12, taps * 5 % 9};
      board.Field().ActionApplied.Fire(std::make_shared<puzzle::ChipClickAction>(cell));
      ++taps;
    }
    board.Step();
    frames.push_back(1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
  }
  std::ranges::sort(frames);
  state.SetLabel("99 % of the frames within " + std::to_string(frames[frames.size() * 99 / 100]) + " ms; " +
                 std::to_string(taps) + " taps");
}
BENCHMARK(Playing)->Name("board/playing")->Unit(benchmark::kMillisecond)->Iterations(6000);

}  // namespace
}  // namespace lumora
