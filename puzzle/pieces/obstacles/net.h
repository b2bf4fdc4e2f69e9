#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/net.h"
#include "puzzle/view/board/animated_view.h"

// Nets, which hold the piece of their cell.
namespace lumora {

class Net final : public AnimatedViewOf<Net> {
 public:
  static constexpr const char* POOL_KEY = "Net";
  void Clear();  // it tears
  void CheckContent(ContentCheck& check) const override;
};

class PlayNetAnimation final : public Animation<puzzle::NetAnimationResult> {
  static constexpr double animationDuration = 1.083;
  void Play(const puzzle::NetAnimationResult& result, const Cue& cue) override;
};

}  // namespace lumora
