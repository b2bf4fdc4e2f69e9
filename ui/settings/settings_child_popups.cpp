#include "ui/settings/settings_child_popups.h"

#include "base/text.h"
#include "engine/assets/content_check.h"
#include "engine/device/device.h"
#include "engine/objects/template.h"

namespace lumora {

// --- the avatar

void ChangeAvatarPopupAvatarView::Describe(Fields& fields) {
  SettingsPopupAvatarView::Describe(fields);
  fields("selectedIcon", selectedIcon);
}

void ChangeAvatarPopupAvatarView::SetSelected(bool selected) {
  isSelected = selected;
  if (selectedIcon) selectedIcon->SetActive(selected);
}

void ChangeAvatarPopupView::Describe(Fields& fields) {
  SettingsChildPopup::Describe(fields);
  fields("avatarsContainer", avatarsContainer);
  fields("avatarTemplate", avatarTemplate);
  fields.Operation("Save", &ChangeAvatarPopupView::Save);
}

void ChangeAvatarPopupView::Inject(Injector& needs) {
  needs(container);
  needs(avatarManager);
}

void ChangeAvatarPopupView::Initialized() {
  for (const std::string& id : Data()->AllAvatarsIds) {
    Object& entry = Instantiate(*container, *avatarTemplate, avatarsContainer.Get());
    entry.name = id;
    entry.SetActive(true);
    auto& avatar = *entry.Get<ChangeAvatarPopupAvatarView>();
    avatar.Show(*avatarManager, id);
    avatar.SetSelected(false);
    Keep(avatar.OnAvatarTap.On([this, &avatar](const std::string&) { Select(avatar); }));
    if (id == Data()->AvatarId) Select(avatar);
  }
}

void ChangeAvatarPopupView::Select(ChangeAvatarPopupAvatarView& avatar) {
  if (currentAvatar) currentAvatar->SetSelected(false);
  currentAvatar = avatar;
  avatar.SetSelected(true);
}

void ChangeAvatarPopupView::Save() {
  if (!currentAvatar || !avatarManager->ChangeAvatar(currentAvatar->CachedAvatarId())) return;
  Data()->AvatarId = currentAvatar->CachedAvatarId();
  currentAvatar->Show(*avatarManager, Data()->AvatarId);
}

void ChangeAvatarPopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Save");
  check.MustCall(*this, "Close");
}

// --- the name

void ChangingNamePopupView::Describe(Fields& fields) {
  SettingsChildPopup::Describe(fields);
  fields("userNameInputField", userNameInputField);
  fields.Operation("OnChangeName", &ChangingNamePopupView::OnChangeName);
}

void ChangingNamePopupView::Initialized() { userNameInputField->SetText(Data()->Name); }

void ChangingNamePopupView::OnChangeName() {
  const std::string& name = userNameInputField->GetText();
  if (Trim(name).empty() || name == Data()->Name) return;  // a guest stays one, whatever that is in his language
  userNameManager->ChangeName(name);
  Data()->Name = name;
}

void ChangingNamePopupView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OnChangeName");
  check.MustCall(*this, "Close");
}

// --- the information

void InformationPopupView::Describe(Fields& fields) {
  SettingsChildPopup::Describe(fields);
  fields("userIdLabel", userIdLabel);
  fields("appVersionLabel", appVersionLabel);
  fields("copyToClipboardButton", copyToClipboardButton);
}

void InformationPopupView::Inject(Injector& needs) {
  needs(localization);
  needs(userInfoManager);
}

void InformationPopupView::Initialized() {
  if (appVersionLabel) appVersionLabel->text = Data()->AppVersion;
}

void InformationPopupView::Start() {
  if (!copyToClipboardButton) return;
  Keep(copyToClipboardButton->onClick.On([this] {
    copying.Stop();
    copying = Run([this] { return Copy(); });
  }));
}

// The first login brings the number, perhaps only now.
void InformationPopupView::Update() {
  const Guid number = userInfoManager->GetPrimaryId();
  if (userIdLabel) userIdLabel->text = number.IsEmpty() ? "—" : number.Text();
  if (copyToClipboardButton) copyToClipboardButton->Owner().SetActive(!number.IsEmpty());
}

Routine InformationPopupView::Copy() {
  Device::Current().writeClipboard(userInfoManager->GetPrimaryId().Text());
  const Ref<Text> label = copyToClipboardButton->Owner().InChildren<Text>();
  if (!label) co_return;
  label->text = localization->GetTranslation("Copied!");
  co_await Seconds(1.5f);
  label->text = localization->GetTranslation("Copy");
}

}  // namespace lumora
