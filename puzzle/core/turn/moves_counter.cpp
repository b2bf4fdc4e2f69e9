/*
 * Keeps the number of moves left: a successful swipe, an added amount or a set amount ends in
 * SetMoves, which stores the count and reports it to managers and view.
 */
#include "puzzle/core/turn/moves_counter.h"

#include <algorithm>

#include "puzzle/core/board/level.h"

namespace lumora::puzzle {

MovesCounterManager::MovesCounterManager(const Match3Level& level) {
  const LimitationSettings& limit = level.LimitationSetting;
  if (limit.LimitType == LimitationType::Moves) MovesAmount = MovesAmountInitial = limit.LimitValue;
}

void MovesCounterManager::ProcessInit(const InitEvent&) {
  if (inited) return;
  inited = true;
  Show(true);
}

void MovesCounterManager::SetMoves(int32_t amount) {
  MovesAmount = amount;
  Show(false);
  // Only exactly 0 queues this, so a further drop to -1 does not repeat it.
  if (MovesAmount == 0) Queue<OutOfMovesEvent>();
}

void MovesCounterManager::Show(bool disableAnimations) {
  Queue<CurrentMovesAmountChangedEvent>(MovesAmount);
  Results().AddViewResult(MovesAmountResult{disableAnimations, std::max(MovesAmount, 0)});
}

}  // namespace lumora::puzzle
