#include "framework/module_frame/modules_settings.h"

#include <algorithm>
#include <stdexcept>

#include "engine/assets/assets.h"

namespace lumora {

void Install(BaseScriptableObjectInstaller& asset, Container& project) {
  project.Inject(asset);
  asset.InstallBindings(project);
}

bool ModulesSettings::Ignores(const std::string& library) const {
  return std::ranges::find(ModulesToIgnore, library) != ModulesToIgnore.end();
}

std::shared_ptr<ModulesSettingsInstaller> ModulesSettingsInstaller::Default(Assets& assets) {
  const auto settings = assets.Load<ZemblaSettings>(ZemblaSettings::FileName);
  if (settings && settings->ModulesConfig) return settings->ModulesConfig;
  if (auto config = assets.Load<ModulesSettingsInstaller>(DefaultFileName)) return config;
  throw std::runtime_error(
      "Not found default modules config! Generate it using Zembla settings Edit->Project settings-> Zembla-> Modules "
      "Config");
}

void ModulesSettingsInstaller::InstallBindings(Container& project) {
  project.Bind<lumora::ModulesSettings>().Value(ModulesSettings);
}

}  // namespace lumora
