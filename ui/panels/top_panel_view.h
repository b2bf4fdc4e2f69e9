#pragma once
#include <memory>

#include "engine/widgets/controls.h"
#include "framework/views/buttons.h"

namespace lumora {

class Canvas;
class SignalBus;
struct IAudioManager;

// The strip at the top of the map: what the player owns, and the ways to the settings and the switches for sound. While
// a level hides it, a button of its own leads to the switches.
class TopPanelView final : public Component {
 public:
  void SetItemsAmount(int gold, int gem);
  void ShowMovableSettingsButton();
  void ShowSettingsPopupIcon();

  void ChangeSettingsIconsContainerEnabled();
  void OnOpenSettingsButtonClick();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void LateUpdate() override;

 private:
  void ShowWay(bool inLevel);  // to the settings; the switches close where the player comes from
  void FollowSettings();       // the sound is switched elsewhere, too
  void OnMusicChanged(bool isOn);
  void OnFxChanged(bool isOn);

  Ref<Text> goldText, gemText;
  Ref<Object> settingsMovableButton, settingsPopupButton, settingIconsContainer;
  Ref<ToggleSpriteSwap> musicToggle, fxToggle;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<SignalBus> signalBus;
};

// For a counter of the HUD that the top panel has, too: it only shows where it stands over popups, or where the panel
// does not.
class TopPanelDouble final : public Component {
 public:
  void Describe(Fields&) override {}
  void LateUpdate() override;

 private:
  Ref<TopPanelView> panel;
};

}  // namespace lumora
