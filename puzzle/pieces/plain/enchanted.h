#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/view/board/chip_views.h"

// Coloured pieces that can be enchanted have two views, of which one is seen.
namespace lumora {

// Stands over a piece that is enchanted, in its place.
class EnchancedPieceView final : public IPoolable {
 public:
  puzzle::ChipMatching ColorID() const { return colorID; }
  void SetVisible(bool isVisible);
  void PlayEnchance();
  void StopEnchance();  // unused in this game

  void Describe(Fields& fields) override;
  std::string PoolKey() const override;
  void OnAddToPool(Object& poolRoot) override;
  void OnRemoveFromPool() override;

 private:
  Ref<ClipPlayer> animation;
  Ref<Animator> animator;
  puzzle::ChipMatching colorID = puzzle::ChipMatching::None;
};

void ShowEnchantment(const Ref<ChipViewContainer>& chip);  // from now on

// A piece shows its enchantment just before the line from the other cell reaches it.
class PlayEnchancedSlots final : public Animation<puzzle::EnchantedSlots> {
  void Play(const puzzle::EnchantedSlots& slots, const Cue& cue) override;
  static double CalculateDelay(const puzzle::EnchantedSlots& slots, const Cue& cue);
};

}  // namespace lumora
