/*
 * Turns a crystal into a blue piece on the spot, without taking the chip off the board. Matches
 * and double enchantments beside it are not acted on directly: they become a ChipDestroyAttempt on
 * the crystal's own cell, so they take the same path as a hit. On that attempt
 * BuriedCrystalComponent withdraws its triggers, and BuriedCrystalRemover then swaps the
 * components.
 */
#include "puzzle/features/magic/buried_crystal.h"

#include "puzzle/core/board/colour.h"
#include "puzzle/features/features.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void BuriedCrystalComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.BuriedCrystal.BuriedCrystalComponent");
  is.Priority(900);
  // Triggers lie in the cells around the crystal, so each event that can move it has to lay them
  // again; otherwise it would listen beside its old cell.
  is.Handles<&BuriedCrystalComponent::ProcessChipArrived>();
  is.Handles<&BuriedCrystalComponent::ProcessInit>();
  is.Handles<&BuriedCrystalComponent::ProcessChipShuffled>();
  is.Handles<&BuriedCrystalComponent::ProcessSwap>();
  is.Handles<&BuriedCrystalComponent::ProcessChipDestroyAttempt>();
  is.Handles<&BuriedCrystalComponent::ProcessSuccessMatch>();
  is.Handles<&BuriedCrystalComponent::ProcessDoubleEnchanted>();
}

void BuriedCrystalComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
  if (triggers.IsValidTriggerEvent(event)) results.AddEvent<ChipDestroyAttempt>(Slot(), 0);
}

void BuriedCrystalComponent::ProcessDoubleEnchanted(GameBoardResults& results,
                                                    const DoubleEnchantedTriggeredEvent& event) {
  if (!triggers.IsValidTriggerEvent(event)) return;
  results.AddEvent<ChipDestroyAttempt>(Slot(), CalculateDelay(event.SenderComponent->Slot()->Pos));
}

// When a line of light from here to the edge on that side would have passed a quarter of the first cell.
int BuriedCrystalComponent::CalculateDelay(Vec2Int sender) const {
  // With the crystal at x 2 of 5 and the sender at x 3, two cells lie to the right: 0.25 * 860 / 2
  // = 107.5, cut to 107 ms. A sender in the crystal's own cell falls through to here.Y, which is 0
  // in the bottom row; the max keeps that from dividing by zero.
  const Match3GameBoard& board = *GameBoard();
  Vec2Int here = Slot()->Pos, delta = sender - here;
  int cells = delta.X > 0   ? board.Width() - 1 - here.X
              : delta.X < 0 ? here.X
              : delta.Y > 0 ? board.Height() - 1 - here.Y
                            : here.Y;
  return int(0.25f * EnchantedLine::kDuration / float(std::max(cells, 1)));
}

void BuriedCrystalRemover::ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) {
  results.AddViewResult(ExplodeBuriedCrystalResult{Chip(), Slot()->Pos}, 0, 1000);
  TurnIntoBluePiece();
}

void BuriedCrystalRemover::TurnIntoBluePiece() {
  Match3Chip& chip = *Chip();
  // This component locks the destructible ones, so the lock has to go before later hits can
  // destroy the blue piece.
  chip.RemoveComponent<BuriedCrystalComponent>();
  chip.RemoveComponent<BuriedCrystalRemover>();
  chip.AddComponent<ColorPieceMatchingComponent>(ChipMatching::Blue);
  // The level's goals were set up without this piece being blue, so it is marked here, and only if
  // blue is collected.
  if (IsColourCollected(GameBoard()->Level, ChipMatching::Blue)) MakeCollectable(chip);
}

void DefineBuriedCrystal(PieceDefinitions& pieces) {
  pieces.Components<BuriedCrystalComponent, BuriedCrystalRemover>();
  pieces.Feature("BuriedCrystal")
      .With<BuriedCrystalComponent, BuriedCrystalRemover>()
      .With(FallingPiece())
      .Makes("ChipBlue");
}

}  // namespace lumora::puzzle
