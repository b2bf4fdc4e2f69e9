#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/services/container.h"

namespace lumora {

class Assets;

// Configuration asset that installs bindings into the project container.
class BaseScriptableObjectInstaller : public Asset {
 public:
  virtual void Inject(Injector&) {}
  virtual void InstallBindings(Container& project) = 0;
};
// Fills its needs first.
void Install(BaseScriptableObjectInstaller& asset, Container& project);

// Which module libraries the game runs without.
struct ModulesSettings {
  std::vector<std::string> ModulesToIgnore;  // full names

  void Describe(Fields& fields) { fields("ModulesToIgnore", ModulesToIgnore); }
  bool Ignores(const std::string& library) const;
};

class ModulesSettingsInstaller : public BaseScriptableObjectInstaller {
 public:
  static constexpr const char* DefaultFileName = "ZemblaDefaultModulesConfig";
  // Those that ZemblaSettings names, else the resource of that name. Throws when there is neither.
  static std::shared_ptr<ModulesSettingsInstaller> Default(Assets& assets);

  lumora::ModulesSettings ModulesSettings;
  void Describe(Fields& fields) override { fields("ModulesSettings", ModulesSettings); }
  void InstallBindings(Container& project) override;
};

// The framework's own settings.
class ZemblaSettings : public Asset {
 public:
  static constexpr const char* FileName = "ZemblaSettings";

  std::shared_ptr<ModulesSettingsInstaller> ModulesConfig;  // may be left out
  void Describe(Fields& fields) override { fields("ModulesConfig", ModulesConfig); }
};

}  // namespace lumora
