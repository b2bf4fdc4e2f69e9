#include "framework/module_frame/bindings.h"
#include "modules/customization_shop/customization_manager.h"

namespace lumora {
namespace {

struct CustomizationProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    using Entities = DefaultScriptableObjectRepository<CustomizationEntity, CustomizationEntityScriptableObject>;
    project.Rebind<IRepository<CustomizationEntity>>()
        .By([](const Request& request) {
          const auto entities = std::make_shared<Entities>("CustomizationConfig");
          request.from.Inject(*entities);
          return entities;
        })
        .Single();
    module.Bind<CustomizationManager>().ToSelf();
    project.Bind<Container>("CustomizationModuleSubContainer").Instance(module.Unowned());
  }
};

}  // namespace

ModuleLibrary CustomizationShopModule() {
  return Library<CustomizationProjectInstaller, CustomizationPlayerProfile, CustomizationEntityScriptableObject>(
      "Zembla-Modules-Customization");
}

}  // namespace lumora
