#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/matching/group.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

struct RadioActivatedViewResult {
  Vec2Int RadioPosition;
  int32_t ChipId;
};

struct RadioActivatedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t ChipId = 0;
};

// Plays a note whenever it is hit or a tap group goes beside it. Nothing destroys it.
class RadioComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Radio.RadioComponent");
    is.Handles<&RadioComponent::ProcessInit>();
    is.Handles<&RadioComponent::ProcessGroupDestroyed>();
    is.Handles<&RadioComponent::ProcessChipDestroyAttempt>();
  }

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { ActivateRadio(results); }
  void ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event) {
    if (cachedGroup->Change(event.InnerEvent->Group)) ActivateRadio(results);
  }
  void ActivateRadio(GameBoardResults& results) {
    results.AddEvent<RadioActivatedEvent>(Slot(), 0, Chip()->ChipId);
    results.AddViewResult(RadioActivatedViewResult{Slot()->Pos, Chip()->ChipId}, 0, 50);
  }

  GroupDestroyedSpreader triggers;
  Fresh<GroupRef> cachedGroup;  // a group that touches several sides plays one note
};

struct RadioNoteCollectedTarget : EventTarget<RadioNoteCollectedTarget, RadioActivatedEvent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const RadioActivatedEvent& event, Match3Slot&) {
    Add(results, 1, event.slot->Pos, 0, event.ChipId);
  }
};

}  // namespace lumora::puzzle
