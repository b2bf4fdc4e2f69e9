#include "game/checks/profile_check.h"

#include <algorithm>
#include <filesystem>
#include <set>
#include <typeindex>

#include "base/log.h"
#include "base/log_recorder.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "framework/contracts/popups.h"
#include "framework/module_frame/bindings.h"
#include "game/game.h"
#include "sdk/core/qv_api.h"
#include "ui/popups/popups_config.h"

namespace lumora {
namespace {

// Tells mistakes to the log, where those of the modules themselves stand too.
class ProfileCheck {
 public:
  explicit ProfileCheck(World& world) : assets(world.Use<Assets>()), project(*world.PersistentScene().container) {}

  void Run() {
    std::error_code none;
    for (const auto& file : std::filesystem::directory_iterator(Device::Current().shippedFiles / "AssetBundles", none))
      assets.OpenBundle(file.path());
    for (const auto& bundle : project.All<BundleInUse>()) FindBundle(bundle->name, "a module");
    while (InstallNewConfigs()) continue;  // each may bind further commands
    for (const ModuleLibrary& library : *project.Get<ModuleLibraries>())
      if (!project.Get<ModulesSettings>()->Ignores(library.FullName()))
        popups.insert(popups.end(), library.popups.begin(), library.popups.end());
    for (const PopupClass& popup : popups) CheckPopup(popup);
    QVApi::Init(nullptr, {});
    for (const auto& check : project.All<ConfigCheck>()) check->run();
  }

 private:
  std::shared_ptr<AssetBundle> FindBundle(const std::string& name, const std::string& user) const {
    auto bundle = assets.FindBundle(name);
    if (!bundle) log::Error(user + " loads from the bundle \"" + name + "\", which does not exist");
    return bundle;
  }

  bool InstallNewConfigs() {
    const size_t before = installed.size();
    auto commands = project.AllInto<ICommand, PreloaderCommandSequence>();
    std::ranges::stable_sort(commands, {}, &ICommand::Order);  // of two lists with one id the first counts
    for (const auto& bound : commands) {
      const auto* command = dynamic_cast<const BaseInstallScriptableObjectCommand*>(bound.get());
      if (command && installed.insert(typeid(*command)).second) InstallConfigOf(*command);
    }
    return installed.size() > before;
  }

  void InstallConfigOf(const BaseInstallScriptableObjectCommand& command) {
    const auto bundle = FindBundle(command.AssetBundlePath(), command.ClassName());
    if (!bundle) return;
    if (const auto config = bundle->Load<BaseScriptableObjectInstaller>(command.Name()))
      return Install(*config, project);
    log::Error(command.ClassName() + " installs \"" + command.Name() + "\", but the bundle \"" + bundle->Name() +
               "\" holds no such configuration");
  }

  void CheckPopup(const PopupClass& popup) const {
    const std::string what = "the popup \"" + popup.id + "\" of " + std::string(popup.view->shortName);
    const PopupConfigEntity* const config = FindConfig(popup.id);
    if (!config)
      return log::Error(what +
                        " stands in no list of popups that is installed: it needs an entry with this \"popupId\", "
                        "in a list that its module names in InstallConfig");
    const auto pattern = FindTemplate(*config);
    if (!pattern) return log::Error(what + " has no template \"" + config->TemplatePath + "\" in any module's bundle");
    const BasePopup* const view = pattern->Top().Get<BasePopup>();
    const auto serves = [&](const PopupClass& any) {
      return any.id == popup.id && any.view->type == view->Class().type;
    };
    if (!view || std::ranges::none_of(popups, serves))
      log::Error(what + " is listed with the template \"" + pattern->name + "\", whose top has no such component");
  }

  const PopupConfigEntity* FindConfig(const std::string& popupId) const {
    for (const auto& list : project.All<PopupsConfigEntity>())
      if (const PopupConfigEntity* config = list->GetConfig(popupId)) return config;
    return nullptr;
  }

  std::shared_ptr<Template> FindTemplate(const PopupConfigEntity& config) const {
    if (config.TemplateToInstantiate) return config.TemplateToInstantiate;
    for (const auto& used : project.All<BundleInUse>())
      if (const auto bundle = assets.FindBundle(used->name))
        if (auto pattern = bundle->Load<Template>(config.TemplatePath)) return pattern;
    return assets.Load<Template>(config.TemplatePath);
  }

  Assets& assets;
  Container& project;
  std::set<std::type_index> installed;
  std::vector<PopupClass> popups;  // of all its modules; where several share an id, the list chooses one
};

}  // namespace

std::vector<std::string> CheckProfile(const std::string& profile, ModuleLibraries modules) {
  const log::Recorder silence;
  log::Errors mistakes;
  try {
    Game game({.profile = profile, .modules = std::move(modules), .firstScene = ""});
    ProfileCheck(game.world).Run();
  } catch (const std::exception& error) {
    mistakes.push_back(error.what());
  }
  return {mistakes.begin(), mistakes.end()};
}

}  // namespace lumora
