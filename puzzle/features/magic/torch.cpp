/*
 * Registers the torch piece, immovable and destructible until it is lit, and the goal that counts
 * lit torches.
 */
#include "puzzle/features/magic/torch.h"

#include "puzzle/core/board/immovable.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void DefineTorch(PieceDefinitions& pieces) {
  pieces.Components<TorchComponent>();
  pieces.Feature("Torch").With<TorchComponent, DestructibleChipComponent, ImmovableChipComponent>();
  pieces.Goal<TorchCollectedTarget>().Needs<TorchComponent>();
}

}  // namespace lumora::puzzle
