/*
 * Runs a dragon that guards its coins. The first trigger makes it take off, and while it is away
 * each further one collects a coin. Matches and double enchanted pieces reach it through one set
 * of triggers, destroy attempts through another. The manager watches the board between turns and
 * sends the event that brings the dragon back.
 */
#include "puzzle/features/obstacles/dragon.h"

#include <algorithm>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void DragonComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.Dragon.DragonComponent");
  is.Priority(2000);
  is.Handles<&DragonComponent::ProcessReturn>();
  is.Handles<&DragonComponent::ProcessComplete>();
  is.Handles<&DragonComponent::ProcessDestroyAttempt>();
  is.Handles<&DragonComponent::ProcessDoubleEnchanted>();
  is.Handles<&DragonComponent::ProcessSuccessMatch>();
  is.Handles<&DragonComponent::ProcessInit>();
  is.Key<&DragonComponent::boosterTriggers>("boosterTriggers");
  is.Key<&DragonComponent::matchTriggers>("matchTriggers");
  is.WrittenKey<&DragonComponent::IsGuarded>("IsGuarded");
  is.WrittenKey<&DragonComponent::IsActivatedByBooster>("IsActivatedByBooster");
  is.WrittenKey<&DragonComponent::IsActivatedByBoosterWhenGuarded>("IsActivatedByBoosterWhenGuarded");
}

void DragonComponent::ProcessInit(GameBoardResults&, const InitEvent&) {
  boosterTriggers.Spread(*this);
  matchTriggers.Spread(*this);
  Match3GameBoard& board = *GameBoard();
  // Prepares the cells from which boosters reach the dragon. A cell outside the board is logged
  // and skipped, and an empty one gets a piece, because the components need one to sit on.
  // GetOrAddComponent leaves parts that are already there as they are.
  for (const auto& place : DragonBoosterSpreadSet.Places) {
    Vec2Int position = Slot()->Pos + place.Delta;
    Match3Slot* slot = board[position];
    if (!slot) {
      board.Loger.LogError("no enough space for dragon feature on gameboard. Slot " + position.ToString() +
                           " is null. Slot will be skipped");
      continue;
    }
    if (!slot->Chip()) {
      board.Loger.LogError("no chip on slot " + position.ToString() + " new chip with id -1 will be created");
      slot->SetChip(std::make_unique<Match3Chip>(-1));
    }
    slot->Chip()->GetOrAddComponent<DestructibleChipComponent>();
    slot->Chip()->GetOrAddComponent<DestructibleChipComponentLocker>();
    slot->Chip()->GetOrAddComponent<ImmovableChipComponent>();
  }
}

void DragonComponent::Trigger(GameBoardResults& results) {
  // The trigger that ends the guard gives no coin: of three triggers on a guarded dragon, two
  // collect.
  if (IsGuarded) {
    IsGuarded = false;
    results.AddViewResult(DragonTakeoffAnimationResult{Slot()->Pos});
  } else {
    results.AddEvent<DragonCoinCollectedEvent>(Slot(), 0);
  }
}

void DragonComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
  int32_t match = event.InnerEvent->MatchID;
  // One match can arrive through several cells, so its id counts once until the dragon returns. An
  // event that is not meant for these triggers leaves no id behind.
  if (!matchTriggers.IsValidTriggerEvent(event) || std::ranges::count(*matchIds, match)) return;
  matchIds->push_back(match);
  Trigger(results);
}

void DragonComponent::ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event) {
  if (matchTriggers.IsValidTriggerEvent(event)) Trigger(results);
}

void DragonComponent::ProcessDestroyAttempt(GameBoardResults& results, const DestroyAttemptTriggeredEvent& event) {
  if (!boosterTriggers.IsValidTriggerEvent(event) || IsActivatedByBoosterWhenGuarded) return;
  // Must come before Trigger, which clears IsGuarded. Once the flag is set, further destroy
  // attempts are turned away, so a blast over several cells wakes the dragon without also taking
  // coins. A dragon that is already away has no such limit and gives a coin for each attempt.
  if (IsGuarded) IsActivatedByBoosterWhenGuarded = true;
  IsActivatedByBooster = true;
  Trigger(results);
}

void DragonComponent::ProcessReturn(GameBoardResults& results, const DragonReturnsAfterTurn&) {
  // The ids go with the guard. IsActivatedByBoosterWhenGuarded is not reset here.
  matchIds->clear();
  IsGuarded = true;
  IsActivatedByBooster = false;
  results.AddViewResult(DragonLandingAnimationResult{Slot()->Pos});
}

// ---- DragonManager ----

DragonComponent* DragonManager::FindDragonComponent() const {
  for (const Match3Slot* slot : GameBoard().AllSlots()) {
    // The first dragon found is the one the manager serves; a second on the board would not be
    // brought back.
    if (auto* dragon = OnPiece<DragonComponent>(slot)) return dragon;
  }
  return nullptr;
}

void DragonManager::ProcessGameBoardProcessFinished(const GameBoardProcessFinishedEvent&) {
  const DragonComponent* dragon = FindDragonComponent();
  if (!dragon || !dragon->IsActivatedByBoosterWhenGuarded) return;
  Results().AddEvent<DragonGameFieldProcessingComplete>(dragon->Slot(), 0);
}

void DragonManager::ProcessGameBoardStable(const GameBoardStableEvent&) {
  const DragonComponent* dragon = FindDragonComponent();
  if (!dragon || dragon->IsGuarded || !successSwipe) return;
  // Used up at once, so that a board that becomes stable twice in a turn counts one turn.
  successSwipe = false;
  // Woken by a match, the dragon stays away for this turn and the next: the counter reaches 1,
  // then 2. If a booster has hit it, 1 is enough. Resetting the counter gives the next flight its
  // full time.
  if (++turnsCounter < 2 && !dragon->IsActivatedByBooster) return;
  turnsCounter = 0;
  Results().AddEvent<DragonReturnsAfterTurn>(dragon->Slot(), 0);
}

void DefineDragon(PieceDefinitions& pieces) {
  pieces.Components<DragonBodyComponent, DragonComponent>();
  pieces.Feature("Dragon").With<DragonComponent, ImmovableChipComponent>().NeedsSwaps = true;
  pieces.Feature("DragonBody").With<DragonBodyComponent, ImmovableChipComponent>();
  pieces.Goal<DragonCoinCollectedTarget>().Needs<DragonComponent>();
}

}  // namespace lumora::puzzle
