/*
 * Answers questions about one chest from the saved profile and the current time. Each answer that
 * can change goes through Entry, which looks the chest up anew, so nothing here needs to be told
 * of a change.
 */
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
      time(std::move(time)) {}

// Not a mere lookup: it may shorten the saved waiting time, and it refreshes the copy that is
// returned once the chest has left its slot.
const ChestInSlot& ChestState::Entry() {
  const auto found = std::ranges::find(profile->ChestsInSlot, last.Id, &ChestInSlot::Id);
  if (found == profile->ChestsInSlot.end()) return last;
  // The clock may have been ahead until the server told the time: nobody waits longer than for one started now.
  const DateTime latest = time->GetCurrentTime() + std::chrono::minutes(config.MinutesToUnlock);
  found->WillBeOpenedAt = std::min(found->WillBeOpenedAt, latest);
  return last = *found;
}

// Asking can change the profile: the first call after the time has run out frees the place of the
// active chest.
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

// A chest not yet started costs as much as its full duration.
int ChestState::GemsToPurchase() { return Entry().IsFree ? 0 : prices->PriceOf(RemainTime()); }

}  // namespace lumora
