#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/texts.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

struct PlayerNamesConfig {
  std::shared_ptr<TextAsset> GenderNeutralNames;  // one in each line
  void Describe(Fields& fields) { fields("GenderNeutralNames", GenderNeutralNames); }
};

struct PlayerNamesConfigInstaller final : BaseScriptableObjectInstaller {
  PlayerNamesConfig Config;
  void Describe(Fields& fields) override { fields("Config", Config); }
  void InstallBindings(Container& project) override { project.Rebind<PlayerNamesConfig>().Value(Config); }
};

// Proposes names for the player's figure.
class RandomNameSelector final : public IRandomNameSelector {
 public:
  void Inject(Injector& needs);
  std::string GetRandomName() override;

 private:
  std::shared_ptr<PlayerNamesConfig> config;
  std::shared_ptr<IRandomManager> random;
  std::vector<std::string> names;  // read when they are first needed
};

}  // namespace lumora
