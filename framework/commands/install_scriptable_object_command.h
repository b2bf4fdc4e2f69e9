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

 protected:
  virtual std::string Name() const = 0;  // of the asset
  virtual std::string AssetBundlePath() const = 0;

  std::shared_ptr<Container> container;
};

}  // namespace lumora
