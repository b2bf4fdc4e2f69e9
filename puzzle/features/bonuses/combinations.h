#pragma once

#include <memory>
#include <vector>

#include "puzzle/features/bonuses/bonus_generators.h"
#include "puzzle/features/bonuses/bonus_pieces.h"

namespace lumora::puzzle {

// What touching bonus pieces become when they are tapped together. A combination goes off in the moment it is made.

// Two bombs: a larger blast.
class BombPlusBombBonusComponent : public BombBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    BombBonusComponent::Describe(is);
    is.Named("M3C.GameplayFeatures.Bonuses.BombPlusBombBonusComponent");
  }
  using BombBonusComponent::BombBonusComponent;
  std::shared_ptr<QuestTargetBase> GoalKind() const override;

 protected:
  float Delay() const override { return 1000; }
  float Speed() const override { return 28.571428f; }
};

// A bomb and rockets: bands of rows, columns or both.
class BombPlusRocketBonusComponent : public ChipDestroyerBonusComponent {
 public:
  enum class Orientation { None, Horizontal, Vertical, Both };

  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BombPlusRocketBonusComponent");
    is.Key<&BombPlusRocketBonusComponent::Orientations>("Orientations");
    BonusComponent::Describe(is);
    is.ReadKey<&BombPlusRocketBonusComponent::extent>("extent");
  }
  explicit BombPlusRocketBonusComponent(int32_t extent = 0, Orientation orientations = Orientation::None)
      : Orientations(orientations), extent(extent) {}

  Orientation Orientations;
  std::shared_ptr<QuestTargetBase> GoalKind() const override;
  std::vector<SlotTime> SlotsToDestroy() override;

 protected:
  void CustomDestroyAction(GameBoardResults& results, const SlotTime& target) override;
  void AddActivationResult(GameBoardResults& results) override;

 private:
  bool Has(Orientation band) const { return int(Orientations) & int(band); }
  int32_t extent;  // rows or columns on each side of the middle one
};

struct ActivateBombPlusRocketBonusViewResult {
  const ComponentClass* BonusType;
  int32_t Extent;
  Vec2Int BonusPosition;
  BombPlusRocketBonusComponent::Orientation Orientations;
  std::vector<const ComponentClass*> ChipComponentsTypes;
};

// Two rockets: a cross.
class RocketPlusRocketBonusComponent : public ChipDestroyerBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.RocketPlusRocketBonusComponent");
    BonusComponent::Describe(is);
    is.ReadKey<&RocketPlusRocketBonusComponent::extent>("extent");
  }
  explicit RocketPlusRocketBonusComponent(int32_t extent = 0) : extent(extent) {}

  std::shared_ptr<QuestTargetBase> GoalKind() const override;
  std::vector<SlotTime> SlotsToDestroy() override;
  // How many steps the cross takes to a cell.
  static int CalculateTime(Vec2Int cell, Vec2Int origin);

 protected:
  void CustomDestroyAction(GameBoardResults& results, const SlotTime& target) override;

 private:
  int32_t extent;
};

// Two light bulbs: the whole board.
class BulbPlusBulbComponent : public ChipDestroyerBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BulbPlusBulbComponent");
    is.Key<&BulbPlusBulbComponent::MatchingType1>("MatchingType1");
    is.Key<&BulbPlusBulbComponent::MatchingType2>("MatchingType2");
    BonusComponent::Describe(is);
  }
  explicit BulbPlusBulbComponent(ChipMatching first = ChipMatching::None, ChipMatching second = ChipMatching::None)
      : MatchingType1(first), MatchingType2(second) {}

  ChipMatching MatchingType1, MatchingType2;  // of the two bulbs, for the view
  std::shared_ptr<QuestTargetBase> GoalKind() const override;
  std::vector<SlotTime> SlotsToDestroy() override;
};

// ---- a light bulb and another bonus: every piece of the bulb's colour becomes that bonus, and goes off ----

class ChipReplacerWithBonusComponent : public BonusComponent {
 public:
  virtual std::vector<SlotTime> SlotsToReplace() = 0;

 protected:
  virtual std::unique_ptr<BonusGeneratorComponent> MakeGenerator() const = 0;
  void MainAction(GameBoardResults& results) override;
};

class ColorReplacerWithBonusComponent : public ChipReplacerWithBonusComponent {
 public:
  explicit ColorReplacerWithBonusComponent(ChipMatching matchingType) : MatchingType(matchingType) {}
  static void Describe(ComponentClass& is) {
    is.Key<&ColorReplacerWithBonusComponent::MatchingType>("MatchingType");
    BonusComponent::Describe(is);
  }

  ChipMatching MatchingType;  // the colour whose pieces are replaced
  std::vector<SlotTime> SlotsToReplace() override;

 protected:
  void AddActivationResult(GameBoardResults& results) override;

 private:
  Fresh<std::vector<Vec2Int>> pieces;
};

class BulbPlusBombComponent : public ColorReplacerWithBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BulbPlusBombComponent");
    ColorReplacerWithBonusComponent::Describe(is);
  }
  explicit BulbPlusBombComponent(ChipMatching matchingType = ChipMatching::None)
      : ColorReplacerWithBonusComponent(matchingType) {}
  std::shared_ptr<QuestTargetBase> GoalKind() const override;

 protected:
  std::unique_ptr<BonusGeneratorComponent> MakeGenerator() const override { return Make<BombGeneratorComponent>(); }
};

class BulbPlusRocketComponent : public ColorReplacerWithBonusComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BulbPlusRocketComponent");
    ColorReplacerWithBonusComponent::Describe(is);
  }
  explicit BulbPlusRocketComponent(ChipMatching matchingType = ChipMatching::None)
      : ColorReplacerWithBonusComponent(matchingType) {}
  std::shared_ptr<QuestTargetBase> GoalKind() const override;

 protected:
  std::unique_ptr<BonusGeneratorComponent> MakeGenerator() const override {
    return Make<RandomRocketBonusGeneratorComponent>();
  }
};

// Marks a piece that is going to be replaced, for the choice of sound.
class ReplaceByBulbFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("M3C.GameplayFeatures.Bonuses.ReplaceByBulbFlagComponent"); }
};

// Marks the bonus piece that took its place.
class ChipReplacedByBonusFlagComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.ChipReplacedByBonusFlagComponent");
    is.Key<&ChipReplacedByBonusFlagComponent::ReasonComponent>("ReasonComponent");
  }
  explicit ChipReplacedByBonusFlagComponent(std::unique_ptr<Component> reason = nullptr)
      : ReasonComponent(std::move(reason)) {}
  ChipReplacedByBonusFlagComponent(const ChipReplacedByBonusFlagComponent& other)
      : ChipComponent(other), ReasonComponent(other.ReasonComponent ? other.ReasonComponent->Clone() : nullptr) {}

  std::unique_ptr<Component> ReasonComponent;  // a copy of the combination that did it
};

}  // namespace lumora::puzzle
