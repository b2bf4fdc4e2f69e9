#pragma once
#include "puzzle/view/board/animated_view.h"

// Nets, which hold the piece of their cell.
namespace lumora {

class Net final : public AnimatedViewOf<Net> {
 public:
  static constexpr const char* POOL_KEY = "Net";
  lumora::Animator* Animator() const { return animator.Get(); }
};

}  // namespace lumora
