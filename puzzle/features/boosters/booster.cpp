/*
 * Draws random target cells for the arrow boosters and shoots at them, and tells whether the board
 * lets a booster act. RandomTargets picks the cells, and ShootVolley then shows the arrows and
 * schedules the hits.
 */
#include "puzzle/features/boosters/booster.h"

#include <algorithm>

#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

bool IsValidToApply(const Match3GameBoard& board, const IAction& action) {
  return std::ranges::all_of(board.AllSlots(), [&](const Match3Slot* slot) { return slot->CanApplyAction(&action); });
}

// Every fitting piece gets a random key, and the cells with the lowest keys win. The sort is
// stable, so equal keys keep the order of the board.
static std::vector<Match3Slot*> DrawTargets(Match3GameBoard& board, int count, const PieceTest& fits) {
  std::vector<std::pair<int32_t, Match3Slot*>> candidates;
  for (Match3Slot* slot : board.AllSlots()) {
    if (slot->Chip() && fits(*slot->Chip())) candidates.emplace_back(board.Random.NextInt(), slot);
  }
  std::ranges::stable_sort(candidates, {}, &std::pair<int32_t, Match3Slot*>::first);
  std::vector<Match3Slot*> targets;
  for (const auto& [key, slot] : candidates) {
    if (int(targets.size()) < count) targets.push_back(slot);
  }
  return targets;
}

// The two tests must exclude each other, or a cell could be drawn twice. Fewer than count cells
// come back when both run short.
std::vector<Match3Slot*> RandomTargets(Match3GameBoard& board, int count, const PieceTest& fitsFirst,
                                       const PieceTest& fitsElse) {
  std::vector<Match3Slot*> targets = DrawTargets(board, count, fitsFirst);
  if (const int missing = count - int(targets.size()); missing > 0) {
    const std::vector<Match3Slot*> more = DrawTargets(board, missing, fitsElse);
    targets.insert(targets.end(), more.begin(), more.end());
  }
  return targets;
}

void ShootVolley(GameBoardResults& results, std::span<Match3Slot* const> targets, bool isPreGame) {
  constexpr int arrowIntroTime = 900, delayBetweenArrows = 200, arrowOutroTime = 100;
  results.AddViewResult(ArrowVolleyResult{results.Keep(PositionsOf(targets)), isPreGame});
  // Three targets land at 900 + 3 * 200 - 100 = 1400.
  int landed = arrowIntroTime + int(targets.size()) * delayBetweenArrows - arrowOutroTime;
  for (Match3Slot* slot : targets) results.AddEvent<ChipDestroyAttempt>(slot, landed);
}

std::vector<Vec2Int> PositionsOf(std::span<Match3Slot* const> slots) {
  std::vector<Vec2Int> positions;
  for (const Match3Slot* slot : slots) positions.push_back(slot->Pos);
  return positions;
}

}  // namespace lumora::puzzle
