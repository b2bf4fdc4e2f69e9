#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

struct MobileBlockerDestroyedViewResult {
  Vec2Int Position;
  int32_t ChipId;
};

// A ticket: it falls, matches nothing, and goes with the first tap group beside it or the first hit.
class MobileBlockerComponent : public ChipComponent, public StaysWhenShuffled {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.MobileBlocker.MobileBlockerComponent");
    is.Handles<&MobileBlockerComponent::ProcessGroupDestroyed>();
    is.Handles<&MobileBlockerComponent::ProcessChipArrived>();
    is.Handles<&MobileBlockerComponent::ProcessInit>();
    is.Handles<&MobileBlockerComponent::ProcessChipDestroyed>();
  }

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
  void ProcessChipArrived(GameBoardResults&, const ChipArrived&) { triggers.Spread(*this); }
  void ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent&) {
    results.AddEvent<ChipDestroyAttempt>(Slot(), 0);
  }
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent&) {
    triggers.Clear();
    results.AddViewResult(MobileBlockerDestroyedViewResult{Slot()->Pos, Chip()->ChipId});
  }

  GroupDestroyedSpreader triggers;
};

// A piece with it answers a lone tap like a coloured one.
class PressInteractionFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.MobileBlocker.PressInteractionFlagComponent");
  }
};

struct TicketCollectedTarget : DestroyedTarget<TicketCollectedTarget, MobileBlockerComponent, true> {
  using DestroyedTarget::DestroyedTarget;
};

}  // namespace lumora::puzzle
