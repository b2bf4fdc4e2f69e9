#pragma once
#include <memory>

#include "base/event.h"
#include "engine/objects/alive.h"
#include "story/groundwork/editor_models.h"
#include "story/groundwork/game_config.h"

namespace lumora {

class Assets;
struct IServices;

// Loads the two configurations of a map scene from the built-in resources.
class ConfigService : public Alive {
 public:
  explicit ConfigService(Assets& assets) : assets(assets) {}

  void LoadConfigs();       // does nothing while it is under way
  Event<> OnConfigsLoaded;  // in a later frame

  std::shared_ptr<GameConfigModel> gameConfig;  // stays null when there is none
  std::shared_ptr<NameConfigModel> nameConfig;  // a missing one is logged, and an empty one takes its place

 private:
  void Load(std::string_view path, void (ConfigService::*take)());
  void TakeGameConfig();
  void TakeNameConfig();

  Assets& assets;
  int loadsUnderWay = 0;
};

std::shared_ptr<Sprite> EmptyTileSprite(const IServices& services);  // null without a configuration

}  // namespace lumora
