#pragma once

#include <string>

#include "puzzle/features/obstacles/destructable_obstacle.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {

// Crate, golden ore and chest.

struct CrateDestroyedEvent : ObstacleDestroyedEvent {
  static constexpr std::string_view kName = "M3C.GameplayFeatures.Crate.CrateDestroyedEvent";
};
struct GoldenOreDestroyedEvent : ObstacleDestroyedEvent {
  static constexpr std::string_view kName = "M3C.GameplayFeatures.GoldenOre.GoldenOreDestroyedEvent";
};
struct ChestDestroyedEvent : ObstacleDestroyedEvent {
  static constexpr std::string_view kName = "M3C.GameplayFeatures.Chest.ChestDestroyedEvent";
};

// ---- what the view sees: the strength after a hit ----

struct CrateStrengthDecreaseResult {
  Vec2Int Slot;
  int32_t Strength;
  int32_t ChipId;
  std::string ToString(const ViewResult& timed) const;
};
struct GoldenOreStrengthDecreaseResult {
  Vec2Int Slot;
  int32_t Strength;
  int32_t ChipId;
  std::string ToString(const ViewResult& timed) const;
};
struct ChestStrenghtDecreaseResult {
  Vec2Int Slot;
  int32_t Strength;
  std::string ToString(const ViewResult& timed) const;
};
// Blown up out of turn. Unused in this game: the rules show the ordinary destruction.
struct DestroyCrateViewResult {
  Vec2Int Position;
};
struct DestroyGoldenOreViewResult {
  Vec2Int Position;
};

// ---- components ----

class CrateComponent : public DestructableObstacleComponent<CrateDestroyedEvent> {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Crate.CrateComponent");
    BaseObstacleComponent::Describe(is);
  }
  explicit CrateComponent(int32_t strength = 0) : DestructableObstacleComponent(strength) {}

 private:
  int32_t ChangeStateDurationForStrength(int32_t) const override { return 200; }
  void NewDecreaseResult(GameBoardResults& results, int32_t duration) override {
    results.AddViewResult(CrateStrengthDecreaseResult{Slot()->Pos, currentStrength, Chip()->ChipId}, 0, duration);
  }
};

class GoldenOreComponent : public DestructableObstacleComponent<GoldenOreDestroyedEvent> {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.GoldenOre.GoldenOreComponent");
    BaseObstacleComponent::Describe(is);
  }
  explicit GoldenOreComponent(int32_t strength = 0) : DestructableObstacleComponent(strength) {}

 private:
  int32_t ChangeStateDurationForStrength(int32_t) const override { return 200; }
  void NewDecreaseResult(GameBoardResults& results, int32_t duration) override {
    results.AddViewResult(GoldenOreStrengthDecreaseResult{Slot()->Pos, currentStrength, Chip()->ChipId}, 0, duration);
  }
};

class ChestComponent : public DestructableObstacleComponent<ChestDestroyedEvent> {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Chest.ChestComponent");
    BaseObstacleComponent::Describe(is);
  }
  explicit ChestComponent(int32_t strength = 0) : DestructableObstacleComponent(strength) {}

 private:
  int32_t ChangeStateDurationForStrength(int32_t strength) const override { return strength == 1 ? 1500 : 1000; }
  void NewDecreaseResult(GameBoardResults& results, int32_t duration) override {
    results.AddViewResult(ChestStrenghtDecreaseResult{Slot()->Pos, currentStrength}, 0, duration);
  }
};

struct ChestCollectedTarget : DestroyedTarget<ChestCollectedTarget, ChestComponent, false> {
  using DestroyedTarget::DestroyedTarget;
};
struct CrateCollectedTarget : DestroyedTarget<CrateCollectedTarget, CrateComponent, true> {
  using DestroyedTarget::DestroyedTarget;
};
struct GoldenOreCollectedTarget : DestroyedTarget<GoldenOreCollectedTarget, GoldenOreComponent, true> {
  using DestroyedTarget::DestroyedTarget;
};

}  // namespace lumora::puzzle
