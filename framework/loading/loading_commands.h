#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/commands/install_scriptable_object_command.h"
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

class ApplyConfigUpdatesCommand : public BaseCommand {
 public:
  std::string Description() const override { return "Applying Config Updates"; }
  Routine Execute() override;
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

// Installs one of the module's configuration assets. The game may bind other names for the asset and its bundle.
class LoadingInstallScriptableObjectCommand : public BaseInstallScriptableObjectCommand {
 public:
  void Inject(Injector& needs) override;

 protected:
  std::string Name() const override { return name; }
  std::string AssetBundlePath() const override { return bundle; }
  std::string name = "LoadingModulePopupsConfig", bundle = "loading_module";
};
class LoadingScreensConfigInstallScriptableObjectCommand : public LoadingInstallScriptableObjectCommand {
 public:
  void Inject(Injector& needs) override;
};

}  // namespace lumora
