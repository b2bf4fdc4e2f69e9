#pragma once
#include "puzzle/view/board/animated_view.h"

// The dragon and its coins.
namespace lumora {

class DragonView final : public AnimatedViewOf<DragonView> {
 public:
  static constexpr const char* POOL_KEY = "DragonView";
  lumora::Animator* Animator() const { return animator.Get(); }
  Object& CoinReference() const { return coinReference ? *coinReference : Owner(); }  // where its coins appear
  void Describe(Fields& fields) override;

 private:
  Ref<Object> coinReference;
};
struct DragonCoinView final : PictureViewOf<DragonCoinView> {
  static constexpr const char* POOL_KEY = "DragonCoinView";
};

}  // namespace lumora
