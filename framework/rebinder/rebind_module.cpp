#include <algorithm>

#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/framework_modules.h"
#include "framework/rebinder/rebind_command.h"

namespace lumora {
namespace {

constexpr const char* RebindNode = "rebind_module_config";

// A module can have entries of its own, for all who ask within it: it binds an asset, as modules/level_map does with
// RegionsWithLevelsRebindConfigScriptableObject.json. Elsewhere there are none.
class RebindConfigScriptableObjectRepository : public ListRepository<RebindConfigEntity> {
 public:
  using ListRepository<RebindConfigEntity>::GetAll;
  void Inject(Injector& needs) { needs.Optional(rebindConfigs); }
  std::vector<Entity> GetAll() override {
    if (!rebindConfigs) return {};
    return {{rebindConfigs, &rebindConfigs->RebindConfigEntity}};
  }

 private:
  std::shared_ptr<RebindConfigScriptableObject> rebindConfigs;
};

void CheckNames(Container& module) {
  const auto libraries = module.Get<ModuleLibraries>();
  CheckEach(QVConfig::GetNode(RebindNode).value(), [&](const QVConfigGroup& entry) {
    const QVConfigGroup names = entry.GetNode("modules_to_rebind");
    for (const auto& name : names.Variables())
      if (std::ranges::find(*libraries, names.GetString(name->Name), &ModuleLibrary::name) == libraries->end())
        Refuse(names, name->Name, "there is no such module");
  });
}

struct RebindProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -140;  // before the modules that load their views through it
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<RebindManager>().ToSelf().Single();
    module.Bind<RebindCommand>().ToSelf();
    BindGroups<ModuleRebinderConfig>(module, RebindNode);
    CheckConfig(module, CheckNames);
    // Made for whoever asks, with the entries that stand in that module's own container.
    project.Bind<IRebindManager>().To<RebindManager>().Inherited();
    project.Bind<IRepository<RebindConfigEntity>>().To<RebindConfigScriptableObjectRepository>().Inherited();
    project.Bind<IRepository<ModuleRebinderConfig>>().From<IRepository<ModuleRebinderConfig>>(module);
    project.Bind<ICommand>().From<RebindCommand>(module);  // for start-up and for loading screens
  }
};

}  // namespace

ModuleLibrary RebinderModule() {
  return Library<RebindProjectInstaller, RebindConfigScriptableObject>("Zembla-Modules-Rebinder");
}

}  // namespace lumora
