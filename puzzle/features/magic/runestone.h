#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

struct RunestoneNextStageViewResult {
  Vec2Int RunestonePosition;
};
struct CollectRunestoneViewResult {
  Vec2Int RunestonePosition;
};

struct RunestoneRemovedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};

// An orange or purple stone. A hit, or in swap-and-match levels a match of its colour beside it, makes it send lines of
// light in all four directions and brings it one stage on. After stage 3 it is collected.
class RunestoneComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is);
  explicit RunestoneComponent(ChipMatching type = ChipMatching::None, int32_t stage = 0)
      : MatchingType(type), Stage(stage) {}

  ChipMatching MatchingType;
  int32_t Stage;
  std::string ToString() const override;

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event);
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event);
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { ProcessAction(results); }
  void ProcessAction(GameBoardResults& results);

  MatchDoubleEnchantedSpreader spreader;
  Fresh<bool> isActive = true;
};

struct RunestoneCollectedTarget : EventTarget<RunestoneCollectedTarget, RunestoneRemovedEvent, RunestoneComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const RunestoneRemovedEvent& event, Match3Slot& slot) {
    Add(results, 1, event.slot->Pos, 1200);
    ShowScore(results, 1, slot.Pos, 1000);
  }
};

}  // namespace lumora::puzzle
