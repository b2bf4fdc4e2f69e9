#include "puzzle/core/turn/generator_component.h"

#include <cstdlib>

#include "puzzle/core/board/chip_factory.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

void GeneratorComponent::ProcessInitEvent(GameBoardResults& results, const InitEvent&) {
  if (!Slot()->Chip()) results.AddEvent<GenerateNewChipEvent>(Slot(), 0);
}

// From the top down, starting with the generator's own cell.
void GeneratorComponent::FillWithEmptySlots() {
  emptySlots.clear();
  const Match3GameBoard& board = *GameBoard();
  Vec2Int top = Slot()->Pos;
  for (int y = top.Y; y >= 0; --y) {
    Match3Slot* slot = board(top.X, y);
    if (!slot) continue;
    if (!slot->Chip()) {
      emptySlots.push_back(slot);
    } else if (!slot->Chip()->HasComponent<TransparentBodyComponent>()) {
      break;
    }
  }
}

// All pieces of one filling land together, as if each fell one row more than the lowest of them.
void GeneratorComponent::ProcessGenerateNewChipEvent(GameBoardResults& results, const GenerateNewChipEvent&) {
  FillWithEmptySlots();
  if (emptySlots.empty()) return;
  Vec2Int generator = Slot()->Pos;
  Vec2Int lowest = emptySlots.back()->Pos;
  int rows = std::abs(generator.Y - lowest.Y);
  int duration = (rows * 1000 + 1000) / kRowsPerSecond;
  for (size_t i = emptySlots.size(); i-- > 0 && !Slot()->Chip();) {
    Match3Slot* target = emptySlots[i];
    IChipFactory* factory = GameBoard()->ChipFactory;
    Match3Chip* chip = factory ? factory->AddNextChipToSlot(*target, SpawnGroupIndex) : nullptr;
    if (!chip) return;  // the level has none; telling of its arrival would ask for the next one, for ever
    results.AddViewResult(GenerationResult{chip, target->Pos, generator + (target->Pos - lowest)}, 0, duration);
    results.AddEvent<InitEvent>(target, duration);
    results.AddEvent<ChipArrived>(target, duration);
  }
}

}  // namespace lumora::puzzle
