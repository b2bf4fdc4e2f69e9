#include "framework/module_frame/bindings.h"
#include "framework/module_frame/modules_settings.h"
#include "modules/reward_screens/chest_opening_flow_view.h"
#include "modules/reward_screens/opening_chest.h"
#include "modules/reward_screens/reward_content_view.h"

namespace lumora {
namespace {

class ChestOpeningFlowViewManager {
 public:
  void Inject(Injector& needs) {
    needs(rewardScreen);
    needs(signalBus);
    popups.Inject(needs);
  }
  void Open(const StartChestOpeningFlowSignal& signal) {
    const auto chest = signal.ChestOpeningFlowEntity;
    const auto collect = [chest, screen = rewardScreen, signals = signalBus] {
      Items items;
      for (const ChestRewardEntity& reward : chest->Rewards()) items.push_back(reward.InventoryItemEntity);
      const auto finish = [chest, signals] {
        Call(chest->OnComplete);
        signals->Fire(OnChestOpeningFlowFinished{});
      };
      screen->ShowRewards("", items, finish, true);
    };
    popups.Open<ChestOpeningFlowView>({chest, collect}, {.HideFader = true,
                                                         .OpenBehaviour = OpenBehaviour::Queue,
                                                         .OnFailed = [collect](const std::exception&) { collect(); }});
  }

 private:
  std::shared_ptr<IGenericRewardScreenManager> rewardScreen;
  std::shared_ptr<SignalBus> signalBus;
  PopupOpener popups;
};

struct ChestRewardSoundsConfigInstaller : BaseScriptableObjectInstaller {
  ChestRewardSoundsConfig Sounds;
  void Describe(Fields& fields) override { fields("ChestRewardSoundsConfig", Sounds); }
  void InstallBindings(Container& container) override { container.Bind<ChestRewardSoundsConfig>().Value(Sounds); }
};

struct ChestOpeningFlowInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "chest_opening_flow_module");
    InstallConfig<class ChestOpeningFlowInstallScriptableObjectCommand>(module, "ChestOpeningFlowPopupsConfig");
    InstallConfig<class ChestRewardSoundsConfigInstallScriptableObjectCommand>(module, "ChestRewardSoundsConfig");
    module.Bind<ChestOpeningFlowViewManager>().ToSelf().Single();
    Handle(module, &ChestOpeningFlowViewManager::Open);
  }
};

}  // namespace

// The screen on which a chest opens.
ModuleLibrary ChestOpeningFlowModule() {
  return Library<ChestOpeningFlowInstaller, ChestRewardSoundsConfigInstaller, ChestOpeningFlowView, OpeningChest,
                 RewardContentView>("Zembla-Modules-ChestOpeningFlow");
}

}  // namespace lumora
