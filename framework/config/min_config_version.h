#pragma once
#include <compare>
#include <string_view>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "sdk/content/qv_config.h"

namespace lumora {

// Keeps configurations away that were made for a newer version of the game.
class MinConfigVersionManager {
 public:
  void Inject(Injector& needs);
  bool OnCheckConfig(const QVPreparingConfig& config);  // whether it may be applied; throws for a text without sense

 private:
  std::shared_ptr<IAppVersionManager> appVersionManager;
};

// Two to four numbers. A shorter version is older than a longer one that begins alike: 1.2 comes before 1.2.0. Throws
// std::invalid_argument for anything else.
std::vector<int> ParseVersion(std::string_view text);

}  // namespace lumora
