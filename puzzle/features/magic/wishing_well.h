/*
 * Ties the well, its drop event and its goal together. The well sits on the slot and not on the
 * piece, so it acts on whichever piece is destroyed there. Its handler adds a DropCollectedEvent
 * with the score, and the goal adds up those numbers.
 */
#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

struct DropCollectedViewResult {
  Vec2Int DropPosition;
  bool IsChipEnchanted;
};

struct DropCollectedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t Score;
};

// A cell on which a destroyed coloured piece becomes a drop, worth the piece's score.
class WishingWellComponent : public SlotComponent, public StaysOutOfMerge {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.WishingWell.WishingWellComponent");
    is.Priority(10);
    is.Handles<&WishingWellComponent::ProcessChipDestroyed>();
  }
  bool GetLockedComponents(ComponentTypes& locked) const override { return Lock<ScoreTotalCounterComponent>(locked); }

 private:
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent& event);
};

struct WishingWellDropCollectedTarget : EventTarget<WishingWellDropCollectedTarget, DropCollectedEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const DropCollectedEvent& event, Match3Slot& slot) {
    // Adds the score and not 1: a single drop worth 3 brings the goal 3 forward.
    Add(results, event.Score, event.slot->Pos, 1800);
    ShowScore(results, event.Score, slot.Pos, 1300);
  }
};

}  // namespace lumora::puzzle
