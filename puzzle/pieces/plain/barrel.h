#pragma once
#include "puzzle/animations/board/destruction.h"
#include "puzzle/features/harvest/barrel.h"
#include "puzzle/view/board/chip_views.h"

// Barrels, and the fruit that comes out of them.
namespace lumora {

// A barrel with a fruit in it.
class BarrelPieceView final : public RegularPieceView {
 public:
  BarrelPieceView() { colorID = puzzle::ChipMatching::Barrel; }
  void PlayResting();
  void PlayExplode();
  bool isMerging = false;  // on its way to the barrel that becomes the fruit

  void Describe(Fields& fields) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> barrelAnimator;
  Ref<Object> fruit;
};

// A barrel bursts into a fruit. In swap-and-match levels the others of its match fly there first.
class MatchBarrelAnimation final : public Animation<puzzle::BarrelMathedResult> {
 public:
  static constexpr double MOVE_DURATION = 0.1, EXPLODE_DELAY = 0.1, EXPLODE_DURATION = 1.1;

 private:
  void Play(const puzzle::BarrelMathedResult& match, const Cue& cue) override;
};

// A barrel goes without a burst.
struct DestroyBarrel final : IDestroySubAnimation {
  bool CanApplyAnimationToChipView(const ChipViewContainer& chip) const override;
  void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) override;
};

}  // namespace lumora
