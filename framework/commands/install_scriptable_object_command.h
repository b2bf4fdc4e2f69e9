#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/commands/command.h"

namespace lumora {

// Installs a module's configuration asset from its bundle, which often binds further commands. It completes even when
// there is no such asset.
class BaseInstallScriptableObjectCommand : public BaseCommand {
 public:
  std::string Description() const override { return "Installing Configs"; }
  virtual void Inject(Injector& needs) { needs(container, "ProjectContainer"); }
  Routine Execute() override;

  virtual std::string Name() const = 0;  // of the asset
  virtual std::string AssetBundlePath() const = 0;

 protected:
  std::shared_ptr<Container> container;
};

// The same, for one that is told its names: see InstallConfig.
class InstallConfigCommand : public BaseInstallScriptableObjectCommand {
 public:
  void SetUp(std::string_view className, std::string asset, std::string bundle);

  std::string ClassName() const override { return className; }
  std::string Name() const override { return asset; }
  std::string AssetBundlePath() const override { return bundle; }

 private:
  std::string className, asset, bundle;
};

}  // namespace lumora
