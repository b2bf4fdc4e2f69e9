/*
 * Drives the board towards rest, one phase for each manager event. A gravity phase either sends
 * notifications from emptied cells or, when none is left to test, shows pending moves and asks
 * generators for pieces; when neither yields anything, gravity is declared complete, which sets
 * the generator pieces going. A separate check starts marked destructions first, and gravity tests
 * only when there were none.
 */
#include "puzzle/core/turn/settling.h"

#include <algorithm>

#include "puzzle/core/board/chip_factory.h"
#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/cell_gravity.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

// ---- GravityAndGenerationManagerZudaDer ----

void GravityAndGenerationManagerZudaDer::ProcessCheckGravityEvent(const StartGravityManager&) {
  // The notifications are only queued and no piece has fallen yet, so moves and new pieces wait
  // for a later phase.
  if (TryApplyGravity()) return;
  bool moved = TryMoveChips();
  bool generated = TryGenerateNewChips();
  if (!moved && !generated) Queue<GravityCompletedZudaDer>();
  ClearCreatingBonusFlag();
}

// One notification climbs each column, from its lowest emptied cell.
bool GravityAndGenerationManagerZudaDer::TryApplyGravity() {
  Match3GameBoard& board = GameBoard();
  int column = -1;
  ForEachInBoth(board.EmptySlots, board.GravityTests, [&](int index) {
    Match3Slot* slot = board.At(index);
    board.GravityTests.Remove(index);
    auto* flag = slot->GetComponent<GravityTestFlagComponent>();
    if (!flag) return;
    flag->SetShouldTestGravity(false);
    // Relies on the cells of one column coming in a row, lowest first. Emptied cells (2,1), (2,3)
    // and (4,0) send two notifications, from (2,1) and (4,0).
    if (slot->Pos.X != column) Results().AddEvent<SendGravityNotificationAbove>(slot, 100);
    column = slot->Pos.X;
  });
  return column >= 0;
}

bool GravityAndGenerationManagerZudaDer::TryMoveChips() {
  Match3GameBoard& board = GameBoard();
  bool moved = false;
  board.PendingMoves.ForEach([&](int index) {
    const Match3Chip* chip = board.At(index)->Chip();
    auto* moves = chip && chip->HasPendingMove ? chip->GetComponent<MovesAccumulator>() : nullptr;
    // The index stays in PendingMoves, so the move is tried again in the next phase that gets
    // here. Nothing counts as moved for it.
    if (moves && moves->IsComponentLocked()) return;  // later, perhaps
    board.PendingMoves.Remove(index);
    // With |= MoveChip runs for each such piece; a short-circuiting || would stop after the first
    // move.
    if (moves) moved |= moves->MoveChip(Results());
  });
  return moved;
}

bool GravityAndGenerationManagerZudaDer::TryGenerateNewChips() {
  Match3GameBoard& board = GameBoard();
  // A generator that stays empty would be asked again in every phase, and the board never come to rest.
  if (!board.ChipFactory || !board.ChipFactory->HasRulesForNewPieces()) return false;
  bool generated = false;
  ForEachInBoth(board.EmptySlots, board.GeneratorSlots, [&](int index) {
    Results().AddEvent<GenerateNewChipEvent>(board.At(index), 0);
    generated = true;
  });
  if (!generated) return false;
  if (board.ChipFactory->HasSpawnGroups()) CountNeededPieces();
  board.ChipFactory->PregenerateAndShuffleChips(neededPieces);
  return true;
}

