#pragma once
#include "engine/services/signals.h"
#include "modules/puzzle/level_popup.h"

namespace lumora {

struct ZudaDerQuitPopupViewEntity : BaseEntity {};

// Asks before a level is given up.
class ZudaDerQuitPopupView final : public LevelPopup {
 public:
  void FailLevel();           // the level ends when the popup has closed
  void FireGameExitSignal();  // once for each opening

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
  bool exitGameWasSent = false;
  Subscription leaving;
};

}  // namespace lumora
