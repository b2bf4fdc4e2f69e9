#pragma once
#include <string>

#include "base/ordered_map.h"
#include "framework/contracts/services.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

struct ChestConfig {
  std::string Id, Name, LootBox;
  int MinutesToUnlock = 0;
};

struct ChestsConfig {
  OrderedMap<std::string, ChestConfig> ChestConfigs;
  int MinutesPerGem = 0;  // always above 0
  Guid HardCurrencyId;

  int PriceOf(TimeSpan unlocking) const;
};

struct ChestsConfigMapper : IMapper<QVConfigGroup, ChestsConfig> {
  // Throws for a missing value, and for one with which no price can be told.
  std::shared_ptr<ChestsConfig> Map(const QVConfigGroup& group) override;
};

}  // namespace lumora
