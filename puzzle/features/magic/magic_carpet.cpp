/*
 * Moves a carpet once and collects it the second time. A destroyed piece on the carpet's cell
 * starts FlyToAnotherSlot, and isActivated tells which of the two it is. For the flight
 * FindNewSlot prefers a cell marked for landing, then searches from a random cell, and the carpet
 * continues as a clone in the cell it found.
 */
#include "puzzle/features/magic/magic_carpet.h"

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/support/random.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void MagicCarpetComponent::ProcessChipDestroyedOnSlot(GameBoardResults& results, const ChipDestroyedEvent&) {
  // A piece with this flag leaves the carpet where it is, neither moved nor collected.
  if (!OnPiece<ChipWasDestroyedBySuperGlintBombFlagComponent>(Slot())) FlyToAnotherSlot(results);
}

void MagicCarpetComponent::FlyToAnotherSlot(GameBoardResults& results) {
  Match3Slot& from = *Slot();
  if (isActivated) {
    results.AddViewResult(CollectMagicCarpetViewResult{from.Pos});
    results.AddEvent<MagicCarpetRemoved>(&from, 0, from.Pos);
    from.RemoveComponentInstance(*this);
    return;
  }
  // Set before the clone is made, so the carpet in the new cell counts as flown and is collected
  // next time instead of flying on.
  isActivated = true;
  Match3Slot* target = FindNewSlot();
  results.AddViewResult(MoveMagicCarpetViewResult{from.Pos, target->Pos});
  from.RemoveComponentInstance(*this);
  target->AddComponent(Clone());
}

Match3Slot* MagicCarpetComponent::FindNewSlot() const {
  // A marked cell is taken without asking SlotIsSuitable, and no random number is drawn.
  if (Match3Slot* slot = GetInitialLandingSlot()) return slot;
  const Match3GameBoard& board = *GameBoard();
  int column = Random().NextInt(board.Width());
  int row = Random().NextInt(board.Height());
  // Visits each cell once, wrapping at the edges: on a board 4 wide, column 3 gives 3, 0, 1, 2.
  for (int i = 0; i < board.Width(); ++i) {
    for (int j = 0; j < board.Height(); ++j) {
      Match3Slot* slot = board((column + i) % board.Width(), (row + j) % board.Height());
      if (SlotIsSuitable(slot)) return slot;
    }
  }
  // With no suitable cell the carpet lands where it was, so the caller always gets a cell and the
  // flight is still used up.
  return Slot();
}

Match3Slot* MagicCarpetComponent::GetInitialLandingSlot() const {
  for (Match3Slot* slot : GameBoard()->AllSlots()) {
    const auto* flag = slot->GetComponent<MagicCarpetInitialLandingSpaceFlagComponent>();
    if (!flag) continue;
    // Uses up the mark, so the next carpet needs another one; the loop ends here because the flag
    // is gone. The method is const but changes the board.
    slot->RemoveComponentInstance(*flag);
    return slot;
  }
  return nullptr;
}

bool MagicCarpetComponent::SlotIsSuitable(const Match3Slot* slot) const {
  // The null check comes first because the board may have holes. Refusing cells that hold a carpet
  // keeps two from lying in one.
  return slot && slot != Slot() && !slot->HasComponent<MagicCarpetComponent>() &&
         !slot->HasComponent<MagicCarpetNonLandingSpaceFlagComponent>() && !OnPiece<ImmovableChipComponent>(slot) &&
         !OnPiece<MagicCarpetNonLandingSpaceChipFlagComponent>(slot);
}

void DefineMagicCarpet(PieceDefinitions& pieces) {
  // The chip flag is registered but has no feature of its own here, unlike the two cell flags.
  pieces.Components<MagicCarpetComponent, MagicCarpetInitialLandingSpaceFlagComponent,
                    MagicCarpetNonLandingSpaceChipFlagComponent, MagicCarpetNonLandingSpaceFlagComponent>();
  pieces.Feature("MagicCarpet").With<MagicCarpetComponent>();
  pieces.Feature("MagicCarpetLanding").With<MagicCarpetInitialLandingSpaceFlagComponent>();
  pieces.Feature("MagicCarpetNoLanding").With<MagicCarpetNonLandingSpaceFlagComponent>();
  pieces.Goal<MagicCarpetCollectedTarget>().Needs<MagicCarpetComponent>();
}

}  // namespace lumora::puzzle
