#pragma once
#include <string>

#include "puzzle/animations/board/destruction.h"
#include "puzzle/core/board/vec2int.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/pieces/obstacles/tier_stack.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/effects/effects.h"

// Chests, which open over several hits.
namespace lumora {

struct ChestDestroyView final : PlainEffectView<ChestDestroyView> {
  static constexpr const char* POOL_KEY = "ChestDestroyView";
};

// What a chest looks like while it has a certain strength.
class ChestObstacleTier final : public AnimatedView {
 public:
  enum class Tier { ChestTier1, ChestTier2, ChestTier3 };  // ChestTier1: one hit is left

  static std::string Key(Tier tier);
  Tier CurrentTier() const { return currnetTier; }
  void PlayExplodeObstacle() { Play("Explode"); }
  void RaiseSorting(int order);  // above what its template says

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return Key(currnetTier); }
  void OnAddToPool(Object& poolRoot) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Tier currnetTier = Tier::ChestTier1;
  int raised = 0;
};
template <>
inline constexpr std::string_view EnumNames<ChestObstacleTier::Tier>[] = {"ChestTier1", "ChestTier2", "ChestTier3"};

// A chest takes up to three hits.
class ChestChipView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "ChestChipView";
  static constexpr int TierCount = 3;

  // The nearer a chest is to the player, the further in front it stands.
  void ConstractTiers(BehaviourPool& from, int strength, int levelHeight, puzzle::Vec2Int slot);
  void SetVisible(bool isVisible) { tiers.SetVisible(isVisible); }
  void PlayExplode();                 // was hit
  void ChangeStrenght(int strength);  // what the hit has left; 0 changes nothing
  void PlayDestroy();                 // gives the tiers back and shows how the chest breaks
  void DisposeAfterDestroy();         // gives that back, too

  void Describe(Fields&) override {}
  std::string PoolKey() const override { return POOL_KEY; }

 private:
  TierStack<ChestObstacleTier, TierCount> tiers;
  Ref<ChestDestroyView> chestDestroyView;
};

class ChestDecreaseStrengthAnimation final : public Animation<puzzle::ChestStrenghtDecreaseResult> {
  void Play(const puzzle::ChestStrenghtDecreaseResult& hit, const Cue& cue) override;
};

struct DestroyChestAnimation final : IDestroySubAnimation {
  bool CanApplyAnimationToChipView(const ChipViewContainer& chip) const override;
  void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) override;
};

}  // namespace lumora
