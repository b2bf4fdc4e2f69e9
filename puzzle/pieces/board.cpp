#include "puzzle/animations/board/destruction.h"
#include "puzzle/animations/board/groups.h"
#include "puzzle/animations/board/hints.h"
#include "puzzle/animations/board/moves.h"
#include "puzzle/animations/board/overlay.h"
#include "puzzle/animations/course/endings.h"
#include "puzzle/animations/course/moves_counter.h"
#include "puzzle/animations/goals/collecting.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/pieces/piece.h"

// What belongs to no single piece.
namespace lumora {

void AddBoard(Piece& piece) {
  piece.Views<HintGiver, OverlayKeeper>();
  piece.Templates("Game/Effects", {"ScoreIncrease"});
  piece.Templates("", {"SlotZudaDer", "ChipContainer"}, 64);
  piece.Templates("UI/GameScreen", {"NoMatchesText", "Plus3Moves"});

  piece
      .Animations<MoveChip, PlayGenerateChip, PlayLowestChipHitBottom, PlaySwap, PlayShuffleMove, PlayShuffleNoMoves>();
  piece.Animations<HintResultAnimation, SingleChipPressPlay, PlaySlotsOverlay>();
  piece.Animations<PlayDestroyChipAnimation, PlayDestroyGroupAnimation, PlayGroupUpdatedAnimation>();
  piece.Animations<PlayChipCollected, PlayScoreIncrease, PlayClonePiecesToTargetAreaAnimation>();
  piece.Animations<MovesAmountAnimation, PlayPlus3Moves, PlayDownscaleAnimation>();
  piece.Animations<PlayEndGamePopup, PlayVictoryAnimation, PlayLosePopup>();
}

}  // namespace lumora
