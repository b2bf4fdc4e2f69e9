#include "modules/puzzle/taken_boosters.h"

#include <utility>

#include "engine/services/container.h"

namespace lumora {

void TakenBoosters::Inject(Injector& needs) { needs(itemsManager); }

void TakenBoosters::Take(const Guid& booster) { taken.push_back({booster, 1}); }

void TakenBoosters::OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal) {
  taken.clear();
  movesLeft = signal.AwailableMoves;
}

// A booster may add some before the first is made.
void TakenBoosters::OnMovesChanged(const OnLevelMovesChangedSignal& signal) {
  if (signal.MovesAmount >= std::exchange(movesLeft, signal.MovesAmount)) return;
  if (const Items spent = std::exchange(taken, {}); !spent.empty()) itemsManager->DisposeItems(spent, "");
}

}  // namespace lumora
