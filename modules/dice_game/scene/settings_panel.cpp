/*
 * Runs the settings panel of the dice scene and its two-picture buttons. OnOpenSettingsClick only
 * fires a signal; Show does the opening and sets fader and button states afresh, while closing
 * plays the way out and then switches the panel off. The one handle, running, holds either the
 * wait for a popup or the way out, and settingsPanelIsOpened leaves repeated calls of Show or
 * OnCloseButtonClick without effect.
 */
#include "modules/dice_game/scene/settings_panel.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"

namespace lumora::yatzy {

void StateButton::Describe(Fields& fields) {
  fields("OnState", OnState);
  fields("OffState", OffState);
}

void StateButton::Created() {
  Keep(Owner().Get<Button>()->onClick.On([this] { OnClick.Fire(); }));
}

void StateButton::SetState(bool isOn) {
  OnState->SetActive(isOn);
  OffState->SetActive(!isOn);
}

// --- the panel

void SettingsViewManager::Describe(Fields& fields) {
  fields("panelAnimator", panelAnimator);
  fields("faderContainer", faderContainer);
  fields("closeSettingsButton", closeSettingsButton);
  fields("homeButton", homeButton);
  fields("soundButton", soundButton);
  fields("musicButton", musicButton);
  fields("timeToDeactivate", timeToDeactivate);
  fields.Operation("OnCloseButtonClick", &SettingsViewManager::OnCloseButtonClick);
  fields.Operation("OnOpenSettingsClick", &SettingsViewManager::OnOpenSettingsClick);
}

void SettingsViewManager::Inject(Injector& needs) {
  needs(audioManager);
  needs(faderManager);
  needs(popupViewManager);
  needs(signalBus);
}

void SettingsViewManager::Start() {
  for (const auto& button : {closeSettingsButton, homeButton})
    Keep(button->onClick.On([this] { OnCloseButtonClick(); }));
  Keep(soundButton->OnClick.On([this] { SwitchSound(); }));
  Keep(musicButton->OnClick.On([this] { SwitchMusic(); }));
}

void SettingsViewManager::OnOpenSettingsClick() { signalBus->Fire(OpenSettingsButtonClickedSignal{}); }

// The game's own settings hear the same signal, and ask for the panel a second time.
void SettingsViewManager::Show() {
  // exchange returns the old value: the first call gets false and goes on, the second gets true
  // and leaves.
  if (std::exchange(settingsPanelIsOpened, true)) return;
  Object& panel = panelAnimator->Owner();
  panel.SetActive(false);  // begins anew if it was just leaving
  panel.SetActive(true);
  faderManager->SetFader(*faderContainer);
  soundButton->SetState(audioManager->IsFxEnabled());
  musicButton->SetState(audioManager->IsMusicEnabled());
  // Ends a HidePanel that is still waiting, whose SetActive(false) would otherwise put away the
  // panel just reopened.
  running.Stop();
  running = Run([this] { return CloseAfterPopup(); });
}

// Waits first for a popup to come, then until none is left. If none comes, the first wait goes on
// until OnCloseButtonClick stops it.
Routine SettingsViewManager::CloseAfterPopup() {
  co_await Until([this] { return popupViewManager->IsPopups(); });
  co_await Until([this] { return !popupViewManager->IsPopups(); });
  // OnCloseButtonClick stops what running holds, which would be this very routine, so the handle
  // is let go first.
  running = {};
  OnCloseButtonClick();
}

void SettingsViewManager::OnCloseButtonClick() {
  if (!std::exchange(settingsPanelIsOpened, false)) return;
  faderManager->Disable(*faderContainer);
  running.Stop();
  running = Run([this] { return HidePanel(); });
}

Routine SettingsViewManager::HidePanel() {
  panelAnimator->SetTrigger("Out");
  co_await Seconds(timeToDeactivate);
  panelAnimator->Owner().SetActive(false);
}

void SettingsViewManager::SwitchSound() {
  // Read before the change: if it was on, the sound is set to Disabled and the button shows
  // OffState.
  const bool wasOn = audioManager->IsFxEnabled();
  audioManager->ChangeFxVolumeAndSave(wasOn ? AudioVolume::Disabled : AudioVolume::Enabled);
  soundButton->SetState(!wasOn);
}

void SettingsViewManager::SwitchMusic() {
  const bool wasOn = audioManager->IsMusicEnabled();
  audioManager->ChangeMusicVolumeAndSave(wasOn ? AudioVolume::Disabled : AudioVolume::Enabled);
  musicButton->SetState(!wasOn);
}

void SettingsViewManager::CheckContent(ContentCheck& check) const {
  if (!panelAnimator->HasParameter("Out")) check.Refuse(*this, "its panel's animator lacks the trigger Out");
}

}  // namespace lumora::yatzy
