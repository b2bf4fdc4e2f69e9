/*
 * Ends the level with the first outcome that applies: victory, a failed shuffle, then no moves
 * left.
 */
#include "puzzle/core/turn/end_game.h"

namespace lumora::puzzle {

void EndGameState::ProcessStartEndGameStateEvent(const StartEndGameStateEvent&) {
  if (gameFinished) return;
  int32_t available = moves.MovesAmount;
  int32_t taken = moves.MovesAmountInitial - available;
  if (allTargetReached) {
    gameFinished = true;
    Results().AddViewResult(VictoryAnimationResult{questManager.QuestTargets, available, taken});
  } else if (isShuffleFailed) {
    // gameFinished stays false here, so a later shuffle that succeeds makes GameFinished() false
    // again.
    Results().AddViewResult(LoseGameResult{}, 750);
  } else if (outOfMoves) {
    gameFinished = true;
    // Equal counts mean that no move was spent since the last shuffle; the popup then waits 3500
    // instead of 1750.
    bool shuffledSinceLastMove = onStepShuffle == available;
    onStepShuffle = -1;
    Results().AddViewResult(DownscaleFieldViewResult{shuffledSinceLastMove});
    Results().AddViewResult(EndGamePopupViewResult{available, taken, questManager.QuestTargets},
                            shuffledSinceLastMove ? 3500 : 1750);
  }
  Queue<EndGameStateCompleteEvent>();
}

}  // namespace lumora::puzzle
