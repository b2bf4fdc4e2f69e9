#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/widgets/controls.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"

namespace lumora {

// What the settings show. The popup shares it with those that open over it, which change it.
struct SettingsPopupViewEntity {
  std::string AppVersion, Name;
  bool IsSoundEnabled = false;
  std::string AvatarId;
  std::vector<std::string> AllAvatarsIds;
};
using SettingsData = std::shared_ptr<SettingsPopupViewEntity>;

// An avatar's picture that can be tapped. The first of all stands for the player: who has made a figure sees that.
class SettingsPopupAvatarView : public Component {
 public:
  Event<const std::string&> OnAvatarTap;

  const std::string& CachedAvatarId() const { return cachedAvatarId; }
  void Show(IAvatarManager& avatars, const std::string& avatarId);  // the picture may come later

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  void Show(const std::shared_ptr<Texture>& picture);

  Ref<Image> image;
  Ref<Object> figure;  // over the image, once it has been needed
  std::shared_ptr<Template> figureTemplate;
  std::shared_ptr<Container> container;
  std::shared_ptr<IPlayerCustomizationManager> customization;  // null where there are no figures
  Ref<Button> avatarButton;
  std::string cachedAvatarId;
};

// The account's name and picture, and the switches for music and effects.
class SettingsPopupView final : public Popup<"SettingsPopup", SettingsData> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  void Initialized() override;

  Ref<Text> userNameLabel;
  Ref<Toggle> soundToggle, musicToggle;
  Ref<SettingsPopupAvatarView> currentAvatar;
  Ref<Button> changeAvatarButton, changeNameButton, infoButton;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<IAvatarManager> avatarManager;
  PopupOpener popups;
};

// Shows its object only while a switch is off.
struct ToogleGraphicsHider final : Component {
  void OnChanged(bool isOn) { Owner().SetActive(!isOn); }
  void Describe(Fields& fields) override { fields.Operation("OnChanged", &ToogleGraphicsHider::OnChanged); }
};

}  // namespace lumora
