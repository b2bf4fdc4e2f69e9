#include <benchmark/benchmark.h>

#include "puzzle/core/testing.h"

namespace lumora::puzzle {
namespace {

// Whole turns on an 8 x 8 board with five colours: from the tap until the core waits for input again, refill, groups
// and all view results included.
void Taps(benchmark::State& state) {
  TestGame game(std::vector<std::string>(8, "RGBYPRGB"),
                {.moves = 1'000'000'000,
                 .refill = true,
                 .targets = {std::make_shared<ColorPieceCollectedTarget>(2'000'000'000, ChipMatching::Red)}});
  game.Start();
  Match3Core& core = game.core;
  Match3Random player(1);
  int64_t results = 0;
  for (auto _ : state) {
    // A random group of two or more.
    const Match3Slot* slot;
    do slot = core.GameBoard().At(player.NextInt(64));
    while (!slot->CurrentGroup || slot->CurrentGroup->Slots.size() < 2);
    ChipClickAction tap(slot->Pos);
    const GameBoardResults* phase = core.ProcessAction(tap);
    results += int64_t(phase->GetViewResults().size());
    while (core.State() == CoreState::ComputingNotComplete) {
      results += int64_t(core.ContinueCompute()->GetViewResults().size());
    }
  }
  state.SetItemsProcessed(state.iterations());
  state.counters["results/tap"] = double(results) / double(state.iterations());
}
BENCHMARK(Taps)->Name("puzzle/taps");

}  // namespace
}  // namespace lumora::puzzle
