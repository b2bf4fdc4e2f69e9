#pragma once
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/popups/popup.h"

namespace lumora {

struct ZudaDerQuitPopupViewEntityResult {
  bool ShouldExit = false;
};
struct ZudaDerQuitPopupViewEntity {
  ZudaDerQuitPopupViewEntityResult Result;  // left as it is: the popup ends the level itself
  Level Played = nullptr;
};

// Asks before a level is given up.
class ZudaDerQuitPopupView final : public Popup<"QuitGamePopup", ZudaDerQuitPopupViewEntity> {
 public:
  void FailLevel();           // the level ends when the popup has closed
  void FireGameExitSignal();  // once for each opening

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override { exitGameWasSent = false; }

  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
  bool exitGameWasSent = false;
  Subscription leaving;
};

}  // namespace lumora
