#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/bubble.h"
#include "puzzle/view/board/animated_view.h"

// What blows new bubbles onto the board.
namespace lumora {

struct BubbleGeneratorView final : AnimatedViewOf<BubbleGeneratorView> {
  static constexpr const char* POOL_KEY = "BUBBLE_GENERATOR";
  void PlayGenerateBubble() { Trigger("Generate"); }
  void CheckContent(ContentCheck& check) const override;
};

class PlayBubbleGeneration final : public Animation<puzzle::GenerateBubbleViewResult> {
  void Play(const puzzle::GenerateBubbleViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
