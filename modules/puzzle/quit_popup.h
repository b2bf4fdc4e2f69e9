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

// Asks before a level is given up. The last pieces may still move meanwhile: once they have ended the level, there is
// nothing left to ask, and it closes. While they are about to win it, nobody gives it up either.
class ZudaDerQuitPopupView final : public Popup<"QuitGamePopup", ZudaDerQuitPopupViewEntity> {
 public:
  void FailLevel();           // the player leaves when the popup has closed; not if the level ends by itself
  void FireGameExitSignal();  // once for each opening
  void Update() override;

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
