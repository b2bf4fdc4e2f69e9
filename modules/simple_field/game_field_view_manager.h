#pragma once
#include <memory>
#include <string>

#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/views.h"
#include "modules/simple_field/game_field.h"

namespace lumora {

class World;

// Opens a level in the scene of the simple game. One that cannot be played is an error: the player is told, gets the
// life back and comes to the map.
class GameFieldViewManager : public ILevelViewManager {
 public:
  static constexpr const char* SceneName = "GameScene";
  static constexpr const char* ConfigNode = "levels_module_config";

  void Inject(Injector& needs);
  void LoadLevel(const Level& gameLevel) override;

 private:
  void Refuse(const std::string& reason);

  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IRepository<GameLevelConfigEntity>> gameLevelConfigRepository;
  std::shared_ptr<IMapViewManager> map;
  std::shared_ptr<ILivesManager> lives;
  std::shared_ptr<IMessagePopupViewManager> messages;
  std::shared_ptr<ILocalizationManager> localization;
};

}  // namespace lumora
