#include "game/game.h"

#include <stdexcept>

#include "engine/assets.h"
#include "engine/content.h"
#include "engine/device.h"
#include "engine/scenes.h"
#include "framework/modules/install_modules.h"
#include "framework/modules/main_installer.h"
#include "game/http_web.h"
#include "game/start_configuration.h"

namespace lumora {

Game::Game(ModuleLibraries modules, const std::string& firstScene) {
  Device& device = Device::Current();
  device.web = ConnectWeb(world);
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  AddClasses(modules, assets.classes);
  if (!OpenContent(world, device.shippedFiles)) throw std::runtime_error("The game's content is missing or broken");

  sdk = std::make_unique<ApiController>(device.persistentData, ReadStartConfiguration(assets));
  MainInstaller::Install(world, std::move(modules));
  if (!firstScene.empty()) world.Use<Scenes>().Load(firstScene);
}

Game::~Game() { Device::Current().web = nullptr; }

}  // namespace lumora
