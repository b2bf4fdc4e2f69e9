#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/rewards.h"
#include "modules/rewards/reward_infos.h"

// Pictures of what a pool holds, or has given. They read the pool: a draw would use up what a flow has changed in it.
namespace lumora {

class PoolContents {
 public:
  struct Entry {
    std::shared_ptr<lumora::Sprite> Sprite;
    std::string Amount;  // "3", or "2-5"; nothing for a single box
  };
  void Inject(Injector& needs);
  std::vector<Entry> Of(const std::string& poolId);
  std::vector<Entry> Of(const Items& items);

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<IRepository<RewardPoolsConfig>> rewardPools;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<ILootBoxManager> lootBoxManager;
};

// Makes an object of the template "UI/RewardIcon" for each reward.
class RewardIconsViewManager : public IRewardIconsViewManager {
 public:
  void Inject(Injector& needs);
  std::vector<Object*> GetReward(const std::string& rewardId) override { return Depict(contents->Of(rewardId)); }
  std::vector<Object*> GetItems(const Items& items) override { return Depict(contents->Of(items)); }

 private:
  std::vector<Object*> Depict(const std::vector<PoolContents::Entry>& rewards);

  std::shared_ptr<Container> container;
  std::shared_ptr<PoolContents> contents;
};

class RewardIconView final : public Component {
 public:
  Ref<Image> icon;
  Ref<Text> amount;

  void Describe(Fields& fields) override;
  void Show(const PoolContents::Entry& reward);
};

}  // namespace lumora
