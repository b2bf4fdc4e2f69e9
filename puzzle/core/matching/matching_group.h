#pragma once

#include <memory>
#include <span>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/group.h"
#include "puzzle/core/turn/quest_target.h"

namespace lumora::puzzle {

// The rule of the game: a tap on a group of two or more takes it away, a tap on a bonus piece sets it off, and a lone
// piece only wiggles.

// ---- what the view sees ----

struct AnimateSingleChipResult {
  Vec2Int SlotPos;
  std::span<Component* const> ChipComponents;
};
// The pieces of a group merge into a bonus piece.
struct DestroyGroupViewResult {
  Vec2Int BonusPosition;
  std::span<const Vec2Int> ChipsPositions;
};
// A destroyed bonus piece flies to its goal.
struct CollectBonusViewResult {
  const QuestTargetBase* BonusTarget;
  Vec2Int pos;
  int32_t ChipId;
};
// A copy of a destroyed piece flies towards the goals.
struct ClonePiecesToTargetAreaViewResult {
  Vec2Int pos;
  int32_t ChipId;
};
struct CloneDropPiecesToTargetAreaViewResult {
  Vec2Int DestroyChipPosition;
  Vec2Int StartMovePosition;
  int32_t ChipId;
};
// Tells each cell what its group would leave, so that the view can mark it.
struct GroupUpdatedViewResult {
  uint32_t GroupId;
  int32_t GroupSize;
  GroupBonus Bonus;
  bool HorizontalRocket;
  Vec2Int SlotPos;
};

// ---- components ----

// A second base for components of a piece or cell: the piece may survive a tap, or is seen to go in a way of its own.
// It does not fly together with its group when that makes a bonus.
struct StaysOutOfMerge {};

// Makes its cell tappable.
class MatchingGroupComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Groups.MatchingGroupComponent");
    is.Handles<&MatchingGroupComponent::ProcessChipClickEvent>();
  }
  std::string ToString() const override {
    return Slot() && Slot()->CurrentGroup ? Slot()->CurrentGroup->ToString() : "No group";
  }

 private:
  void ProcessChipClickEvent(GameBoardResults& results, const ChipClickEvent& event);
  void ClickOnRegular(GameBoardResults& results, Group& group);
  void ClickOnBonus(GameBoardResults& results, Group& group);
  void ShowMerge(GameBoardResults& results, const Group& group);
  static bool Merges(const Match3Slot& slot);
};

// The way a rocket made from this piece's group would fly.
class ChipStorageComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Groups.ChipStorageComponent");
    is.Key<&ChipStorageComponent::RocketIsHorizontal>("RocketIsHorizontal");
  }
  bool RocketIsHorizontal = false;
  std::string ToString() const override { return RocketIsHorizontal ? "Horizontal" : "Vertical"; }
};

// Set while the cell's group is turning into a bonus piece.
class CreatingBonusFlagComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Groups.CreatingBonusFlagComponent");
    is.Key<&CreatingBonusFlagComponent::isCreating>("IsCreating");
  }
  bool IsCreating() const { return isCreating; }
  void SetIsCreating(bool creating) {
    isCreating = creating;
    GameBoard()->CreatingBonuses.Set(Slot()->Index(), creating);
  }

 private:
  Fresh<bool> isCreating = false;
};

// Reports the destruction of a bonus piece to its goal.
class CollectibleBonusViewResultComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Groups.CollectibleBonusViewResultComponent");
    is.Priority(100);
    is.Handles<&CollectibleBonusViewResultComponent::ProcessChipDestroyedEvent>();
    is.Key<&CollectibleBonusViewResultComponent::BonusTarget>("BonusTarget");
  }
  explicit CollectibleBonusViewResultComponent(std::shared_ptr<QuestTargetBase> target = nullptr)
      : BonusTarget(std::move(target)) {}

  std::shared_ptr<QuestTargetBase> BonusTarget;  // only its class matters
  void Report(GameBoardResults& results, int32_t chipId) const;

 private:
  void ProcessChipDestroyedEvent(GameBoardResults& results, const ChipDestroyedEvent& event) {
    Report(results, event.DestroyedChip ? event.DestroyedChip->ChipId : 0);
  }
};

// Lets a copy of a destroyed coloured piece fly towards the goals.
class CollectableViewResultComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Groups.CollectableViewResultComponent");
    is.Priority(100);
    is.Handles<&CollectableViewResultComponent::ProcessChipDestroyedEvent>();
    is.Key<&CollectableViewResultComponent::IsMultiplied>("IsMultiplied");
  }
  Fresh<bool> IsMultiplied = false;

 private:
  void ProcessChipDestroyedEvent(GameBoardResults& results, const ChipDestroyedEvent& event) {
    if (IsMultiplied || !event.DestroyedChip) return;
    results.AddViewResult(ClonePiecesToTargetAreaViewResult{Slot()->Pos, event.DestroyedChip->ChipId});
  }
};

}  // namespace lumora::puzzle
