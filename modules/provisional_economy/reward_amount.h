#pragma once
#include <memory>
#include <string>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/widgets/text.h"
#include "framework/contracts/rewards.h"

namespace lumora {

// Shows how many of an item a pool of rewards holds.
class RewardAmount final : public Component {
 public:
  Ref<Text> label;
  std::string pool, itemName;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(rewardManager); }
  void Created() override;

 private:
  std::shared_ptr<IRewardManager> rewardManager;
};

}  // namespace lumora
