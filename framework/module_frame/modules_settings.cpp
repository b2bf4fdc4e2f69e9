#include "framework/module_frame/modules_settings.h"

#include <algorithm>

namespace lumora {

void Install(BaseScriptableObjectInstaller& asset, Container& project) {
  project.Inject(asset);
  asset.InstallBindings(project);
}

bool ModulesSettings::Ignores(const std::string& library) const {
  return std::ranges::find(ModulesToIgnore, library) != ModulesToIgnore.end();
}

void ModulesSettingsInstaller::InstallBindings(Container& project) {
  project.Bind<lumora::ModulesSettings>().Value(ModulesSettings);
}

}  // namespace lumora
