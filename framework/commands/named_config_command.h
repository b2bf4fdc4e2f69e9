#pragma once
#include <string>

#include "framework/commands/install_scriptable_object_command.h"

namespace lumora {

// Installs a configuration asset for which a game may name another, or another bundle: it binds a text under the id.
class NamedConfigCommand : public BaseInstallScriptableObjectCommand {
 public:
  void Inject(Injector& needs) override;
  std::string Name() const override { return asset.name; }
  std::string AssetBundlePath() const override { return bundle.name; }

 protected:
  struct Replaceable {
    std::string name;
    const char* id;
  };
  NamedConfigCommand(Replaceable asset, Replaceable bundle) : asset(std::move(asset)), bundle(std::move(bundle)) {}

 private:
  Replaceable asset, bundle;
};

}  // namespace lumora
