/*
 * Opens all chests to show their rewards and, unless it is for good, closes them when the time is
 * up and tells when the last one is shut.
 */
#include "modules/shell_game/rewards_manager.h"

#include "engine/services/container.h"

namespace lumora::shell_game {

void RewardsManager::Inject(Injector& needs) { needs(settings); }

void RewardsManager::Show(bool forever) {
  isStarted = true;
  showForever = forever;
  timeLeft = settings->ShowDuration;
  for (const auto& chest : *chests) chest->ShowReward();
  LidsMoved.Fire();
}

void RewardsManager::Reset() {
  isStarted = false;
  closing.clear();
  hearing.clear();
}

void RewardsManager::FixedTick(float seconds) {
  if (!isStarted || showForever) return;
  timeLeft -= seconds;
  if (timeLeft <= 0) CloseAll();
}

// A chest that the player has opened stays so, and nobody waits for it.
void RewardsManager::CloseAll() {
  // Stops the countdown, so the closing starts only once, and forgets earlier waits.
  Reset();
  for (const auto& chest : *chests) {
    if (chest->IsOpened()) continue;
    closing.push_back(chest.get());
    hearing.push_back(chest->Closed.On([this](IChest& closed) { OnClosed(closed); }));
  }
  // Closing begins only after every awaited chest is listed; otherwise an early Closed could empty
  // the list too soon.
  for (const auto& chest : *chests) chest->Close();
  LidsMoved.Fire();
}

void RewardsManager::OnClosed(IChest& chest) {
  // A chest that closes again or was not awaited is ignored.
  if (std::erase(closing, &chest) == 0 || !closing.empty()) return;
  hearing.clear();
  RewardsShown.Fire();
}

}  // namespace lumora::shell_game
