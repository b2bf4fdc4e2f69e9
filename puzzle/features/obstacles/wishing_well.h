#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/turn/score.h"

namespace lumora::puzzle {

struct DropCollectedViewResult {
  Vec2Int DropPosition;
  bool IsChipEnchanted;
};

// A cell on which a destroyed coloured piece becomes a drop, worth the piece's score.
class WishingWellComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.WishingWell.WishingWellComponent");
    is.Priority(10);
    is.Handles<&WishingWellComponent::ProcessInit>();
    is.Handles<&WishingWellComponent::ProcessChipDestroyed>();
  }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<ScoreTotalCounterComponent>(locked); }

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent& event);
};

}  // namespace lumora::puzzle
