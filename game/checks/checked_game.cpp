/*
 * Builds a game for checks: it opens the shipped bundles, reports those that modules name but that
 * do not exist, and installs the configurations that the bound commands ask for. The bundles have
 * to be open first, as FindBundle looks only among what Assets knows. Installing goes in rounds,
 * because a configuration may bind commands that only the next round can find.
 */
#include "game/checks/checked_game.h"

#include <algorithm>
#include <filesystem>

#include "base/log.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/modules_settings.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

GameSetup WithoutScene(GameSetup setup) {
  setup.firstScene = "";
  return setup;
}

}  // namespace

CheckedGame::CheckedGame(GameSetup setup) : game(WithoutScene(std::move(setup))) {
  // With an error code given, a missing folder yields no files instead of an exception.
  std::error_code none;
  for (const auto& file : std::filesystem::directory_iterator(Device::Current().shippedFiles / "AssetBundles", none))
    game.world.Use<Assets>().OpenBundle(file.path());
  for (const auto& bundle : Project().All<BundleInUse>()) FindBundle(bundle->name, "a module");
  while (InstallNewConfigs()) continue;  // each may bind further commands
  QVApi::Init(nullptr, {});
}

std::shared_ptr<AssetBundle> CheckedGame::FindBundle(const std::string& name, const std::string& user) {
  auto bundle = game.world.Use<Assets>().FindBundle(name);
  if (!bundle) log::Error(user + " loads from the bundle \"" + name + "\", which does not exist");
  return bundle;
}

bool CheckedGame::InstallNewConfigs() {
  const size_t before = installed.size();
  auto commands = Project().AllInto<ICommand, PreloaderCommandSequence>();
  std::ranges::stable_sort(commands, RunsBefore);  // of two lists with one id the first counts
  for (const auto& bound : commands) {
    const auto* command = dynamic_cast<const BaseInstallScriptableObjectCommand*>(bound.get());
    // The type is entered before the installation, so a command whose bundle or configuration is
    // missing is reported once and not tried again in the next round.
    if (command && installed.insert(typeid(*command)).second) InstallConfigOf(*command);
  }
  return installed.size() > before;
}

void CheckedGame::InstallConfigOf(const BaseInstallScriptableObjectCommand& command) {
  const auto bundle = FindBundle(command.AssetBundlePath(), command.ClassName());
  if (!bundle) return;
  if (const auto config = bundle->Load<BaseScriptableObjectInstaller>(command.Name()))
    return Install(*config, Project());
  log::Error(command.ClassName() + " installs \"" + command.Name() + "\", but the bundle \"" + bundle->Name() +
             "\" holds no such configuration");
}

}  // namespace lumora
