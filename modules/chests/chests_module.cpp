#include "framework/config/config_check.h"
#include "framework/config/qv_config_repository.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/modules_settings.h"
#include "modules/chests/chest_popups.h"
#include "modules/chests/chests_manager.h"
#include "modules/chests/waiting_chests.h"
#include "ui/hud/hud_element.h"

namespace lumora {
namespace {

// How the types of chests look.
struct ChestTypesConfigInstaller : BaseScriptableObjectInstaller {
  ChestTypesConfig Types;
  void Describe(Fields& fields) override { fields("ChestTypesConfig", Types); }
  void InstallBindings(Container& container) override { container.Bind<ChestTypesConfig>().Value(Types); }
};

void CheckChests(Container& module) {
  const QVConfigGroup config = QVConfig::GetNode("chests_config").value();
  CheckEach(config.GetNode("Chests"), [&](const QVConfigGroup& chest) {
    if (chest.TryGetVariable("UnlockDuration")) ExpectAtLeast(0, chest, "UnlockDuration");
    const std::string box = chest.GetString("Lootbox");
    if (!module.Get<ILootBoxManager>()->TryGetLootBoxNameById(box))
      Refuse(chest, "Lootbox", "there is no loot box \"" + box + '"');
    if (!module.Get<ChestTypesConfig>()->Find(chest.Name)) Refuse(chest, "", "ChestTypesConfig has no such type");
  });
  ExpectAtLeast(1, config, "MinutesPerGem");
  module.Get<QVConfigRepository<ChestsConfig>>()->GetFromRoot();
}

struct ChestsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "chests_module");
    InstallConfig<class ChestTypesConfigInstallScriptableObjectCommand>(module, "ChestTypesConfig");
    module.Bind<IMapper<QVConfigGroup, ChestsConfig>>().To<ChestsConfigMapper>();
    module.Bind<QVConfigRepository<ChestsConfig>>()
        .By([](const Request& request) {
          const auto repository = std::make_shared<QVConfigRepository<ChestsConfig>>("chests_config");
          request.from.Inject(*repository);
          return repository;
        })
        .Single();
    CheckConfig(module, CheckChests);
    Provide<ChestsManager, IChestsManager>(module);
    AddToHud(module, "Chests", "HudChests");
    module.Bind<WaitingChests>().ToSelf().Single();
    project.Bind<ITickable>().From<WaitingChests>(module).Single();
  }
};

struct ChestPopupsProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "chest_popups");
    InstallConfig<class ChestPopupInstallScriptableObjectCommand>(module, "ChestPopupsConfig");
    module.Bind<ChestPopupsViewManager>().ToSelf().Single();
    Handle(module, &ChestPopupsViewManager::OpenNotEnoughSlots);
    Handle(module, &ChestPopupsViewManager::OpenNotEnoughCurrency);
  }
};

}  // namespace

// Chests in two slots of the HUD, and the offer for one that finds no place.
ModuleLibrary ChestsModule() {
  return Library<ChestsProjectInstaller, ChestPopupsProjectInstaller, ChestTypesConfigInstaller,
                 ChestsPlayerProfileState, NotEnoughSlotsPopup>("Zembla-Modules-Chests");
}

}  // namespace lumora
