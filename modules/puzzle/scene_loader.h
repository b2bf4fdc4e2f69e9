#pragma once
#include <memory>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"

namespace lumora {

class World;

// The asset bundle of the puzzle's popups.
inline constexpr const char* ZudaDerBundle = "zudader_module";

// Opens a level in the scene that plays it.
class ZudaDerSceneLoaderViewManager : public ILevelViewManager {
 public:
  static constexpr const char* SceneName = "ZudaDerGameScene";

  void Inject(Injector& needs);
  void LoadLevel(const Level& level) override;

 private:
  void Prepare(const Level& level);

  std::shared_ptr<World> world;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
  Subscription preparing;
};

}  // namespace lumora
