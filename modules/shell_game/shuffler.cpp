/*
 * Runs a shuffle as a chain of timed swaps. Start begins the first swap at once, and FixedTick
 * counts timeLeft down for both swaps and the pauses between them. When it runs out, Land puts the
 * chests exactly on each other's cells, then the next phase or Ended follows. SetUp must come
 * before Start, and the chests it is given must outlive the shuffle.
 */
#include "modules/shell_game/shuffler.h"

#include "engine/services/container.h"

namespace lumora::shell_game {

void Shuffler::Inject(Injector& needs) {
  needs(game);
  needs(settings);
  needs(random);
}

void Shuffler::SetUp(const Chests& all, float length) {
  chests = &all;
  minSwapLength = length;
}

void Shuffler::Start() {
  isStarted = true;
  isWaitingForAfterSwapDelay = false;
  swapsCount = game->SwapsAmount;
  currentSwapNumber = 0;
  StartSwap();
}

void Shuffler::Reset() {
  isStarted = false;
  swap = {};
}

void Shuffler::FixedTick(float seconds) {
  if (!isStarted) return;
  timeLeft -= seconds;
  if (timeLeft > 0) return;
  // After a pause there is no swap to land, and Land returns at once.
  Land();
  if (swapsCount < 1) {
    isStarted = false;
    Ended.Fire();
  } else if (std::exchange(isWaitingForAfterSwapDelay, !isWaitingForAfterSwapDelay)) {
    StartSwap();
  } else {
    timeLeft = game->SwapDelay;
  }
}

void Shuffler::StartSwap() {
  Chests closed;
  for (const auto& chest : *chests)
    if (!chest->IsOpened()) closed.push_back(chest);
  Chests first = closed;
  if (currentSwapNumber == 0) std::erase_if(first, [](const auto& chest) { return !chest->HasReward(); });
  const auto draw = [&](const Chests& from) { return from[random->NextInt(0, static_cast<int>(from.size()))]; };

  swap.first = draw(first);
  std::erase(closed, swap.first);
  swap.second = draw(closed);
  swap.firstCell = swap.first->Position();
  swap.secondCell = swap.second->Position();
  timeLeft = game->SwapDuration;
  // A duration of 0.4 over twice minSwapLength becomes 0.8, which keeps the speed even.
  if (settings->ScaleDurationBasedOnDistance) timeLeft *= (swap.firstCell - swap.secondCell).Length() / minSwapLength;
  swap.first->SwapWith(*swap.second, timeLeft);
  swap.second->SwapWith(*swap.first, timeLeft);
  --swapsCount;
  ++currentSwapNumber;
  SwapStarted.Fire();
}

// The chests move by the frame and may still have a bit to go.
void Shuffler::Land() {
  if (!swap.first) return;
  swap.first->SetPosition(swap.secondCell);
  swap.second->SetPosition(swap.firstCell);
  swap = {};
}

}  // namespace lumora::shell_game
