#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/rewards/depletable_rewards_manager.h"
#include "modules/rewards/reward_check.h"
#include "modules/rewards/reward_icons.h"
#include "modules/rewards/reward_manager.h"
#include "modules/rewards/reward_mappers.h"

namespace lumora {
namespace {

// Reads the rewards during start-up, so that the first draw need not wait for it.
class CacheRewardsModelsFromRepositoryCommand : public SimpleCommand {
 public:
  std::string Description() const override { return "Caching reward configs"; }
  void Inject(Injector& needs) {
    needs(pools);
    needs(regions);
  }
  void Run() override {
    pools->GetFromRoot();
    regions->GetFromRoot();
  }

 private:
  std::shared_ptr<IRepository<RewardPoolsConfig>> pools;
  std::shared_ptr<IRepository<RegionsRewardsConfig>> regions;
};

struct MissionRewardsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<IMapper<QVConfigGroup, RewardPoolsConfig>>().To<RewardPoolsMapper>();
    module.Bind<IMapper<QVConfigGroup, RegionsRewardsConfig>>().To<RegionsRewardsConfigMapper>();
    BindNode<RewardPoolsConfig>(module, "rewards.pools");
    BindNode<RegionsRewardsConfig>(module, "rewards.region");
    module.Bind<RewardToRewardResultConverter>().ToSelf().Single();
    Provide<RewardPelagonFlowModifier, IRewardsModifier>(module);
    Provide<RewardManager, IRewardManager>(module);
    Provide<DepletableRewardsManager, IDepletableRewardsManager>(module);
    module.Bind<PoolContents>().ToSelf().Single();
    Provide<RewardIconsViewManager, IRewardIconsViewManager>(module);
    CheckConfig(module, CheckRewards);
    AddCommand<CacheRewardsModelsFromRepositoryCommand>(module);
  }
};

}  // namespace

// Draws rewards from the pools and regions of the configuration.
ModuleLibrary RewardsModule() {
  return Library<MissionRewardsProjectInstaller, RegionsReceivedRewardsPlayerProfile, RewardIconView>(
      "Zembla-Modules-MissionRewards");
}

}  // namespace lumora
