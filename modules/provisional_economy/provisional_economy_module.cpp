#include "framework/contracts/inventory.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "framework/module_frame/bindings.h"
#include "modules/provisional_economy/reward_amount.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {
namespace {

// Grants what the configuration names for a pool: {"provisional_rewards": {"first_win": {"Crystal": 3}}}.
class ProvisionalRewardManager : public IRewardManager {
 public:
  void Inject(Injector& needs) {
    needs(itemsManager);
    needs(catalogue);
  }
  RewardResults GetRewards(const std::string& poolId, int) override {
    RewardResults rewards;
    if (const auto pool = QVConfig::TryGetNode("provisional_rewards." + poolId))
      for (const auto& item : pool->Variables())
        if (const auto amount = item ? pool->TryGetInt(item->Name) : std::nullopt)
          rewards.push_back(std::make_shared<BaseRewardResult>(item->Name, *amount));
    return rewards;
  }
  GrantRewardResults GetRewardsAndGain(const std::string& poolId, int seed, bool locksInventory) override {
    GrantRewardResults granted;
    granted.RewardResults = GetRewards(poolId, seed);
    for (const auto& reward : granted.RewardResults)
      if (const auto item = catalogue->GetItemByName(reward->Value))
        granted.GrantedItems.push_back({item->Id, reward->Amount});
    granted.Transaction = itemsManager->GrantItems(granted.GrantedItems, "", locksInventory);
    return granted;
  }

 private:
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
};

struct ProvisionalShopDisplay : IShopViewDisplayHandler {
  void Initialize() override {}
  void ShowShop(const IShopOpenData&) override {}
  bool IsShopEnabled() override { return false; }
  bool IsShopOpen() override { return false; }
};

struct ProvisionalEconomyInstaller : BaseProjectInstaller {
  static constexpr int Order = -500;  // after the placeholders, before every real module
  void InstallModuleBindings(Container&, Container& project) override {
    project.Rebind<IRewardManager>().To<ProvisionalRewardManager>().Single();
    project.Rebind<IShopViewDisplayHandler>().To<ProvisionalShopDisplay>().Single();
  }
};

}  // namespace

// Enough to play levels: rewards that always are the same, and no shop. It goes as soon as the modules for rewards and
// shop are there; they take its place by themselves.
ModuleLibrary ProvisionalEconomyModule() {
  return Library<ProvisionalEconomyInstaller, RewardAmount>("Lumora-ProvisionalEconomy");
}

}  // namespace lumora
