#pragma once
#include <memory>
#include <set>
#include <string>
#include <typeindex>

#include "game/game.h"

namespace lumora {

class AssetBundle;
class BaseInstallScriptableObjectCommand;

// A game without window and scene, for checks: the modules of its profile are installed on the content that
// Device::Current() ships, with their own configurations, as a start would do, and the SDK is there without a server.
// It tells the log what is missing.
class CheckedGame {
 public:
  explicit CheckedGame(GameSetup setup);

  Container& Project() { return *game.world.PersistentScene().container; }

  Game game;

 private:
  std::shared_ptr<AssetBundle> FindBundle(const std::string& name, const std::string& user);
  bool InstallNewConfigs();
  void InstallConfigOf(const BaseInstallScriptableObjectCommand& command);

  std::set<std::type_index> installed;
};

}  // namespace lumora
