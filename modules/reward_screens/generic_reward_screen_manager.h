#pragma once
#include "engine/services/signals.h"
#include "framework/contracts/rewards.h"
#include "framework/popups/popup.h"

namespace lumora {

// Shows items that were granted with their counters frozen. None stays so behind it, whatever became of the screen.
class GenericRewardScreenManager : public IGenericRewardScreenManager {
 public:
  void Inject(Injector& needs);
  void ShowRewards(const std::string& text, const Items& items, Callback onClose, bool startAtOnce) override;

 private:
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
  std::shared_ptr<SignalBus> signalBus;
  PopupOpener popups;
};

}  // namespace lumora
