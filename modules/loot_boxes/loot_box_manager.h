#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "modules/loot_boxes/loot_boxes_config.h"

namespace lumora {

// Opens loot boxes. It only tells what is inside: whoever opens one grants that.
class LootBoxManager : public ILootBoxManager {
 public:
  void Inject(Injector& needs);

  std::optional<std::string> TryGetLootBoxNameById(const std::string& id) override;
  std::optional<OnlyItem> GetOnlyItem(const std::string& id) override;
  // With a seed it always holds the same; all its draws then roll the same number.
  Items OpenLootBox(const std::string& id, std::optional<int> seed = {}) override;

 private:
  // The tier that is opened now. Null for an unknown box, and when none of its formulas holds.
  std::shared_ptr<const LootBoxRewardTier> FindTier(const std::string& id) const;
  void Add(Items& loot, const LootBoxFixedReward& reward, std::optional<int> seed);
  void Draw(Items& loot, const LootBoxRandomRewards& random, std::optional<int> seed);

  std::shared_ptr<IRepository<LootBoxesConfig>> lootBoxesConfigRepo;
  std::shared_ptr<IRandomManager> randomManager;
};

}  // namespace lumora
