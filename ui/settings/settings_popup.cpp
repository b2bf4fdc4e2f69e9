#include "ui/settings/settings_popup.h"

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "ui/settings/settings_child_popups.h"

namespace lumora {

void SettingsPopupAvatarView::Describe(Fields& fields) {
  fields("image", image);
  fields("avatarButton", avatarButton);
  fields("figureTemplate", figureTemplate);
}

void SettingsPopupAvatarView::Inject(Injector& needs) {
  needs(container);
  needs.Optional(customization);
}

void SettingsPopupAvatarView::Created() {
  if (avatarButton) Keep(avatarButton->onClick.On([this] { OnAvatarTap.Fire(cachedAvatarId); }));
}

void SettingsPopupAvatarView::Show(IAvatarManager& avatars, const std::string& avatarId) {
  cachedAvatarId = avatarId;
  const bool isPlayer = figureTemplate && customization && !customization->Name().empty() && image &&
                        avatars.GetAllIds().front() == avatarId;
  if (isPlayer && !figure) figure = Instantiate(*container, *figureTemplate, &image->Owner());
  if (figure) figure->SetActive(isPlayer);
  if (image) image->SetEnabled(!isPlayer);
  if (isPlayer) return;
  avatars.Get(avatarId, [=, self = Ref(*this)](const std::shared_ptr<Texture>& picture) {
    if (self && self->cachedAvatarId == avatarId) self->Show(picture);
  });
}

void SettingsPopupAvatarView::Show(const std::shared_ptr<Texture>& picture) {
  if (image) image->sprite = std::make_shared<Sprite>(picture);
}

void SettingsPopupView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("userNameLabel", userNameLabel);
  fields("soundToggle", soundToggle);
  fields("musicToggle", musicToggle);
  fields("currentAvatar", currentAvatar);
  fields("changeAvatarButton", changeAvatarButton);
  fields("changeNameButton", changeNameButton);
  fields("infoButton", infoButton);
}

void SettingsPopupView::Inject(Injector& needs) {
  needs(audioManager);
  needs(avatarManager);
  popups.Inject(needs);
}

void SettingsPopupView::Initialized() {
  const SettingsPopupViewEntity& shown = *Data();
  if (userNameLabel) userNameLabel->text = shown.Name;
  if (soundToggle) soundToggle->SetOn(shown.IsSoundEnabled);
  if (musicToggle) musicToggle->SetOn(audioManager->IsMusicEnabled());
  if (currentAvatar && !shown.AvatarId.empty()) currentAvatar->Show(*avatarManager, shown.AvatarId);
}

void SettingsPopupView::Start() {
  const auto volume = [](bool isOn) { return isOn ? AudioVolume::Enabled : AudioVolume::Disabled; };
  if (soundToggle)
    Keep(soundToggle->onChanged.On([=, this](bool isOn) {
      Data()->IsSoundEnabled = isOn;
      audioManager->ChangeFxVolumeAndSave(volume(isOn));
    }));
  if (musicToggle)
    Keep(musicToggle->onChanged.On([=, this](bool isOn) { audioManager->ChangeMusicVolumeAndSave(volume(isOn)); }));

  const auto onClick = [this](const Ref<Button>& button, auto open) {
    if (button) Keep(button->onClick.On(open));
  };
  onClick(changeAvatarButton, [this] { popups.Open<ChangeAvatarPopupView>(Data()); });
  onClick(changeNameButton, [this] { popups.Open<ChangingNamePopupView>(Data()); });
  onClick(infoButton, [this] { popups.Open<InformationPopupView>(Data()); });
}

}  // namespace lumora
