#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

struct MoveMagicCarpetViewResult {
  Vec2Int CarpetPosition, NewPosition;
};
struct CollectMagicCarpetViewResult {
  Vec2Int CarpetPosition;
};

struct MagicCarpetRemoved : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  Vec2Int CarpetPosition;
};

// Lies below the piece in its cell. When the piece is destroyed the carpet flies to another cell, and the next time it
// is collected.
class MagicCarpetComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.MagicCarpet.MagicCarpetComponent");
    is.Priority(100);
    is.Handles<&MagicCarpetComponent::ProcessChipDestroyedOnSlot>();
  }
  std::string ToString() const override { return std::string("isActivated: ") + (isActivated ? "True" : "False"); }

 private:
  void ProcessChipDestroyedOnSlot(GameBoardResults& results, const ChipDestroyedEvent& event);
  void FlyToAnotherSlot(GameBoardResults& results);
  Match3Slot* FindNewSlot() const;
  Match3Slot* GetInitialLandingSlot() const;
  bool SlotIsSuitable(const Match3Slot* slot) const;

  bool isActivated = false;  // it has flown
};

// ---- where carpets land ----

// The next carpet lands in this cell, once.
class MagicCarpetInitialLandingSpaceFlagComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.MagicCarpet.MagicCarpetInitialLandingSpaceFlagComponent");
  }
};

// No carpet lands in this cell, or below this piece.
class MagicCarpetNonLandingSpaceFlagComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.MagicCarpet.MagicCarpetNonLandingSpaceFlagComponent");
  }
};
class MagicCarpetNonLandingSpaceChipFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.MagicCarpet.MagicCarpetNonLandingSpaceChipFlagComponent");
  }
};

struct MagicCarpetCollectedTarget : EventTarget<MagicCarpetCollectedTarget, MagicCarpetRemoved, MagicCarpetComponent> {
  using EventTarget::EventTarget;
  void Collect(GameBoardResults& results, const MagicCarpetRemoved&, Match3Slot& slot) {
    Add(results, 1, slot.Pos, 1400);
  }
};

}  // namespace lumora::puzzle
