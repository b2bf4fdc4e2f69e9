#pragma once

#include <string>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// Asks a generator cell to fill the column below it.
struct GenerateNewChipEvent : GameBoardBaseEvent {};

// A new piece drops in: from where it would have stood above the board to the cell it lands in.
struct GenerationResult {
  const Match3Chip* Chip;
  Vec2Int Coords;
  Vec2Int GeneratorCoords;
  std::string ToString(const ViewResult& timed) const;
};

// Fills the empty cells of its column, down to the first piece that lets nothing through.
class GeneratorComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipGeneration.GeneratorComponent");
    is.Priority(900);
    is.Handles<&GeneratorComponent::ProcessInitEvent>();
    is.Handles<&GeneratorComponent::ProcessGenerateNewChipEvent>();
    is.Key<&GeneratorComponent::SpawnGroupIndex>("SpawnGroupIndex");
  }

  int32_t SpawnGroupIndex = 0;  // the rules for its pieces

 private:
  void ProcessInitEvent(GameBoardResults& results, const InitEvent& event);
  void ProcessGenerateNewChipEvent(GameBoardResults& results, const GenerateNewChipEvent& event);
  void FillWithEmptySlots();

  std::vector<Match3Slot*> emptySlots;
};

// A piece that adds something elsewhere on the board once everything has come to rest.
class GeneratorPieceComponent : public ChipComponent {
 public:
  virtual void StartGeneration(GameBoardResults& results) = 0;
};

}  // namespace lumora::puzzle
