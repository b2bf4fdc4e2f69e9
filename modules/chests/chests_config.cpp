/*
 * Turns the configuration group into chest data and computes what skipping a wait costs.
 */
#include "modules/chests/chests_config.h"

#include <stdexcept>

namespace lumora {

int ChestsConfig::PriceOf(TimeSpan unlocking) const {
  const int64_t minutes = std::chrono::ceil<std::chrono::minutes>(unlocking).count();
  // Rounds up twice: at 10 minutes per gem, 61 seconds are 2 minutes and cost (2 + 9) / 10 = 1
  // gem, while no time left costs (0 + 9) / 10 = 0.
  return static_cast<int>((minutes + MinutesPerGem - 1) / MinutesPerGem);
}

std::shared_ptr<ChestsConfig> ChestsConfigMapper::Map(const QVConfigGroup& group) {
  auto config = std::make_shared<ChestsConfig>();
  config->MinutesPerGem = group.GetInt("MinutesPerGem");
  config->HardCurrencyId = group.GetItemId("HardCurrency");
  if (config->MinutesPerGem < 1) throw std::out_of_range(group.GetFullPath("MinutesPerGem") + " must be above 0");
  for (const QVConfigGroup& chest : group.GetNode("Chests").Groups()) {
    // Without a duration the chest has no waiting time.
    const int minutes = chest.TryGetInt("UnlockDuration").value_or(0);
    if (minutes < 0) throw std::out_of_range(chest.GetFullPath("UnlockDuration") + " must not be below 0");
    config->ChestConfigs[chest.Name] = {chest.Name, chest.GetString("Name"), chest.GetString("Lootbox"), minutes};
  }
  return config;
}

}  // namespace lumora
