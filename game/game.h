#pragma once
#include <string>

#include "engine/objects/world.h"
#include "framework/module_frame/module.h"
#include "sdk/core/api_controller.h"

namespace lumora {

// Everything that the game is made of, in the order in which it is listed.
ModuleLibraries GameModules();

// The whole game but for its window. It starts with the first step of its world. Fill Device::Current() before you make
// one; throws when the content is missing.
class Game {
 public:
  explicit Game(ModuleLibraries modules = GameModules(), const std::string& firstScene = "LumoraPreloader");
  ~Game();

 private:
  std::unique_ptr<ApiController> sdk;  // the last to end

 public:
  World world;
};

}  // namespace lumora
