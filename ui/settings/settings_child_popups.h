#pragma once
#include "engine/services/container.h"
#include "engine/widgets/input_field.h"
#include "ui/settings/settings_popup.h"

// What opens over the settings. When one closes, the settings show what it has changed.
namespace lumora {

template <PopupIdText Id>
class SettingsChildPopup : public Popup<Id, SettingsData> {
 public:
  void Close() override {
    if (BasePopup* const settings = this->Parent()) settings->Init(settings->PopupDataEntity());
    Popup<Id, SettingsData>::Close();
  }
};

// One picture of several, of which one is chosen.
class ChangeAvatarPopupAvatarView final : public SettingsPopupAvatarView {
 public:
  bool IsSelected() const { return isSelected; }  // unused in this game
  void SetSelected(bool selected);
  void Describe(Fields& fields) override;

 private:
  Ref<Object> selectedIcon;
  bool isSelected = false;
};

class ChangeAvatarPopupView final : public SettingsChildPopup<"ChangeAvatarPopup"> {
 public:
  void Save();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;
  void Select(ChangeAvatarPopupAvatarView& avatar);

  Ref<Object> avatarsContainer, avatarTemplate;
  std::shared_ptr<Container> container;
  std::shared_ptr<IAvatarManager> avatarManager;
  Ref<ChangeAvatarPopupAvatarView> currentAvatar;
};

class ChangingNamePopupView final : public SettingsChildPopup<"ChangeNamePopup"> {
 public:
  void OnChangeName();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(userNameManager); }
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  Ref<InputField> userNameInputField;
  std::shared_ptr<IUserNameManager> userNameManager;
};

// What the support asks for.
class InformationPopupView final : public SettingsChildPopup<"InformationPopup"> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void Update() override;

 private:
  void Initialized() override;
  Routine Copy();  // and has the button say so for a moment

  Ref<Text> userIdLabel, appVersionLabel;
  Ref<Button> copyToClipboardButton;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IUserInfoManager> userInfoManager;
  Routines::Handle copying;
};

}  // namespace lumora
