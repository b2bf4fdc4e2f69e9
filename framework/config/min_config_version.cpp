/*
 * Lets a configuration pass if it names no minimum or one not above the game's version: for game
 * 1.2.0, "1.2.0" passes and "1.3.0" does not.
 */
#include "framework/config/min_config_version.h"

#include "base/version.h"
#include "engine/services/container.h"

namespace lumora {

void MinConfigVersionManager::Inject(Injector& needs) { needs(appVersionManager); }

bool MinConfigVersionManager::OnCheckConfig(const QVPreparingConfig& config) {
  const auto least = config.TryGetString("min_version");
  return !least || ParseVersion(*least) <= ParseVersion(appVersionManager->Version());
}

}  // namespace lumora
