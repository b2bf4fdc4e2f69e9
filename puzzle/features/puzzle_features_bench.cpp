#include <benchmark/benchmark.h>

#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

// Whole turns on an 8 x 8 board with five colours, in which large groups leave bonus pieces and these go off.
void TapsWithBonuses(benchmark::State& state) {
  BonusGame game(std::vector<std::string>(8, "RGBYPRGB"), {.moves = 1'000'000'000, .refill = true});
  game.Start();
  Match3Core& core = game.core;
  Match3Random player(1);
  for (auto _ : state) {
    const Group* group;
    Vec2Int place;
    do {
      const Match3Slot* slot = core.GameBoard().At(player.NextInt(64));
      group = slot->CurrentGroup;
      place = slot->Pos;
    } while (!group || (group->Slots.size() < 2 && group->matchingType != ChipMatching::Bonus));
    ChipClickAction tap(place);
    core.ProcessAction(tap);
    while (core.State() == CoreState::ComputingNotComplete) core.ContinueCompute();
  }
  state.SetItemsProcessed(state.iterations());
}
BENCHMARK(TapsWithBonuses)->Name("puzzle/taps with bonuses");

}  // namespace
}  // namespace lumora::puzzle
