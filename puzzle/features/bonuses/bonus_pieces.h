#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/chip_matching.h"

namespace lumora::puzzle {

// The rocket clears its row or column, the bomb a disc, and the light bulb everything of one colour. A bonus goes off
// when its piece is destroyed, and hits its targets one after the other, so that the player sees a wave; a bonus that
// is hit goes off in turn.

// A cell that a bonus hits, this many milliseconds after it went off.
struct SlotTime {
  Match3Slot* Slot;
  int32_t Time;
};

// A bonus that destroys pieces.
class ChipDestroyerBonusComponent : public BonusComponent {
 public:
  virtual std::vector<SlotTime> SlotsToDestroy() = 0;

 protected:
  // Runs for each target just before it is hit.
  virtual void CustomDestroyAction(GameBoardResults& /*results*/, const SlotTime& /*target*/) {}
  void MainAction(GameBoardResults& results) override;
  // An extent as far as the board reaches: level documents may say anything.
  int OnBoard(int32_t extent) const {
    return std::clamp(extent, -1, std::max(GameBoard()->Width(), GameBoard()->Height()));
  }
  // Adds the cell at this step from the bonus, if there is one.
  void Hit(std::vector<SlotTime>& targets, int dx, int dy, int time) const;
};

// ---- rocket ----

// Turns the rocket on this cell by 90 degrees.
struct RotateRocketEvent : GameBoardBaseEvent {};

class RocketBonusComponent : public ChipDestroyerBonusComponent {
 public:
  enum class Orientation { Horizontal, Vertical };

  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.RocketBonusComponent");
    is.Key<&RocketBonusComponent::RocketOrientation>("RocketOrientation");
    BonusComponent::Describe(is);
    is.Handles<&RocketBonusComponent::ProcessRotateRocketEvent>();
  }
  explicit RocketBonusComponent(Orientation orientation = Orientation::Horizontal) : RocketOrientation(orientation) {}

  Orientation RocketOrientation;
  int32_t BonusPriority() const override { return 1; }
  std::shared_ptr<QuestTargetBase> GoalKind() const override;
  std::vector<SlotTime> SlotsToDestroy() override;

  // Queues a turn of the target's rocket if it points this way. A rocket that lies along the line that hits it is thus
  // turned across it, and clears another line.
  static void RotateIf(Orientation orientation, GameBoardResults& results, const SlotTime& target);

 protected:
  void CustomDestroyAction(GameBoardResults& results, const SlotTime& target) override {
    RotateIf(RocketOrientation, results, target);
  }

 private:
  void ProcessRotateRocketEvent(GameBoardResults& results, const RotateRocketEvent& event);
};

struct RotateRocketViewResult {
  RocketBonusComponent::Orientation CurrentRocketOrientation;
  Vec2Int RocketPosition;
};

// ---- bomb ----

class BombBonusComponent : public ChipDestroyerBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BombBonusComponent");
    is.Key<&BombBonusComponent::Extent>("Extent");
    BonusComponent::Describe(is);
  }
  explicit BombBonusComponent(int32_t extent = 0) : Extent(extent) {}

  int32_t Extent;
  int32_t BonusPriority() const override { return 2; }
  std::shared_ptr<QuestTargetBase> GoalKind() const override;
  std::vector<SlotTime> SlotsToDestroy() override;
  std::string ToString() const override { return "Extent: " + std::to_string(Extent); }

 protected:
  virtual float Delay() const { return 300; }  // ms until the blast starts
  virtual float Speed() const { return 40; }   // ms for each step away from the bomb
};

// ---- light bulb ----

// Lightning strikes all these pieces.
struct ActivateBulbBonusResult {
  Vec2Int BulbPosition;
  std::span<const Vec2Int> OtherPieces;
  const ComponentClass* BonusType;
  std::vector<const ComponentClass*> ChipComponentsTypes;
};

class BulbBonusComponent : public ChipDestroyerBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BulbBonusComponent");
    is.Key<&BulbBonusComponent::MatchingType>("MatchingType");
    BonusComponent::Describe(is);
  }
  explicit BulbBonusComponent(ChipMatching matchingType = ChipMatching::None) : MatchingType(matchingType) {}

  ChipMatching MatchingType;  // the colour it destroys
  int32_t BonusPriority() const override { return 3; }
  std::shared_ptr<QuestTargetBase> GoalKind() const override;
  std::vector<SlotTime> SlotsToDestroy() override;  // joins them to one group
  std::string ToString() const override { return "Bulb: " + std::string(puzzle::ToString(MatchingType)); }

 protected:
  void CustomDestroyAction(GameBoardResults& results, const SlotTime& target) override;
  void AddActivationResult(GameBoardResults& results) override;

 private:
  Fresh<std::vector<Vec2Int>> pieces;
};

// Marks a piece that a light bulb destroys, for the choice of sound.
class DestroyedByBulbFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Bonuses.DestroyedByBulbFlagComponent"); }
};

}  // namespace lumora::puzzle
