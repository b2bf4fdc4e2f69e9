#pragma once

#include <utility>
#include <vector>

#include "puzzle/core/board/board.h"

namespace lumora::puzzle {

class ChipGenerationStep;

// Makes the pieces of a level by its generation rules.
class IChipFactory {
 public:
  virtual ~IChipFactory() = default;
  virtual bool HasRulesForNewPieces() const { return true; }
  // Puts the next piece of the refill into the cell and returns it; null when the level has no rules for new pieces.
  // The spawn group is that of the generator which asks.
  virtual Match3Chip* AddNextChipToSlot(Match3Slot& slot, int spawnGroup) = 0;
  // Fills a cell at the start of the level.
  virtual void SetComponentsToSlot(Match3Slot& slot, ChipGenerationStep& step) = 0;
  virtual bool HasSpawnGroups() const { return true; }  // without, nothing need be counted for a refill
  // Decides the pieces of the coming refill: for each spawn group, in the order it was met, how many are needed.
  virtual void PregenerateAndShuffleChips(const std::vector<std::pair<int, int>>& countsBySpawnGroup) = 0;
};

}  // namespace lumora::puzzle
