#include "modules/rewards/pool_modifier.h"

#include <algorithm>
#include <cmath>

#include "base/read_number.h"
#include "base/text.h"
#include "framework/utilities/variables.h"
#include "sdk/flows/qv_flows.h"

namespace lumora {
namespace {

using Rewards = std::vector<BaseRewardInfo>;

std::optional<double> ReadWeight(std::string_view text) {
  const auto weight = ReadNumber<double>(text);
  return weight && *weight >= 0 && std::isfinite(*weight) ? weight : std::nullopt;
}

std::optional<BaseQuantity> ReadFlowQuantity(std::string_view text) {
  if (text.find('-') == text.npos) {
    const auto fixed = ReadNumber<int>(text);
    return fixed ? std::optional<BaseQuantity>(FixedQuantity{*fixed}) : std::nullopt;
  }
  const std::vector<std::string> ends = Split(text, '-');
  if (ends.size() != 2) return {};
  const auto min = ReadNumber<int>(ends[0]), max = ReadNumber<int>(ends[1]);
  if (!min || !max || *min > *max) return {};
  return RandomQuantity{*min, *max};
}

// Calls `change` with the first fitting reward of each "id:value" whose value can be read.
template <class Value, class Change>
void ChangeRewards(Rewards& rewards, const std::string& text, std::optional<Value> (*read)(std::string_view),
                   bool needsQuantity, Change change) {
  for (const std::string& entry : Split(text, ',')) {
    const std::vector<std::string> parts = Split(entry, ':');
    const auto value = parts.size() == 2 ? read(parts[1]) : std::nullopt;
    if (!value) continue;
    const auto found = std::ranges::find_if(rewards, [&](const BaseRewardInfo& reward) {
      return reward.RewardId == parts[0] && !(needsQuantity && reward.As<PlaceholderRewardInfo>());
    });
    if (found != rewards.end()) change(*found, *value);
  }
}

template <class T>
bool SetFlowParameter(const QVFlowVariables& variables, const std::string& name, const BaseVariable& value) {
  const auto* typed = dynamic_cast<const TypedVariable<T>*>(&value);
  if (const auto variable = typed ? variables.Of<T>(name) : nullptr) variable->SetValue(typed->Value);
  return typed;
}

}  // namespace

std::shared_ptr<QVFlow> RewardPelagonFlowModifier::GetFlow(const std::string& poolId) {
  const auto flows = QVFlows::GetAvailableFlows();
  const auto found = std::ranges::find(flows, REWARD_MODIFIER_FLOW_PREFIX + poolId, &QVFlow::Name);
  if (found == flows.end()) return nullptr;
  QVFlow& flow = **found;
  switch (flow.State()) {
    case FlowStateEnum::UsedTraitsOrEventsDoNotExist:
    case FlowStateEnum::FlowModelIsIncompatibleWithCurrentAppVersion:
      return nullptr;
    case FlowStateEnum::Active:
      return *found;
    default:
      return flow.Activate(false) == FlowActivationResult::Success ? *found : nullptr;
  }
}

Rewards RewardPelagonFlowModifier::ModifyRewardsList(const std::string& poolId, Rewards rewards) {
  const auto flow = GetFlow(poolId);
  if (!flow) return rewards;
  const QVFlowVariables variables = flow->Variables();
  const auto isTaken = variables.Of<bool>(UPDATE_REWARDS_BOOL_VARIABLE);
  const auto removed = variables.Of<std::string>(ITEMS_TO_REMOVE_STRING_VARIABLE);
  const auto weights = variables.Of<std::string>(WEIGHTS_TO_MODIFY_STRING_VARIABLE);
  const auto quantities = variables.Of<std::string>(QUANTITY_TO_MODIFY_STRING_VARIABLE);
  if (!isTaken || isTaken->Value().value_or(false) || !removed || !weights || !quantities) return rewards;
  isTaken->SetValue(true);

  for (const std::string& id : Split(removed->Value().value_or(""), ',')) {
    const auto found = std::ranges::find(rewards, id, &BaseRewardInfo::RewardId);
    if (found != rewards.end()) rewards.erase(found);
  }
  ChangeRewards(rewards, weights->Value().value_or(""), ReadWeight, false,
                [](BaseRewardInfo& reward, double weight) { reward.Weight = weight; });
  ChangeRewards(rewards, quantities->Value().value_or(""), ReadFlowQuantity, true,
                [](BaseRewardInfo& reward, const BaseQuantity& quantity) { reward.Quantity = quantity; });
  return rewards;
}

void RewardPelagonFlowModifier::OnGrant(const std::string& poolId, const Rewards& items) {
  const auto flow = GetFlow(poolId);
  if (!flow) return;
  const QVFlowVariables variables = flow->Variables();
  const auto hasGranted = variables.Of<bool>(ON_GRANTING_REWARDS_BOOL_VARIABLE);
  const auto granted = variables.Of<std::string>(GRANTED_REWARDS_STRING_VARIABLE);
  if (!hasGranted || !granted) return;
  std::vector<std::string> ids;
  for (const BaseRewardInfo& item : items) ids.push_back(item.RewardId);
  granted->SetValue(Join(ids, ","));
  hasGranted->SetValue(true);
}

void RewardPelagonFlowModifier::SetCustomParameters(
    const std::string& poolId, const OrderedMap<std::string, std::shared_ptr<BaseVariable>>& variables) {
  const auto flow = variables.Size() == 0 ? nullptr : GetFlow(poolId);
  if (!flow) return;
  const QVFlowVariables declared = flow->Variables();
  for (const auto& [name, value] : variables)
    if (value)
      SetFlowParameter<bool>(declared, name, *value) || SetFlowParameter<int64_t>(declared, name, *value) ||
          SetFlowParameter<double>(declared, name, *value) || SetFlowParameter<std::string>(declared, name, *value) ||
          SetFlowParameter<DateTime>(declared, name, *value);
}

}  // namespace lumora
