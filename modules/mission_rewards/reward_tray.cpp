/*
 * Shows the counters of the rewards being collected and lines them up in centred rows. When
 * collecting starts, a signal brings the item ids, and every counter below this object is made
 * visible or transparent. Hidden ones stay in place as objects, so they can still be found.
 */
#include "modules/mission_rewards/reward_tray.h"

#include <algorithm>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/canvas.h"
#include "framework/contracts/rewards.h"
#include "ui/hud/resource_view.h"

namespace lumora {

void RewardTray::Describe(Fields& fields) {
  fields("perRow", perRow);
  fields("distance", distance);
}

void RewardTray::Inject(Injector& needs) { needs(signalBus); }

void RewardTray::Created() {
  Keep(signalBus->On<StartCollectingRewardsSignal>([this](const auto& signal) { Show(signal.RewardIds); }));
  // Nothing is wanted yet, so all counters begin transparent.
  Show({});
}

void RewardTray::Show(const std::vector<Guid>& items) {
  std::vector<Object*> shown;
  for (HudResourceView* counter : Owner().All<HudResourceView>(Include::Inactive)) {
    const bool isWanted = std::ranges::count(items, counter->itemId.Guid) > 0;
    counter->Owner().GetOrAdd<CanvasGroup>().alpha = isWanted;
    if (isWanted) shown.push_back(&counter->Owner());
  }
  const int count = static_cast<int>(shown.size());
  for (int i = 0; i < count; ++i) {
    const int row = i / perRow, inRow = std::min(count - row * perRow, perRow);
    // Each row is centred by its own length. With six counters, four to a row, the first row lies
    // at -382.5, -127.5, 127.5 and 382.5, and the last two at -127.5 and 127.5, one row distance
    // on.
    shown[i]->SetAnchoredPosition({(i % perRow - (inRow - 1) / 2.0f) * distance.x, row * distance.y});
  }
}

}  // namespace lumora
