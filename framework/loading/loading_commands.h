#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/commands/named_config_command.h"
#include "framework/contracts/views.h"

namespace lumora {

class World;

// Lets the music end before its scene goes, but waits only so long.
class WaitCompleteMusicFadeOut : public BaseCommand {
 public:
  int Order() const override { return -1; }
  std::string Description() const override { return "Wait Completion Music Fade Out"; }
  void Inject(Injector& needs);
  Routine Execute() override;

 private:
  static constexpr double MaxWaitTime = 4;  // seconds
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<World> world;
};

// Brings into force what has been downloaded. The configuration comes first: it has the texts and boxes of the events
// that were published with it, and those wait only until it is downloaded.
void ApplyNews();

class ApplyConfigUpdatesCommand : public BaseCommand {
 public:
  std::string Description() const override { return "Applying Config Updates"; }
  Routine Execute() override;
};

// What a loading screen was asked for, such as a level: as late as the story's maps, so that it is made of the news.
class LoadBehindScreenCommand : public SimpleCommand {
 public:
  explicit LoadBehindScreenCommand(Callback load) : load(std::move(load)) {}
  int Order() const override { return 10000; }
  std::string Description() const override { return "Loading What Was Asked For"; }

 private:
  void Run() override { load(); }
  const Callback load;
};

// Lets go of every asset that nobody uses.
class CollectGarbageCommand : public BaseCommand {
 public:
  int Order() const override { return 2147483646; }
  std::string Description() const override { return "Collecting garbage"; }
  void Inject(Injector& needs);
  Routine Execute() override;

 private:
  std::shared_ptr<World> world;
};

// The loading screen's popup, and the pictures that it may show.
struct LoadingInstallScriptableObjectCommand final : NamedConfigCommand {
  LoadingInstallScriptableObjectCommand()
      : NamedConfigCommand({"LoadingModulePopupsConfig", "loading_installer_name"},
                           {"loading_module", "loading_module_asset_bundle_path"}) {}
};
struct LoadingScreensConfigInstallScriptableObjectCommand final : NamedConfigCommand {
  LoadingScreensConfigInstallScriptableObjectCommand()
      : NamedConfigCommand({"PreloaderScreensConfig", "loading_screens_installer_name"},
                           {"loading_module", "loading_screens_module_asset_bundle_path"}) {}
};

}  // namespace lumora
