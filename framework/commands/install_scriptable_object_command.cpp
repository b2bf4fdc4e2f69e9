/*
 * Turns a load with callbacks into a routine: both callbacks set a shared flag, the routine waits
 * for it and then reports completion, whether or not an asset came.
 */
#include "framework/commands/install_scriptable_object_command.h"

#include "base/zembla_logger.h"
#include "framework/contracts/assets.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

Routine BaseInstallScriptableObjectCommand::Execute() {
  const auto assets = container->Get<IAssetBundlesAssetsManagerAsyncSync>();
  // Only a manager that can be told a bundle gets one, and it must be told before the load starts.
  if (auto* const bundle = dynamic_cast<ISetable<std::string>*>(assets.get())) bundle->Set(AssetBundlePath());
  const auto isDone = std::make_shared<bool>(false);
  assets->LoadAsync<BaseScriptableObjectInstaller>(
      Name(),
      [this, assets, isDone](std::shared_ptr<BaseScriptableObjectInstaller> asset) {
        *isDone = true;
        // The flag is set first, so the wait ends even if Install throws. A null asset installs
        // nothing.
        if (asset) Install(*asset, *container);
        assets->UnloadIfNotBusy(false);
      },
      [this, isDone](const std::exception&) {
        *isDone = true;
        ZemblaLogger::LogError("Failed to load popups config " + Name());
      });
  const auto isOver = [isDone] { return *isDone; };
  co_await Done(isOver);
  FireOnCompleteEvent();
}

// Call this before Execute, which reads the names through the getters.
void InstallConfigCommand::SetUp(std::string_view name, std::string assetName, std::string bundleName) {
  className = name;
  asset = std::move(assetName);
  bundle = std::move(bundleName);
}

}  // namespace lumora
