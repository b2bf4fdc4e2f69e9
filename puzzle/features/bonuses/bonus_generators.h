#pragma once

#include <memory>
#include <string>

#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/group.h"
#include "puzzle/features/bonuses/bonus_pieces.h"

namespace lumora::puzzle {

// A new bonus piece appears.
struct BonusGenerationResult {
  const Match3Chip* Chip;
  Vec2Int Coords;
  Vec2Int GeneratorCoords;
  std::string ToString(const ViewResult& timed) const;
};

// How bonus pieces come into play: a generator waits on a cell until the piece there is gone, puts the new one in its
// place, and goes.
class BonusGeneratorComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Priority(1000);
    is.Handles<&BonusGeneratorComponent::ProcessChipCompletelyDestroyedEvent>();
    is.Key<&BonusGeneratorComponent::ActivateAfterCreation>("ActivateAfterCreation");
    is.Key<&BonusGeneratorComponent::ComponentThatStartedGeneration>("ComponentThatStartedGeneration");
    is.Key<&BonusGeneratorComponent::Time>("Time");
  }
  BonusGeneratorComponent() = default;
  BonusGeneratorComponent(const BonusGeneratorComponent& other) : SlotComponent(other) {}  // its settings start anew

  bool ActivateAfterCreation = false;  // the new piece goes off, this many ms later
  int32_t Time = 0;
  std::unique_ptr<Component> ComponentThatStartedGeneration;  // given to the new piece, if any

  // Takes what it needs to know from the tapped group.
  virtual void Init(const Group& /*group*/) {}

 protected:
  // Gives the new piece its bonus.
  virtual void DecorateChip(Match3Chip& chip) = 0;

 private:
  void ProcessChipCompletelyDestroyedEvent(GameBoardResults& results, const ChipCompletelyDestroyed& event);
};

// Gives a piece what every bonus piece has beside its bonus.
void MakeBonusPiece(Match3Chip& chip);

class RocketBonusGeneratorComponent : public BonusGeneratorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.RocketBonusGeneratorComponent");
    BonusGeneratorComponent::Describe(is);
  }
  // The way that the group shows.
  void Init(const Group& group) override;

 protected:
  void DecorateChip(Match3Chip& chip) override { chip.AddComponent<RocketBonusComponent>(*calculatedOrientation); }

 private:
  Fresh<RocketBonusComponent::Orientation> calculatedOrientation;
};

class RandomRocketBonusGeneratorComponent : public BonusGeneratorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.RandomRocketBonusGeneratorComponent");
    BonusGeneratorComponent::Describe(is);
  }

 protected:
  void DecorateChip(Match3Chip& chip) override;
};

class BombGeneratorComponent : public BonusGeneratorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.BombGeneratorComponent");
    BonusGeneratorComponent::Describe(is);
  }

 protected:
  void DecorateChip(Match3Chip& chip) override {
    chip.AddComponent<BombBonusComponent>(GameBoard()->Constants.BombExplosionSize);
  }
};

// Leaves a light bulb of the group's colour.
class ColorBombGeneratorComponent : public BonusGeneratorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.ColorBombGeneratorComponent");
    BonusGeneratorComponent::Describe(is);
  }
  void Init(const Group& group) override { matchingType = group.matchingType; }

 protected:
  void DecorateChip(Match3Chip& chip) override { chip.AddComponent<BulbBonusComponent>(matchingType); }

 private:
  ChipMatching matchingType = ChipMatching::None;
};

// Leaves a copy of a given bonus.
class SimpleBonusGenerator : public BonusGeneratorComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Bonuses.SimpleBonusGenerator");
    BonusGeneratorComponent::Describe(is);
    is.ReadKey<&SimpleBonusGenerator::bonus>("bonus");
  }
  explicit SimpleBonusGenerator(std::unique_ptr<Component> bonus = nullptr) : bonus(std::move(bonus)) {}
  SimpleBonusGenerator(const SimpleBonusGenerator& other)
      : BonusGeneratorComponent(other), bonus(other.bonus ? other.bonus->Clone() : nullptr) {}

 protected:
  void DecorateChip(Match3Chip& chip) override {
    if (bonus) chip.AddComponent(bonus->Clone());
  }

 private:
  std::unique_ptr<Component> bonus;
};

}  // namespace lumora::puzzle
