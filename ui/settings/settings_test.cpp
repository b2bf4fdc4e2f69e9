#include "engine/device/device.h"
#include "framework/commands/command_sequence.h"
#include "ui/settings/settings_child_popups.h"
#include "ui/testing.h"
#include "ui/user_info/user_info_manager.h"

namespace lumora {

ModuleLibrary SettingsModule();
ModuleLibrary UserInfoModule();

namespace {

constexpr const char* PopupsList = R"({"class": "PopupsConfigInstaller", "PopupsConfig": {"Config": [
    {"popupId": "SettingsPopup", "templateToInstantiate": "Settings"},
    {"popupId": "ChangeAvatarPopup", "templateToInstantiate": "Avatars"},
    {"popupId": "ChangeNamePopup", "templateToInstantiate": "Name"},
    {"popupId": "InformationPopup", "templateToInstantiate": "About"}]}})";

class Settings : public ShellTest {
 protected:
  Settings() {
    sdk.reset();
    sdk.emplace(world,
                OfflineSdk(Json::Parse(
                    R"({"avatars_module_config": {"a": {"id": "cat"}, "b": {"id": "owl"}, "c": {"id": "fox"}}})")));
    ModuleLibrary modules = SettingsModule();
    for (const ModuleLibrary& other : {UserInfoModule(), AppVersionModule()}) {
      modules.installers.insert(modules.installers.end(), other.installers.begin(), other.installers.end());
      modules.classes.insert(modules.classes.end(), other.classes.begin(), other.classes.end());
    }
    Start({{"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"settings_module",
            {{"SettingsPopupsConfig.json", PopupsList},
             {"Settings.json", R"({"components": [{"class": "SettingsPopupView", "userNameLabel": "Name",
                 "soundToggle": "Sound", "musicToggle": "Music", "changeAvatarButton": "Avatar",
                 "changeNameButton": "Rename", "infoButton": "Info"}], "children": [
                 {"name": "Name", "components": [{"class": "Text"}]},
                 {"name": "Sound", "components": [{"class": "Toggle"}]},
                 {"name": "Music", "components": [{"class": "Toggle"}]},
                 {"name": "Avatar", "components": [{"class": "Button"}]},
                 {"name": "Rename", "components": [{"class": "Button"}]},
                 {"name": "Info", "components": [{"class": "Button"}]}]})"},
             {"Avatars.json", R"({"components": [{"class": "ChangeAvatarPopupView", "avatarsContainer": "All",
                 "avatarTemplate": "One"}], "children": [{"name": "All"}, {"name": "One", "active": false, "components": [
                 {"class": "Button"}, {"class": "ChangeAvatarPopupAvatarView", "avatarButton": "One"}]}]})"},
             {"Name.json", R"({"components": [{"class": "ChangingNamePopupView", "userNameInputField": "Field"}],
                 "children": [{"name": "Field", "components": [{"class": "InputField"}]}]})"},
             {"About.json", R"({"components": [{"class": "InformationPopupView", "userIdLabel": "Id",
                 "copyToClipboardButton": "Copy"}], "children": [{"name": "Id", "components": [{"class": "Text"}]},
                 {"name": "Copy", "components": [{"class": "Button"}, {"class": "Text"}]}]})"}}}},
          std::move(modules));
    QVApi::Init(project->Get<IPlayerProfileManager>()->GetInstance(), {});
    project->Get<PreloaderCommandSequence>()->ExecuteCommands();
    Step(10);
    project->Get<ISettingsViewManager>()->Show();
    Step(3);
  }
  template <class View>
  View& Front() {
    return dynamic_cast<View&>(*project->Get<IPopupViewManager>()->CurrentOpenedPopup());
  }
  template <class T>
  T& At(const char* name) {
    return *Front<BasePopup>().Owner().FindChild(name)->template Get<T>();
  }
  void Press(const char* name) {
    At<Button>(name).Click();
    Step(2);
  }
};

TEST_F(Settings, OnlyTheAvatarChosenLastIsSelectedAndNothingChangesWithoutSaving) {
  const auto avatars = project->Get<IAvatarManager>();
  const auto selected = [&] {
    std::string names;
    for (const auto* avatar : Front<ChangeAvatarPopupView>().Owner().All<ChangeAvatarPopupAvatarView>())
      if (avatar->IsSelected()) names += avatar->CachedAvatarId();
    return names;
  };
  Press("Avatar");
  EXPECT_EQ(selected(), "cat");
  for (const char* name : {"All/owl", "All/cat", "All/fox"}) Press(name);
  EXPECT_EQ(selected(), "fox");
  Front<ChangeAvatarPopupView>().Close();
  EXPECT_EQ(avatars->GetCurrentAvatar(), "cat");

  Press("Avatar");
  Press("All/owl");
  Front<ChangeAvatarPopupView>().Save();
  EXPECT_EQ(avatars->GetCurrentAvatar(), "owl");
  Front<ChangeAvatarPopupView>().Close();
  Press("Avatar");
  EXPECT_EQ(selected(), "owl");
}

TEST_F(Settings, ANewNameShowsAtOnceAndAnEmptyOneIsIgnored) {
  for (const auto& [typed, shown] : {std::pair("Ada", "Ada"), {"", "Ada"}, {"  ", "Ada"}}) {
    Press("Rename");
    At<InputField>("Field").SetText(typed);
    Front<ChangingNamePopupView>().OnChangeName();
    Front<ChangingNamePopupView>().Close();
    EXPECT_EQ(At<Text>("Name").text, shown);
    EXPECT_EQ(project->Get<IUserNameManager>()->GetName(), shown);
  }
}

TEST_F(Settings, ThePlayersIdIsCopiedAndTheButtonSaysSoForAMoment) {
  struct Ids : UserInfoManager {
    Guid GetPrimaryId() override { return id; }
    Guid id;
  };
  const auto ids = std::make_shared<Ids>();
  project->Rebind<IUserInfoManager>().Instance(ids);
  Press("Info");
  EXPECT_EQ(At<Text>("Id").text, "—");
  EXPECT_FALSE(At<Button>("Copy").IsWorking()) << "there is nothing to copy before the first login";
  ids->id = Guid::New();
  Step(1);
  EXPECT_EQ(At<Text>("Id").text, ids->id.Text());
  for (int times = 0; times < 2; ++times) {
    Press("Copy");
    EXPECT_EQ(Device::Current().readClipboard(), ids->id.Text());
    EXPECT_EQ(At<Text>("Copy").text, "Copied!");
    Step(100);
    EXPECT_EQ(At<Text>("Copy").text, "Copy");
  }
}

}  // namespace
}  // namespace lumora