// For each column: the empty cells below its topmost generator, down to the first piece that lets nothing through.
void GravityAndGenerationManagerZudaDer::CountNeededPieces() {
  const Match3GameBoard& board = GameBoard();
  neededPieces.clear();
  for (int x = 0; x < board.Width(); ++x) {
    // y is kept between the two loops, so counting starts at the generator's own cell. With no
    // generator y ends at -1, needed stays 0 and the null generator is never read.
    int y = board.Height() - 1;
    const GeneratorComponent* generator = nullptr;
    for (; y >= 0; --y) {
      const Match3Slot* slot = board(x, y);
      generator = slot ? slot->GetComponent<GeneratorComponent>() : nullptr;
      if (generator) break;
    }
    int needed = 0;
    for (; y >= 0; --y) {
      const Match3Slot* slot = board(x, y);
      if (!slot) continue;
      if (!slot->Chip()) {
        ++needed;
      } else if (!slot->Chip()->HasComponent<TransparentBodyComponent>()) {
        break;
      }
    }
    if (needed == 0) continue;
    // Columns with the same spawn group share an entry: 3 cells in one and 2 in another give 5.
    auto group = std::ranges::find(neededPieces, generator->SpawnGroupIndex, &std::pair<int, int>::first);
    if (group == neededPieces.end()) {
      neededPieces.emplace_back(generator->SpawnGroupIndex, needed);
    } else {
      group->second += needed;
    }
  }
}

void GravityAndGenerationManagerZudaDer::ClearCreatingBonusFlag() {
  Match3GameBoard& board = GameBoard();
  if (!allCellsHaveBonusFlag) {
    for (Match3Slot* slot : board.AllSlots()) slot->GetOrAddComponent<CreatingBonusFlagComponent>();
    allCellsHaveBonusFlag = true;
  }
  board.CreatingBonuses.ForEach([&](int index) {
    board.CreatingBonuses.Remove(index);
    if (auto* flag = board.At(index)->GetComponent<CreatingBonusFlagComponent>()) flag->SetIsCreating(false);
  });
}

// ---- GeneratorsManager ----

void GeneratorsManager::HandleGravityCompleted(const GravityCompletedZudaDer&) {
  if (count == 0) return;
  int found = 0;
  for (const Match3Slot* slot : GameBoard().AllSlots()) {
    auto* generator = OnPiece<GeneratorPieceComponent>(slot);
    if (!generator) continue;
    generator->StartGeneration(Results());
    ++found;
  }
  // A negative count means not counted yet. The first scan fills it in, and if that finds 0, later
  // calls return at once while it stays 0.
  if (count < 0) count = found;
}

// ---- SolidBodyManager ----

void SolidBodyManager::InitializeInternal() {
  for (const Match3Slot* slot : GameBoard().AllSlots()) {
    auto* part = OnPiece<PartOfSolidBodyComponent>(slot);
    if (!part) continue;
    // The first part with an id creates the body; later ones with that id join the same one.
    auto& body = solidBodies[part->id];
    if (!body) body = std::make_shared<SolidBody>();
    part->Join(body);
  }
}

// ---- DestructionAndGravityManager ----

void DestructionAndGravityManager::ProcessCheck(const CheckGravityAndChipDestruction&) {
  // StartGravity is not reached while marked pieces are found; the cells flagged for it are picked
  // up by a later check.
  if (!StartDestruction() && !StartGravity()) Queue<NoGravityAndNoChipDestructionHappened>();
}

bool DestructionAndGravityManager::StartDestruction() {
  bool found = false;
  for (Match3Slot* slot : GameBoard().AllSlots()) {
    const auto* marked = OnPiece<DestructibleChipComponent>(slot);
    if (!marked || !marked->IsMarkedForDestroyed) continue;
    Results().AddEvent<ChipDestroyedEvent>(slot, 0);
    slot->GetOrAddComponent<GravityTestFlagComponent>();
    found = true;
  }
  return found;
}

bool DestructionAndGravityManager::StartGravity() {
  bool found = false;
  for (Match3Slot* slot : GameBoard().AllSlots()) {
    if (!slot->HasComponent<GravityTestFlagComponent>()) continue;
    Results().AddEvent<TestGravity>(slot, 0);
    // Taken off at once, or the next check would find the cell again and the board would never be
    // reported at rest.
    slot->RemoveComponent<GravityTestFlagComponent>();
    found = true;
  }
  return found;
}

}  // namespace lumora::puzzle
