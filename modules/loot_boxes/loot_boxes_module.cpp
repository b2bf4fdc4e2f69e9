#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/loot_boxes/loot_box_manager.h"

namespace lumora {
namespace {

struct LootBoxesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<IMapper<QVConfigGroup, LootBoxesConfig>>().To<LootBoxesConfigMapper>();
    BindNode<LootBoxesConfig>(module, "lootboxes_config");
    Provide<LootBoxManager, ILootBoxManager>(module);
  }
};

}  // namespace

ModuleLibrary LootBoxesModule() { return Library<LootBoxesProjectInstaller>("Zembla-Modules-LootBoxes"); }

}  // namespace lumora
