#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/magic/buried_crystal.h"
#include "puzzle/view/board/chip_views.h"

// Crystals that lie buried until something digs them out.
namespace lumora {

class BuriedCrystalView final : public MovableChipView {
 public:
  static constexpr const char* POOL_KEY = "BuriedCrystalChipView";
  void PlayExplodeAnimation();
  void Describe(Fields& fields) override { fields("animator", animator); }
  std::string PoolKey() const override { return POOL_KEY; }
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> animator;
};

class ExplodeBuriedCrystalAnimation final : public Animation<puzzle::ExplodeBuriedCrystalResult> {
  void Play(const puzzle::ExplodeBuriedCrystalResult& result, const Cue& cue) override;
};

}  // namespace lumora
