#pragma once
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "puzzle/view/level_end.h"

namespace lumora {

// A lost level: once more, or back to the map.
class ZudaDerLosePopupView final : public LosePopup {
 public:
  void OnExitHandler();
  void OnReplayHandler();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(signalBus); }
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
