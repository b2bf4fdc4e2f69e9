#pragma once
#include "engine/widgets/controls.h"
#include "framework/contracts/customization.h"
#include "framework/popups/popup.h"

namespace lumora {

// Not this game's settings, which are the SettingsPopupView: these are for a game whose top panel has the switches for
// sound (the profile `panels`), and lead to the player's figure.
class LumoraSettingsPopupView final : public Popup<"SettingsPopup"> {
 public:
  void Show();  // the figure's screen, in the place of this one

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { popups.Inject(needs); }
  void Start() override;

 private:
  Ref<Button> customizeBtn;
  PopupOpener popups;
};

}  // namespace lumora
