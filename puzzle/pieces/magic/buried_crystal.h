#pragma once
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

}  // namespace lumora
