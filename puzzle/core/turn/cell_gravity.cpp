/*
 * Moves pieces one cell at a time through a chain of events. An empty cell sends
 * ReadyToReceiveChip to the cells above; each that has a piece notes the receiver's side and
 * queues ProcessGravityEvent for itself. The processor then picks one receiver, empties its own
 * cell and announces ChipGone there and ChipArrived at the target. On arrival, either empty cells
 * below are told to ask in their turn, or the fall is finished.
 */
#include "puzzle/core/turn/cell_gravity.h"

#include "puzzle/core/turn/generator_component.h"

namespace lumora::puzzle {

// The piece is put into the cell when its move begins, but ChipArrived comes only at the end.
// Until then the flag keeps cells below from asking for it.
void GravityChipSetterComponent::ProcessSetChipEvent(GameBoardResults&, const SetChipEvent& event) {
  if (auto* processor = Slot()->GetComponent<GravityProcessorComponent>()) processor->IsChipComingInThisSlot = true;
  Slot()->SetChip(event.Chip);
}

void GravityAttractorComponent::Process(GameBoardResults& results) {
  if (Slot()->Chip()) return;
  std::vector<Match3Slot*> candidates;
  // Up-left, up-right, then straight up. Whether those cells hold a piece isn't checked here, as
  // the distributor ignores the request if there is none.
  for (Vec2Int step : {Vec2Int{-1, 1}, Vec2Int{1, 1}, Vec2Int{0, 1}}) {
    Match3Slot* above = (*GameBoard())[Slot()->Pos + step];
    const auto* processor = above ? above->GetComponent<GravityProcessorComponent>() : nullptr;
    if (processor && !processor->IsComponentLocked() && !processor->IsChipComingInThisSlot) candidates.push_back(above);
  }
  if (!candidates.empty()) results.AddEvent<ReadyToReceiveChip>(candidates, 0, Slot());
}

void GravityDistributorComponent::ProcessReadyToReceiveChip(GameBoardResults& results,
                                                            const ReadyToReceiveChip& event) {
  if (!Slot()->Chip()) return;
  // A cell at x = 3 asked by a receiver at x = 2 gets -1, so the receiver is kept as Left.
  int side = event.Receiver->Pos.X - Slot()->Pos.X;
  (side == 0 ? Straight : side < 0 ? Left : Right) = event.Receiver;
  results.AddEvent<ProcessGravityEvent>(Slot(), 0);
}

// ---- GravityProcessorComponent ----

int GravityProcessorComponent::SubPriority() const {
  const Match3GameBoard* board = GameBoard();
  if (!board) return 0;
  Vec2Int position = Slot()->Pos;
  int column = position.X * board->Height();
  // With width 6 and height 8, row 0 gives 40, 32, 24 for columns 5, 4, 3 and 0, -8, -16 for
  // columns 0, 1, 2. A step of a full height between columns leaves room to subtract Y without
  // overlap.
  return (2 * position.X < board->Width() ? -column : column) - position.Y;
}

void GravityProcessorComponent::ProcessGravity(GameBoardResults& results, const ProcessGravityEvent&) {
  constexpr int kStraight = 166, kDiagonal = 235;  // milliseconds for one cell
  auto* asked = Slot()->GetComponent<GravityDistributorComponent>();
  if (!Slot()->Chip() || !asked) return;
  if (!Slot()->HasComponent<GeneratorComponent>()) {
    if (asked->Straight && CanFallStraight()) {
      MoveTo(results, **asked->Straight, kStraight);
    } else if (asked->Left && CanReceiveDiagonally(**asked->Left) && IsSupported()) {
      MoveTo(results, **asked->Left, kDiagonal);
    } else if (asked->Right && CanReceiveDiagonally(**asked->Right) && IsSupported()) {
      MoveTo(results, **asked->Right, kDiagonal);
    }
  }
  // Requests are used up even if the piece stayed, also in generator cells; a receiver left empty
  // has to ask again.
  asked->Left = asked->Right = asked->Straight = nullptr;
}

bool GravityProcessorComponent::CanFallStraight() const {
  const Match3Slot* below = (*GameBoard())[Slot()->Pos + Vec2Int::Down];
  const auto* processor = below ? below->GetComponent<GravityProcessorComponent>() : nullptr;
  return processor && !processor->IsComponentLocked() && !below->Chip();
}

// Not when a piece higher up in the target's own column is going to fall into it.
bool GravityProcessorComponent::CanReceiveDiagonally(const Match3Slot& target) const {
  if (target.Chip()) return false;
  // Looks up the column to the first piece, which alone decides. A null cell ends the search, be
  // it a hole or the space above the board.
  for (Vec2Int position = target.Pos + Vec2Int::Up;; position.Y++) {
    const Match3Slot* slot = (*GameBoard())[position];
    if (!slot) return true;
    if (!slot->Chip()) continue;
    const auto* shadow = slot->GetComponent<GravityShadowComponent>();
    return !shadow || shadow->IsComponentLocked();
  }
}

// Whether the cell below will stay as it is: only then may the piece slide off.
bool GravityProcessorComponent::IsSupported() const {
  const Match3Slot* below = (*GameBoard())[Slot()->Pos + Vec2Int::Down];
  const auto* asked = below ? below->GetComponent<GravityDistributorComponent>() : nullptr;
  if (!asked || asked->IsComponentLocked()) return true;
  // An empty cell below gives no support, as the piece should drop straight into it. Nor does a
  // piece that has been asked for, since it may be about to leave.
  return below->Chip() && !asked->Left && !asked->Right && !asked->Straight;
}

void GravityProcessorComponent::MoveTo(GameBoardResults& results, Match3Slot& target, int duration) {
  results.AddEvent<ChipGone>(Slot(), 0);
  results.AddEvent<ChipArrived>(&target, duration);
  results.AddViewResult(MoveResult{Slot()->Pos, target.Pos}, 0, duration);
  // The target is filled without waiting for the duration, and the event must take the piece
  // before the next line clears this cell.
  results.AddEvent<SetChipEvent>(&target, 0, Slot()->Chip());
  Slot()->SetChip(nullptr);
}

void GravityProcessorComponent::ProcessChipArrived(GameBoardResults& results, const ChipArrived&) {
  if (!Slot()->Chip()) return;
  // Must be cleared before the cells below ask, or their attractors would pass this cell over.
  IsChipComingInThisSlot = false;
  bool goesOn = false;
  for (Vec2Int step : {Vec2Int{0, -1}, Vec2Int{-1, -1}, Vec2Int{1, -1}}) {
    Match3Slot* below = (*GameBoard())[Slot()->Pos + step];
    if (!below || below->Chip() || below->IsComponentLocked<GravityProcessorComponent>()) continue;
    results.AddEvent<TestGravity>(below, 0);
    goesOn = true;
  }
  if (!goesOn) results.AddEvent<FallFinishedEvent>(Slot(), 0);
}

void GravityFallFinishedHandlerComponent::ProcessFallFinished(GameBoardResults& results, const FallFinishedEvent&) {
  constexpr int kDelayPerRow = 20;
  Vec2Int position = Slot()->Pos;
  int delay = 0;
  for (int y = position.Y; !wasDestroyed && y >= 0; --y) {
    const Match3Slot* below = (*GameBoard())(position.X, y);
    const auto* handler = below ? below->GetComponent<GravityFallFinishedHandlerComponent>() : nullptr;
    // The lowest marked cell wins, as it is met last: for a landing at y = 5 with marks at 4 and
    // 2, the delay becomes 20, then 60. A cell that is marked itself skips the search and keeps 0.
    if (handler && handler->wasDestroyed) delay = (position.Y - y) * kDelayPerRow;
  }
  wasDestroyed = false;
  if (Slot()->Chip()) results.AddViewResult(FallResult{delay, position});
}

}  // namespace lumora::puzzle
