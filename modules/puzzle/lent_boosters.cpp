#include "modules/puzzle/lent_boosters.h"

#include <utility>

#include "engine/services/container.h"

namespace lumora {

void LentBoosters::Inject(Injector& needs) {
  needs(itemsManager);
  needs(profileManager);
}

// The items and the note of them change in one frame, so that a kill leaves both or neither.
void LentBoosters::Spend(const Guid& booster) {
  itemsManager->DisposeItem({booster, 1}, "");
  profileManager->GetOrEmpty<LentBoostersPlayerProfile>()->Boosters.push_back(booster);
  profileManager->Save();
}

void LentBoosters::GiveBack() {
  Items items;
  for (const Guid& booster : std::exchange(profileManager->GetOrEmpty<LentBoostersPlayerProfile>()->Boosters, {}))
    items.push_back({booster, 1});
  if (items.empty()) return;
  itemsManager->GrantItems(items, "", false);
  profileManager->Save();
}

void LentBoosters::OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal) {
  GiveBack();  // of a level that another replaces
  movesLeft = signal.AwailableMoves;
}

// A booster may add some before the first is made.
void LentBoosters::OnMovesChanged(const OnLevelMovesChangedSignal& signal) {
  if (signal.MovesAmount >= std::exchange(movesLeft, signal.MovesAmount)) return;
  auto& boosters = profileManager->GetOrEmpty<LentBoostersPlayerProfile>()->Boosters;
  if (std::exchange(boosters, {}).empty()) return;
  profileManager->Save();
}

}  // namespace lumora
