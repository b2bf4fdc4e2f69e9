#pragma once
#include <memory>

#include "engine/animation/animator.h"
#include "engine/services/signals.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/views.h"
#include "ui/popups/fader_view_manager.h"

namespace lumora::yatzy {

// A button that shows one of two objects.
class StateButton final : public Component {
 public:
  Event<> OnClick;

  void SetState(bool isOn);
  void Describe(Fields& fields) override;
  void Created() override;

 private:
  Ref<Object> OnState, OffState;
};

// The settings of the dice scene. The panel is open until the player closes it, or a popup that came over it has gone.
class SettingsViewManager final : public Component, public ISettingsViewManager {
 public:
  void Show() override;
  void OnCloseButtonClick();
  void OnOpenSettingsClick();  // for a button of the scene
  bool IsOpen() const { return settingsPanelIsOpened; }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void SwitchSound();
  void SwitchMusic();
  Routine CloseAfterPopup();
  Routine HidePanel();

  Ref<Animator> panelAnimator;  // its object is the panel
  Ref<Object> faderContainer;
  Ref<Button> closeSettingsButton, homeButton;
  Ref<StateButton> soundButton, musicButton;
  float timeToDeactivate = 1;  // seconds for the panel to leave
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<FaderViewManager> faderManager;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::shared_ptr<SignalBus> signalBus;
  Routines::Handle running;
  bool settingsPanelIsOpened = false;
};

}  // namespace lumora::yatzy
