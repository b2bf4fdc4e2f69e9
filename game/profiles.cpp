#include "game/profiles.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>

#include "base/text.h"
#include "engine/assets/assets.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {
namespace {

const std::string ProfileFolder = "profiles";

// Without these a game ends or stands still, though the build finds all that its other modules name.
constexpr struct {
  std::string_view module, user = "";  // none: every game
} NeededModules[] = {{"Zembla-Modules-PlayerProfile"},
                     {"Zembla-Modules-Scenes"},
                     {"Zembla-Modules-LumoraPreloader"},
                     {"Zembla-Modules-PreloaderView"},
                     {"Zembla-Modules-FileSystemApi"},
                     {"Zembla-Modules-Popup-View"},
                     {"Zembla-Modules-GameStatesFlow"},
                     {"Zembla-Modules-GameEvents", "Zembla-Modules-GameEventsWithLevels"},
                     {"Zembla-Modules-ZudaDerGame", "Zembla-Modules-GameEventsWithLevels"},
                     {"Zembla-Modules-TextShow", "Zembla-Modules-VarovUvazede"},
                     {"Zembla-Modules-Brackwater", "Zembla-Modules-VarovUvazede"}};

void CheckModules(const ModulesSettingsInstaller& profile, const ModuleLibraries& modules) {
  const auto& allIgnored = profile.ModulesSettings.ModulesToIgnore;
  const auto isIgnored = [&](std::string_view module) {
    return std::ranges::any_of(allIgnored, [&](auto& name) { return name.substr(0, name.find(',')) == module; });
  };
  for (const auto& [module, user] : NeededModules)
    if (isIgnored(module) && !isIgnored(user))
      throw std::runtime_error(profile.name + " leaves out \"" + std::string(module) + "\", which " +
                               (user.empty() ? "every game" : '"' + std::string(user) + '"') + " needs");
  for (const std::string& ignored : allIgnored) {
    if (std::ranges::count(modules, ignored, &ModuleLibrary::FullName)) continue;
    const auto meant = std::ranges::find(modules, ignored.substr(0, ignored.find(',')), &ModuleLibrary::name);
    throw std::runtime_error(profile.name + " leaves out \"" + ignored + "\", but there is no such module" +
                             (meant == modules.end() ? "" : "; its full name is \"" + meant->FullName() + '"'));
  }
}

}  // namespace

std::vector<std::string> ProfileNames(Assets& assets) {
  std::vector<std::string> names = assets.Resources().Names(ProfileFolder);
  for (std::string& name : names) name.erase(0, ProfileFolder.size() + 1);
  return names;
}

std::shared_ptr<ModulesSettingsInstaller> LoadProfile(Assets& assets, const std::string& name,
                                                      const ModuleLibraries& modules) {
  const std::string path = ProfileFolder + '/' + name;
  if (!name.empty() && !assets.Resources().Has(path))
    throw std::runtime_error("There is no profile \"" + name +
                             "\"; choose one of: " + Join(ProfileNames(assets), ", "));
  const auto profile =
      name.empty() ? ModulesSettingsInstaller::Default(assets) : assets.Load<ModulesSettingsInstaller>(path);
  if (!profile) throw std::runtime_error(path + " cannot be read as a ModulesSettingsInstaller");
  CheckModules(*profile, modules);
  return profile;
}

}  // namespace lumora
