/*
 * Lets pieces, alone or as solid bodies, fall straight down their columns. TryApplyGravity moves a
 * piece to its final cell at once, then a notification from there wakes the next movable piece
 * above, so a column settles from the bottom up. MovesAccumulator meanwhile remembers where the
 * piece set out, and its MoveChip later reports the whole way as one move. The hit detector shows
 * the landing.
 */
#include "puzzle/core/turn/gravity.h"

#include <algorithm>
#include <cstdlib>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/support/loger.h"

namespace lumora::puzzle {

// ---- MovesAccumulator ----

void MovesAccumulator::AccumulateMove(Vec2Int position) {
  // Only the latest position is kept, so falls from 5 to 3 and from 3 to 1 are reported as one
  // move from 5 to 1.
  newPos = position;
  Chip()->HasPendingMove = *newPos != *lastPos;
}

void MovesAccumulator::StartHere() {
  newPos = lastPos = Slot()->Pos;
  Chip()->HasPendingMove = false;
}

bool MovesAccumulator::MoveChip(GameBoardResults& results) {
  Vec2Int from = lastPos, to = newPos;
  if (from == to) return false;
  const Match3GameBoard& board = *GameBoard();
  // Counts rows only; a purely sideways move would take no time.
  int duration = std::abs(to.Y - from.Y) * 1000 / kRowsPerSecond;
  results.AddEvent<ChipGone>(board[from], 0);
  results.AddEvent<ChipArrived>(board[to], duration);
  results.AddViewResult(MoveResult{from, to}, 0, duration);
  // From here on the move counts as reported, and a second call returns false.
  lastPos = to;
  Chip()->HasPendingMove = false;
  return true;
}

// ---- GravityApplierZudaDer ----

void GravityApplierZudaDer::MoveChip(Match3Chip& chip, Match3Slot& target) {
  if (auto* moves = chip.GetComponent<MovesAccumulator>()) moves->AccumulateMove(target.Pos);
  chip.Slot()->MoveChipTo(target);
}

void GravityApplierZudaDer::ProcessTryApplyGravityEvent(GameBoardResults& results, const TryApplyGravity&) {
  const auto* part = Chip()->GetComponent<PartOfSolidBodyComponent>();
  if (part && part->SolidBody()) return FallAsBody(results, part->SolidBody()->Chips());
  Match3Chip* chip = Chip();
  const Vec2Int from = Slot()->Pos, target = FindNextEmptyToFall(from, {&chip, 1});
  if (target != from) MoveChip(*chip, *(*GameBoard())[target]);
  // Sent even if the piece stayed where it was, or the pieces above it would never get their turn.
  results.AddEvent<SendGravityNotificationAbove>(Slot(), 0);
}

// The lowest pieces of each column move first, so that the body never overwrites itself.
void GravityApplierZudaDer::FallAsBody(GameBoardResults& results, std::vector<Match3Chip*> body) {
  // Pieces without a cell must go first, as everything below reads Slot().
  std::erase_if(body, [](const Match3Chip* chip) { return !chip->Slot(); });
  std::ranges::sort(body, {}, [](const Match3Chip* chip) { return chip->Slot()->Index(); });
  const Vec2Int from = Slot()->Pos, delta = FindNextEmptyToFall(from, body) - from;
  if (delta != Vec2Int::Zero) {
    for (Match3Chip* chip : body) MoveChip(*chip, *(*GameBoard())[chip->Slot()->Pos + delta]);
  }
  for (size_t i = 0; i < body.size(); ++i) {
    // One notification for each column: with pieces at (2, 3), (2, 4) and (3, 3), the second and
    // third send it. This needs the pieces of a column side by side in the sorted list.
    bool isTop = i + 1 == body.size() || body[i + 1]->Slot()->Pos.X != body[i]->Slot()->Pos.X;
    if (isTop) results.AddEvent<SendGravityNotificationAbove>(body[i]->Slot(), 0);
  }
}

// As low as all of the body gets: it passes holes and transparent pieces, but no others.
Vec2Int GravityApplierZudaDer::FindNextEmptyToFall(Vec2Int from, std::span<Match3Chip* const> body) const {
  const Match3GameBoard& board = *GameBoard();
  const bool stopsAtReceiver =
      std::ranges::any_of(body, [](const Match3Chip* chip) { return chip->HasComponent<LandsInReceiver>(); });
  Vec2Int target = from;
  // Starts at the current row, where the body's own pieces don't count as taken, so a body already
  // on a receiver stays there. With row 4 empty, a hole at 3, row 2 empty and a piece at 1, a
  // single piece falls from 5 to 2.
  for (int y = from.Y; y >= 0; --y) {
    bool fits = true, isReceiver = false;
    for (const Match3Chip* chip : body) {
      const Match3Slot* slot = board[chip->Slot()->Pos + Vec2Int{0, y - from.Y}];
      const Match3Chip* there = slot ? slot->Chip() : nullptr;
      const bool isTaken = there && std::ranges::find(body, there) == body.end();
      if (isTaken && !there->HasComponent<TransparentBodyComponent>()) return target;
      // A hole or a transparent piece rules out this row only; the search goes on below it.
      fits &= slot && !isTaken;
      isReceiver |= stopsAtReceiver && slot && slot->HasComponent<ReceivesPieces>();
    }
    if (!fits) continue;
    target.Y = y;
    if (isReceiver) break;
  }
  return target;
}

// ---- cells ----

void GravityNotifierZudaDer::ProcessSendGravityEvent(GameBoardResults& results, const SendGravityNotificationAbove&) {
  const Match3GameBoard& board = *GameBoard();
  Vec2Int from = Slot()->Pos;
  for (int y = from.Y + 1; y < board.Height(); ++y) {
    Match3Slot* slot = board(from.X, y);
    // Holes, empty cells, locked cells and immovable pieces are passed over, not treated as a
    // ceiling. Only the first piece found is woken; it passes the notification on.
    if (!slot || !slot->Chip() || slot->IsComponentLocked<GravityApplierZudaDer>() ||
        slot->Chip()->HasComponent<ImmovableChipComponent>()) {
      continue;
    }
    results.AddEvent<TryApplyGravity>(slot, 0);
    return;
  }
}

void GravityHitDetectorComponent::ProcessChipArrived(GameBoardResults& results, const ChipArrived&) {
  if (!isDestroyed) return;
  // Cleared before the checks, so one mark serves one arrival even if nothing is shown.
  isDestroyed = false;
  const Match3GameBoard& board = *GameBoard();
  Vec2Int position = Slot()->Pos;
  if (!Slot()->Chip()) return board.Loger.LogError("Chip arrived but chip is null");
  for (int y = position.Y; y-- > 0;) {
    const Match3Slot* below = board(position.X, y);
    const auto* detector = below ? below->GetComponent<GravityHitDetectorComponent>() : nullptr;
    // A marked cell further down has yet to receive its piece, and the landing is left to it.
    if (detector && detector->isDestroyed) return;
  }
  results.AddViewResult(FallResult{0, position});
}

}  // namespace lumora::puzzle
