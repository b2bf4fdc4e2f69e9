#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

struct CrystalBallNextStageViewResult {
  Vec2Int CrystalBallPosition, WasEnchantedFromPos;
};
struct CrystalBallRemoveViewResult {
  Vec2Int CrystalBallPosition, WasEnchantedFromPos;
  uint32_t TileDustMask;  // which neighbours hold a piece: bit 7 is the lower left one, and on column by column
};

struct CrystalBallRemovedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};

// Each enchantment and each hit brings it one stage on. After stage 3 it bursts and enchants the pieces around it.
class CrystalBallComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.CrystalBall.CrystalBallComponent");
    is.Handles<&CrystalBallComponent::ProcessEnchanted>();
    is.Handles<&CrystalBallComponent::ProcessChipDestroyAttempt>();
    is.Key<&CrystalBallComponent::Stage>("Stage");
    is.WrittenKey<&CrystalBallComponent::IsActive>("IsActive");
  }
  explicit CrystalBallComponent(int32_t stage = 0) : Stage(stage) {}

  static constexpr int32_t kBurstStage = 4;
  // Seconds until a line of light, which needs 0.86 s to the edge of the board, reaches the ball.
  static float CalculateDelay(Vec2Int ball, Vec2Int from, Vec2Int boardSize);

  int32_t Stage;
  Fresh<bool> IsActive = true;  // until it bursts

 private:
  void ProcessEnchanted(GameBoardResults& results, const EnchantedEvent& event) {
    Action(results, event.ComponentContainerFrom->Pos);
  }
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { Action(results, Slot()->Pos); }
  void Action(GameBoardResults& results, Vec2Int from);
  uint32_t EnchantChipsAround(GameBoardResults& results, float delay) const;
};

struct CrystalBallCollectedTarget
    : EventTarget<CrystalBallCollectedTarget, CrystalBallRemovedEvent, CrystalBallComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const CrystalBallRemovedEvent& event, Match3Slot& slot) {
    Add(results, 1, event.slot->Pos, 1200);
    ShowScore(results, 1, slot.Pos, 1000);
  }
};

}  // namespace lumora::puzzle
