#pragma once
#include <memory>

#include "framework/contracts/services.h"
#include "modules/rewards/reward_infos.h"
#include "sdk/content/config/qv_config_group.h"

// From the configuration. A reward that cannot be read is logged and left out.
namespace lumora {

struct RewardInfoMapper : IMapper<QVConfigGroup, BaseRewardInfo> {
  std::shared_ptr<BaseRewardInfo> Map(const QVConfigGroup& node) override;  // may be null
};
struct RewardPoolsMapper : IMapper<QVConfigGroup, RewardPoolsConfig> {
  std::shared_ptr<RewardPoolsConfig> Map(const QVConfigGroup& node) override;
};
struct RegionsRewardsConfigMapper : IMapper<QVConfigGroup, RegionsRewardsConfig> {
  std::shared_ptr<RegionsRewardsConfig> Map(const QVConfigGroup& node) override;
};

}  // namespace lumora
