#pragma once
#include "framework/contracts/rewards.h"
#include "modules/chests/chests_config.h"
#include "modules/chests/chests_profile.h"

namespace lumora {

// A chest in a slot as others see it. It keeps the configuration that it was made with.
class ChestState final : public IChestState {
 public:
  ChestState(const ChestInSlot& chest, lumora::ChestId type, ChestConfig config,
             std::shared_ptr<const ChestsConfig> prices, std::shared_ptr<ChestsPlayerProfileState> profile,
             std::shared_ptr<ITimeManager> time);

  ChestStateEnum State() override;
  int Index() override { return Entry().Index; }
  TimeSpan RemainTime() override;
  int GemsToPurchase() override;
  lumora::ChestId ChestId() override { return type; }
  Guid Id() override { return last.Id; }

 private:
  const ChestInSlot& Entry();  // once it has left its slot, as it was before

  ChestInSlot last;
  const lumora::ChestId type;
  const ChestConfig config;
  const std::shared_ptr<const ChestsConfig> prices;
  const std::shared_ptr<ChestsPlayerProfileState> profile;
  const std::shared_ptr<ITimeManager> time;
};

}  // namespace lumora
