#pragma once

#include <memory>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// ---- what the view sees ----

struct MagicMirrorActivateViewResult {
  Vec2Int MirrorPosition;
  int32_t Strength;
  ChipMatching Target;
};
struct MagicMirrorChangeTargetViewResult {
  Vec2Int MirrorPosition;
  ChipMatching NewTarget;
  int32_t Strength;
};
struct MagicMirrorDestroyedViewResult {
  Vec2Int MirrorPosition;
};
struct TransferMagicMirrorEnergyBoltViewResult {
  Vec2Int FromPosition, ToPosition;
};

struct ActivateMagicMirrorEvent : GameBoardBaseEvent {};

struct MagicMirrorRemovedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};

class MagicMirrorComponent;

// What the mirrors of a board know together.
struct MirrorsShareInfo {
  std::vector<MagicMirrorComponent*> AllMirrors;              // that are not broken
  std::vector<ChipMatching> CheckedPossibleTargets;           // every colour that was ever seen on the board
  int32_t GetSmallestOrder(int32_t above = INT32_MIN) const;  // the greatest number there is when none is left
};

// Shows a colour. A hit, or in swap-and-match levels a match of this colour beside it, costs it one strength and makes
// it show another. When the last mirror of an order breaks, those of the next order wake up.
class MagicMirrorComponent : public ChipComponent {
 public:
  static constexpr int kEnergyBoltDuration = 1200;

  static void Describe(ComponentClass& is);
  explicit MagicMirrorComponent(int32_t strength = 0, int32_t mirrorOrder = 0,
                                ChipMatching initialTarget = ChipMatching::None)
      : Strength(strength), MirrorOrder(mirrorOrder), InitialTarget(initialTarget) {}
  ~MagicMirrorComponent() override { LeaveOthers(); }

  int32_t Strength;
  int32_t MirrorOrder;
  ChipMatching InitialTarget;  // None: a random one
  bool IsActive() const { return isActive; }
  ChipMatching CurrentTarget() const { return currentTarget; }

 private:
  void ProcessInit(GameBoardResults& results, const InitEvent& event);
  void ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event);
  void ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event);
  void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) { Process(results); }
  void ProcessActivate(GameBoardResults& results, const ActivateMagicMirrorEvent&) { ActivateMirror(results); }
  void ProcessChipDestroyed(GameBoardResults&, const ChipDestroyedEvent&) { LeaveOthers(); }  // even if it is unbroken

  void InitShareInfo();
  void ActivateMirror(GameBoardResults& results);
  void Process(GameBoardResults& results);
  void Break(GameBoardResults& results);
  void LeaveOthers();
  bool IsTarget(const Match3Slot& slot) const;
  ChipMatching GetRandomElement();
  bool CheckPiece(ChipMatching colour);

  MatchDoubleEnchantedSpreader spreader;
  Fresh<ChipMatching> currentTarget = ChipMatching::None;
  Fresh<bool> isActive = false;
  Fresh<std::shared_ptr<MirrorsShareInfo>> mirrorsShareInfo;
};

struct MagicMirrorCollectedTarget
    : EventTarget<MagicMirrorCollectedTarget, MagicMirrorRemovedEvent, MagicMirrorComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const MagicMirrorRemovedEvent& event, Match3Slot& slot) {
    Add(results, 1, event.slot->Pos, 1600);
    ShowScore(results, 1, slot.Pos, 1600);
  }
};

}  // namespace lumora::puzzle
