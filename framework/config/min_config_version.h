#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/services.h"
#include "sdk/content/config/qv_preparing_config.h"

namespace lumora {

// Keeps configurations away that were made for a newer version of the game.
class MinConfigVersionManager {
 public:
  void Inject(Injector& needs);
  bool OnCheckConfig(const QVPreparingConfig& config);  // whether it may be applied; throws for a text without sense

 private:
  std::shared_ptr<IAppVersionManager> appVersionManager;
};

}  // namespace lumora
