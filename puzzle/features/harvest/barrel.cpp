/*
 * Turns barrels into fruits and removes their barrel nature afterwards. In a match each barrel
 * handles the event for itself, and all work out the same fruit cell from the shared arrival and
 * swipe times; the barrel in that cell turns and the others report a flight to it. Hits and
 * enchantments turn a barrel directly. BarrelRemoverComponent handles the same events later, at a
 * lower priority, and strips the barrels that have turned.
 */
#include "puzzle/features/harvest/barrel.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void BarrelComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.Barrel.BarrelComponent");
  is.Priority(2);
  is.Handles<&BarrelComponent::ProcessSwap>();
  is.Handles<&BarrelComponent::ProcessChipArrived>();
  is.Handles<&BarrelComponent::ProcessSuccessMatch>();
  is.Handles<&BarrelComponent::ProcessEnchanted>();
  is.Handles<&BarrelComponent::ProcessChipDestroyAttempt>();
  is.WrittenKey<&BarrelComponent::LastArriveTime>("LastArriveTime");
  is.WrittenKey<&BarrelComponent::LastSwipeTime>("LastSwipeTime");
  is.WrittenKey<&BarrelComponent::IsTurnedIntoFruit>("IsTurnedIntoFruit");
}

// The hit that made the fruit does not destroy it.
bool BarrelComponent::GetLockedComponents(ComponentTypes& locked) const {
  // The lock lasts as long as the barrel component does. Once the remover has taken that off, the
  // next hit destroys the fruit like any piece.
  return IsTurnedIntoFruit && Lock<DestructibleChipComponent, DestructImmediatelyChipComponent>(locked);
}

// Every barrel of the match comes to the same fruit cell: the one that the player swapped into the match after all
// others had settled, else the top left one.
void BarrelComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchEvent& event) {
  int32_t lastArrival = -1;
  // Starts below -1, the time of a barrel never swapped, so the first slot always sets swiped.
  // Without any swap lastSwipe ends at -1, which is never greater than lastArrival, and the top
  // left cell is chosen.
  int32_t lastSwipe = -2;
  Vec2Int swiped = {-1, -1};
  for (const Match3Slot* slot : event.AffectedSlots) {
    const auto* barrel = OnPiece<BarrelComponent>(slot);
    // At the first slot without a barrel this one is sent to that slot, and no fruit is made here.
    if (!barrel) return DestroyBarrel(results, slot->Pos);
    lastArrival = std::max(lastArrival, *barrel->LastArriveTime);
    if (barrel->LastSwipeTime <= lastSwipe) continue;
    lastSwipe = barrel->LastSwipeTime;
    swiped = slot->Pos;
  }
  // With a swap at 300 and the last arrival at 200 the swapped cell wins; with an arrival at 300
  // or later it is the top left one.
  Vec2Int fruit = lastSwipe > lastArrival ? swiped : FindTopAndLeftMatchSlot(event.AffectedSlots);
  fruit == Slot()->Pos ? TurnBarrelIntoFruit(results) : DestroyBarrel(results, fruit);
}

Vec2Int BarrelComponent::FindTopAndLeftMatchSlot(std::span<Match3Slot* const> slots) {
  // Y grows upwards, so the smallest -Y is the top row, and X decides within it. Of (2, 1), (2, 2)
  // and (1, 2) the keys are (-1, 2), (-2, 2) and (-2, 1), which picks (1, 2). There must be at
  // least one slot.
  return (*std::ranges::min_element(slots, {},
                                    [](const Match3Slot* slot) { return std::pair(-slot->Pos.Y, slot->Pos.X); }))
      ->Pos;
}

void BarrelComponent::DestroyBarrel(GameBoardResults& results, Vec2Int fruit) {
  results.AddViewResult(BarrelMathedResult{nullptr, fruit, Slot()->Pos});
}

void BarrelComponent::TurnBarrelIntoFruit(GameBoardResults& results) {
  Match3Chip& chip = *Chip();
  auto* colour = chip.GetComponent<ColorPieceMatchingComponent>();
  // A barrel that is a fruit already is left alone, so a second event shows no second result.
  if (!colour || colour->MatchingType == ChipMatching::Fruit) return;
  IsTurnedIntoFruit = true;
  // The flag changes what GetLockedComponents answers; with a stale cache the hit in progress
  // could still destroy the new fruit.
  Slot()->InvalidateLockedComponentsCache();
  colour->MatchingType = ChipMatching::Fruit;
  results.AddViewResult(BarrelMathedResult{&chip, Slot()->Pos, Slot()->Pos});
  chip.GetOrAddComponent<CanBeAffectedBySuperGlintBombFlagComponent>();
  // Only a level with a goal for fruits needs them to be collected and scored.
  if (!IsColourCollected(GameBoard()->Level, ChipMatching::Fruit)) return;
  chip.GetOrAddComponent<CollectableFlagComponent>();
  chip.GetOrAddComponent<ScoreComponent>();
  chip.GetOrAddComponent<ScoreTotalCounterComponent>();
}

void BarrelRemoverComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.Barrel.BarrelRemoverComponent");
  // Must stay below the barrel's 2: RemoveComponents looks at a flag that the barrel sets while
  // handling the same event.
  is.Priority(-1);
  is.Handles<&BarrelRemoverComponent::ProcessChipDestroyAttempt>();
  is.Handles<&BarrelRemoverComponent::ProcessEnchanted>();
  is.Handles<&BarrelRemoverComponent::ProcessChipMatched>();
}

void BarrelRemoverComponent::RemoveComponents() {
  Match3Chip& chip = *Chip();
  const auto* barrel = chip.GetComponent<BarrelComponent>();
  if (!barrel || !barrel->IsTurnedIntoFruit) return;
  chip.RemoveComponent<BarrelComponent>();
  // Comes last because it removes this very component; nothing of it is used afterwards.
  chip.RemoveComponent<BarrelRemoverComponent>();
}

void DefineBarrel(PieceDefinitions& pieces) {
  // SwapHandlerComponent is only made known to level documents here; the feature below does not
  // include it.
  pieces.Components<BarrelComponent, BarrelRemoverComponent, SwapHandlerComponent>();
  pieces.Feature("ChipBarrel")
      .With(Make<ColorPieceMatchingComponent>(ChipMatching::Barrel))
      .With<BarrelComponent, BarrelRemoverComponent>()
      .With(FallingPiece())
      .Makes("ChipFruit");
}

}  // namespace lumora::puzzle
