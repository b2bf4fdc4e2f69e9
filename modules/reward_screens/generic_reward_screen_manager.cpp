#include "modules/reward_screens/generic_reward_screen_manager.h"

#include <set>

#include "engine/services/container.h"
#include "modules/reward_screens/reward_screen_popup.h"

namespace lumora {

void GenericRewardScreenManager::Inject(Injector& needs) {
  needs(catalogue);
  needs(signalBus);
  popups.Inject(needs);
}

void GenericRewardScreenManager::ShowRewards(const std::string& text, const Items& items, Callback onClose,
                                             bool startAtOnce) {
  RewardScreenDataEntity data{text, {}, startAtOnce};
  std::set<Guid> frozen;
  for (const BaseInventoryItemEntity& item : items) {
    frozen.insert(item.Id);
    if (const auto information = catalogue->GetItemById(item.Id); information && information->Icon)
      data.Items.push_back({item, information->Icon});
  }
  const auto end = [frozen, onClose, signals = signalBus] {
    for (const Guid& item : frozen) signals->Fire(UnlockInventoryItemSignal{item});
    Call(onClose);
  };
  if (data.Items.empty()) return end();
  popups.Open<RewardScreenPopup>(std::move(data), {.HideFader = true,
                                                   .OnClosed = [end](RewardScreenPopup&) { end(); },
                                                   .OnFailed = [end](const std::exception&) { end(); }});
}

}  // namespace lumora
