#pragma once

#include <set>

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// A fixed piece with up to four walls. What is destroyed beside an open side counts double: a tapped group as a whole,
// any other coloured piece by itself. Each multiplier that a piece touches doubles it again.

// ---- what the view sees ----

struct ApplyMultiplierResult {
  Vec2Int Pos;
  int32_t ChipId;
};
struct MultiplierAnimationResult {
  Vec2Int Slot;
  puzzle::Side Side;
};

// How many multipliers have touched the piece.
class MultiplierFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Multiplier.MultiplierFlagComponent");
    is.Priority(900);
    is.Key<&MultiplierFlagComponent::Counter>("Counter");
  }
  Fresh<int32_t> Counter = 0;
};

// Marks the pieces that it multiplies. Once every multiplier has done so, its counter changes their score.
class MultiplierComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Multiplier.MultiplierComponent");
    is.Priority(950);
    is.Handles<&MultiplierComponent::ProcessInitEvent>();
    is.Handles<&MultiplierComponent::ProcessGroupDestroyed>();
    is.Handles<&MultiplierComponent::ProcessColorChipDestroyed>();
    is.Key<&MultiplierComponent::LeftWallActive>("LeftWallActive");
    is.Key<&MultiplierComponent::TopWallActive>("TopWallActive");
    is.Key<&MultiplierComponent::RightWallActive>("RightWallActive");
    is.Key<&MultiplierComponent::BottomWallActive>("BottomWallActive");
    is.Key<&MultiplierComponent::triggers>("triggers");
    is.Key<&MultiplierComponent::triggersColorChip>("triggersColorChip");
    is.WrittenKey<&MultiplierComponent::AnyWallActive>("AnyWallActive");
  }
  explicit MultiplierComponent(bool left = false, bool top = false, bool right = false, bool bottom = false)
      : LeftWallActive(left), TopWallActive(top), RightWallActive(right), BottomWallActive(bottom) {}

  bool LeftWallActive, TopWallActive, RightWallActive, BottomWallActive;
  bool AnyWallActive() const { return LeftWallActive || TopWallActive || RightWallActive || BottomWallActive; }
  bool WallActive(Side side) const;

  bool GetLockedComponents(ComponentTypes& locked) const override {
    return Lock<class GravityAttractorComponent, class GravityDistributorComponent, class GravityProcessorComponent,
                class GravityShadowComponent, class DestructibleChipComponent, class DestructImmediatelyChipComponent,
                class ColorPieceMatchingComponent>(locked);
  }

 private:
  void ProcessInitEvent(GameBoardResults& results, const InitEvent& event);
  void ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event);
  void ProcessColorChipDestroyed(GameBoardResults& results, const ColorChipDestroyedTriggeredEvent& event);
  void Multiply(GameBoardResults& results, Match3Chip& chip);

  GroupDestroyedSpreader triggers;
  ColorChipDestroyedSpreader triggersColorChip;
  Fresh<std::set<uint32_t>> processedMatches;  // groups that it has met
  Fresh<std::set<int32_t>> processedChips;     // pieces that went with them
};

struct MultiplierCompleteEvent : GameBoardBaseEvent {};

// Stands on the multiplier's cell and multiplies the score of the marked pieces.
class MultiplierCounterComponent : public SlotComponent {
 public:
  static constexpr int multiplyAnimationDuration = 1000;

  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Multiplier.MultiplierCounterComponent");
    is.Priority(900);
    is.Handles<&MultiplierCounterComponent::ProcessGroupDestroyed>();
    is.Handles<&MultiplierCounterComponent::ProcessColorChipDestroyed>();
  }
  static int32_t GetFinalScore(int32_t baseScore, int32_t counter) { return baseScore * counter * 2; }

 private:
  void ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event);
  void ProcessColorChipDestroyed(GameBoardResults& results, const ColorChipDestroyedTriggeredEvent& event);
  bool IsAimedHere(const GameBoardComponent* target) const;
  void Apply(GameBoardResults& results, Match3Slot& slot);
};

}  // namespace lumora::puzzle
