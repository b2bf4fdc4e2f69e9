#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/action.h"

namespace lumora::puzzle {

// Keeps its piece in its cell: it neither falls nor can it be swapped.
class ImmovableChipComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.Components.ImmovableChipComponent"); }
  bool CanApplyAction(const IAction* action) const override { return !dynamic_cast<const SwipeAction*>(action); }
  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Lock<class GravityAttractorComponent, class GravityDistributorComponent, class GravityProcessorComponent,
                class GravityShadowComponent, class GravityApplierZudaDer, class MovesAccumulator>(locked);
  }
};

// A second base for components whose piece falls, but keeps its cell when the board is shuffled.
struct StaysWhenShuffled {};

}  // namespace lumora::puzzle
