#pragma once
#include "puzzle/view/board/chip_views.h"

// Barrels, and the fruit that comes out of them.
namespace lumora {

// A barrel with a fruit in it.
class BarrelPieceView final : public RegularPieceView {
 public:
  BarrelPieceView() { colorID = puzzle::ChipMatching::Barrel; }
  void PlayResting();
  void PlayExplode();

  void Describe(Fields& fields) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> barrelAnimator;
  Ref<Object> fruit;
};

}  // namespace lumora
