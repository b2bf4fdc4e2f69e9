/*
 * Deals the pieces of a board anew until the player has a move, and answers requests for hints.
 * Both shuffle managers keep the positions from their first Process call and test one arrangement
 * after another on the live board. Success shows the moves from the old cells to the new ones;
 * failure uses the same positions to undo everything. Hints ask a move finder too, but leave the
 * pieces where they are.
 */
#include "puzzle/core/turn/shuffle.h"

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/support/loger.h"

namespace lumora::puzzle {

namespace {
constexpr int kMaxAttempts = 100;
constexpr std::string_view kFailure = "Cant reshuffle field in 100 attempts";
}  // namespace

// ---- Match3Shuffler ----

bool Match3Shuffler::IsMovable(const Match3Slot& slot) {
  const Match3Chip* chip = slot.Chip();
  return chip && !chip->HasComponent<ImmovableChipComponent>() && !chip->HasComponent<BonusComponent>() &&
         !chip->HasComponent<PartOfSolidBodyComponent>() && !chip->HasComponent<StaysWhenShuffled>();
}

Match3Shuffler::Positions Match3Shuffler::Process() {
  Positions before;
  std::vector<Match3Slot*> slots;
  for (Match3Slot* slot : gameBoard.AllSlots()) {
    if (!IsMovable(*slot)) continue;
    slots.push_back(slot);
    before[slot->Chip()] = slot->Pos;
  }
  int count = int(slots.size());
  // A piece moves at most once per call. With 5 cells, i = 0 picks a partner from indices 1 to 4
  // and i = 2 from 3 to 4; the cell left over at index 4 keeps its piece.
  for (int i = 0; i + 1 < count; i += 2) {
    int partner = i + 1 + gameBoard.Random.NextInt(count - 1 - i);
    Match3Slot::SwapChips(*slots[i], *slots[partner]);
    // Puts the used partner at i + 1, which the loop steps over, so no later pair can draw it.
    std::swap(slots[i + 1], slots[partner]);
  }
  return before;
}

void Match3Shuffler::AddViewResults(GameBoardResults& results, const Positions& before) const {
  results.AddViewResult(ShufflePopup{}, 0, 1000);
  for (const Match3Slot* slot : gameBoard.AllSlots()) {
    if (!IsMovable(*slot)) continue;
    auto found = before.find(slot->Chip());
    if (found == before.end() || found->second == slot->Pos) continue;
    results.AddViewResult(ShuffleMoveResult{found->second, slot->Pos}, 200, 500);
  }
}

// If cells 1, 2, 3 hold B, C, A and should hold A, B, C, the work at cell 1 sends B to 2, then C
// to 3, and receives A.
void Match3Shuffler::RestoreChipPositions(const Positions& before) {
  for (Match3Slot* slot : gameBoard.AllSlots()) {
    // Each swap brings one piece home, so a cell is done once its own piece is back.
    while (IsMovable(*slot)) {
      auto found = before.find(slot->Chip());
      if (found == before.end() || found->second == slot->Pos) break;
      Match3Slot::SwapChips(*slot, *gameBoard[found->second]);
    }
  }
}

// ---- ZudaDerShuffleManager ----

bool ZudaDerShuffleManager::TryShuffle() {
  Match3Shuffler::Positions before = shuffler.Process();
  for (int attempt = 1; attempt <= kMaxAttempts; ++attempt) {
    groupsCreator.MakeGroups(false);
    if (!randomMoveFinder.Process(matchingCache).empty()) {
      shuffler.AddViewResults(Results(), before);
      Results().AddEvent<ChipShuffled>(GameBoard().AllSlots(), 0);
      return true;
    }
    // The hundredth failure still deals once more; that arrangement is not tested, only undone
    // below.
    shuffler.Process();
  }
  groupsCreator.MakeGroups(false);  // its draws belong to the level's numbers
  GameBoard().Loger.LogWarning(kFailure);
  shuffler.RestoreChipPositions(before);
  // The groups made above belong to the arrangement that was just undone, so they are made again
  // for the restored one.
  groupsCreator.MakeGroups(false);
  Results().AddViewResult(ShufflePopup{}, 0, 1000);
  return false;
}

// ---- ShuffleManager ----

void ShuffleManager::ProcessTryShuffleEvent(const TryShuffleEvent&) {
  Match3Shuffler::Positions before = shuffler.Process();
  for (int attempt = 1; attempt <= kMaxAttempts; ++attempt) {
    matchingCache.Clear();
    // A ready-made match rules an arrangement out even if it also has moves, and spares the search
    // for them.
    if (!anyMatchFinder.IsAny(matchingCache) && !worstMoveFinder.Process(matchingCache).empty()) {
      shuffler.AddViewResults(Results(), before);
      Queue<ShuffleSuccessEvent>();
      for (Match3Slot* slot : GameBoard().AllSlots()) Results().AddEvent<ChipShuffled>(slot, 0);
      return;
    }
    shuffler.Process();
  }
  GameBoard().Loger.LogWarning(kFailure);
  shuffler.RestoreChipPositions(before);
  Results().AddViewResult(ShufflePopup{}, 0, 1000);
  Queue<ShuffleFailedEvent>();
}

// ---- HintManager ----

void HintManager::ProcessCheckForHintEvent(const CheckForHintEvent&) {
  std::vector<Vec2Int> hint = worstMoveFinder.Process(matchingCache);
  Queue<HintManagerCompleted>(!hint.empty());
  // HintResult holds only a span and the vector is local, so the cells go through Keep first. An
  // empty hint still sends a result, which stops any winking.
  Results().AddViewResult(HintResult{Results().Keep(hint)});
}

void HintManager::ProcessActionAppliedEvent(const ActionAppliedEvent& event) {
  if (!dynamic_cast<const ChipClickAction*>(event.Action)) Results().AddViewResult(HintResult{});
}

}  // namespace lumora::puzzle
