#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "modules/loot_boxes/loot_box_manager.h"

namespace lumora {
namespace {

void CheckLoot(Container&) {
  const auto check = [](const QVConfigGroup& loot) {
    for (const char* const amount : {"MinQuantity", "MaxQuantity"}) ExpectAtLeast(0, loot, amount);
  };
  CheckEach(QVConfig::GetNode("lootboxes_config").value(), [&](const QVConfigGroup& box) {
    CheckEach(box.GetNode("Tiers"), [&](const QVConfigGroup& tier) {
      for (const char* const list : {"Fixed", "Random.Pool"}) CheckEach(tier.GetNode(list), check);
    });
  });
}

struct LootBoxesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<IMapper<QVConfigGroup, LootBoxesConfig>>().To<LootBoxesConfigMapper>();
    BindNode<LootBoxesConfig>(module, "lootboxes_config");
    CheckConfig(module, CheckLoot);
    Provide<LootBoxManager, ILootBoxManager>(module);
  }
};

}  // namespace

ModuleLibrary LootBoxesModule() { return Library<LootBoxesProjectInstaller>("Zembla-Modules-LootBoxes"); }

}  // namespace lumora
