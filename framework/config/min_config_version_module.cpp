/*
 * Registers the version test as a condition for applying configurations when the signal before the
 * SDK's start arrives. Separately, it adds a content check that reports a minimum version nobody
 * could parse, which would make that test throw.
 */
#include "base/version.h"
#include "framework/config/config_check.h"
#include "framework/config/min_config_version.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {
namespace {

struct MinConfigVersionManagerProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<MinConfigVersionManager>().ToSelf();
    CheckConfig(module, [](Container&) {
      const QVConfigGroup root = QVConfig::GetRootGroup().value();
      // A missing value is fine, since it means no minimum; only a present one must parse.
      if (root.TryGetVariable("min_version") && !TryParseVersion(root.GetString("min_version")))
        Refuse(root, "min_version", "expected a version like \"1.2.0\"");
    });
    Handle<OnBeforeQVSDKInitSignal>(module, [](Container& module, const OnBeforeQVSDKInitSignal&) {
      // The bound function holds the manager's shared pointer, so the manager lives as long as the
      // registered test.
      QVConfig::AppendAvailabilityCheck(
          std::bind_front(&MinConfigVersionManager::OnCheckConfig, module.Get<MinConfigVersionManager>()));
    });
  }
};

}  // namespace

ModuleLibrary MinConfigVersionModule() {
  return Library<MinConfigVersionManagerProjectInstaller>("Zembla-Modules-MinConfigVersionManager");
}

}  // namespace lumora
