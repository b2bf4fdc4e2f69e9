#pragma once
#include "engine/services/signals.h"
#include "modules/puzzle/level_popup.h"

namespace lumora {

// A lost level: once more, or back to the map.
class ZudaDerLosePopupView final : public LevelPopup {
 public:
  void OnExitHandler();
  void OnReplayHandler();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(signalBus); }
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void OnLevelLost();

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ZudaDerLosePopupViewEntity> cachedLevel;
};

}  // namespace lumora
