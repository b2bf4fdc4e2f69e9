#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/rewards.h"
#include "modules/rewards/reward_infos.h"

namespace lumora {

class QVFlow;

// The server steers a pool of rewards through the flow "RewardModifier_" + its name. For one draw the flow may take
// rewards away and change weights and quantities: it writes what it wants into three texts, and clears the switch
// "update_modifiers", which the draw sets again. It also hears what was drawn.
class RewardPelagonFlowModifier : public IRewardsModifier {
 public:
  static constexpr const char* REWARD_MODIFIER_FLOW_PREFIX = "RewardModifier_";
  static constexpr const char* UPDATE_REWARDS_BOOL_VARIABLE = "update_modifiers";
  static constexpr const char* ITEMS_TO_REMOVE_STRING_VARIABLE = "items_to_remove";        // "a,b"
  static constexpr const char* WEIGHTS_TO_MODIFY_STRING_VARIABLE = "weights_to_modify";    // "a:2.5,b:1"
  static constexpr const char* QUANTITY_TO_MODIFY_STRING_VARIABLE = "quantity_to_modify";  // "a:3,b:2-5"
  static constexpr const char* ON_GRANTING_REWARDS_BOOL_VARIABLE = "on_granting_rewards";
  static constexpr const char* GRANTED_REWARDS_STRING_VARIABLE = "granted_rewards";  // "a,b"

  // The values that the flow's own logic may use. Those that it does not declare are left out.
  void SetCustomParameters(const std::string& poolId,
                           const OrderedMap<std::string, std::shared_ptr<BaseVariable>>& variables) override;

  // For a draw: what to draw from, and what came of it.
  std::vector<BaseRewardInfo> ModifyRewardsList(const std::string& poolId, std::vector<BaseRewardInfo> rewards);
  void OnGrant(const std::string& poolId, const std::vector<BaseRewardInfo>& items);

 private:
  static std::shared_ptr<QVFlow> GetFlow(const std::string& poolId);  // active, or null
};

}  // namespace lumora
