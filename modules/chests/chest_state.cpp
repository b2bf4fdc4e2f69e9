#include "modules/chests/chest_state.h"

#include <algorithm>

namespace lumora {

ChestState::ChestState(const ChestInSlot& chest, lumora::ChestId type, ChestConfig config,
                       std::shared_ptr<const ChestsConfig> prices, std::shared_ptr<ChestsPlayerProfileState> profile,
                       std::shared_ptr<ITimeManager> time)
    : last(chest),
      type(std::move(type)),
      config(std::move(config)),
      prices(std::move(prices)),
      profile(std::move(profile)),
      time(std::move(time)) {
  // After a wrong clock nobody waits longer than for a chest that is started now.
  const DateTime latest = this->time->GetCurrentTime() + std::chrono::minutes(this->config.MinutesToUnlock);
  const auto saved = std::ranges::find(this->profile->ChestsInSlot, last.Id, &ChestInSlot::Id);
  if (saved != this->profile->ChestsInSlot.end()) saved->WillBeOpenedAt = std::min(saved->WillBeOpenedAt, latest);
}

const ChestInSlot& ChestState::Entry() {
  const auto found = std::ranges::find(profile->ChestsInSlot, last.Id, &ChestInSlot::Id);
  if (found != profile->ChestsInSlot.end()) last = *found;
  return last;
}

ChestStateEnum ChestState::State() {
  using enum ChestStateEnum;
  const ChestInSlot& chest = Entry();
  if (!chest.IsStarted()) return profile->ActiveChest.IsEmpty() ? Available : Locked;
  if (chest.WillBeOpenedAt >= time->GetCurrentTime()) return Unlocking;
  if (profile->ActiveChest == chest.Id)
    profile->ActiveChest = {};  // another may be started; saved with what comes next
  return Claimable;
}

TimeSpan ChestState::RemainTime() {
  const ChestInSlot& chest = Entry();
  if (!chest.IsStarted()) return std::chrono::minutes(config.MinutesToUnlock);
  return std::max(chest.WillBeOpenedAt - time->GetCurrentTime(), TimeSpan(0));
}

int ChestState::GemsToPurchase() { return Entry().IsFree ? 0 : prices->PriceOf(RemainTime()); }

}  // namespace lumora
