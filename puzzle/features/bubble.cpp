#include "puzzle/features/bubble.h"

#include "puzzle/features/features.h"

namespace lumora::puzzle {

void DefineBubble(PieceDefinitions& pieces) {
  pieces.Components<BubbleComponent>();
  pieces.Feature("Bubble").With<BubbleComponent>();
  pieces.Goal<BubbleCollectedTarget>().Needs<BubbleComponent>();
}

}  // namespace lumora::puzzle
