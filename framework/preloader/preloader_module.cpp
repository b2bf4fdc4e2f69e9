#include "engine/draw/texture.h"
#include "framework/config/config_check.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/preloader/preloader_manager.h"
#include "framework/preloader/sdk_commands.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

void CheckPreloader(Container&) {
  const auto node = QVConfig::TryGetNode(PreloaderNode);
  if (!node) return;
  if (node->TryGetVariable("text")) node->GetString("text");
  if (!node->TryGetVariable("image")) return;
  if (node->GetBinaryInfo("image").DelayedDownload)
    Refuse(*node, "image", "the next start shows it, so it cannot be \"delayed\"");
  try {
    Texture::DecodeLater(node->GetBinarySync("image"));
  } catch (const std::exception& error) {
    Refuse(*node, "image", std::string("this is no picture: ") + error.what());
  }
}

struct PreloaderProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<PreloaderManager>().ToSelf();
    Provide<QVSDKManager, IQVSDKManager>(module);
    project.Rebind<PreloaderCommandSequence>().ToSelf();
    CheckConfig(module, CheckPreloader);
    AddCommand<QVApiInitCommand>(project);
    AddCommand<LoginCommand>(project);
    project.Bind<Container>("PreloaderSubcontainer").Instance(module.Unowned());
    QVConfig::OnConfigApplied()  // a download changes nothing before
        .On([weak = module.weak_from_this()](uint32_t) {
          if (const auto module = weak.lock()) module->Get<PreloaderManager>()->OnConfigUpdated();
        })
        .Forever();
  }
};

// What this game adds to it.
struct LumoraPreloaderInstaller : BaseProjectInstaller {
  static constexpr int Order = 2;
  void InstallBindings(Container& project) override {
    project.Get<Container>("PreloaderSubcontainer")->Bind<std::string>("preloader_scene_name").Value("LumoraPreloader");
    AddCommand<MeasurePreloadingTimeCommand>(project);
  }
};

}  // namespace

ModuleLibrary PreloaderModule() {
  return Library<PreloaderProjectInstaller, General::Settings, BinariesPackage, TextScriptableObject>(
      "Zembla-Modules-Preloader");
}
ModuleLibrary LumoraPreloaderModule() { return Library<LumoraPreloaderInstaller>("Zembla-Modules-LumoraPreloader"); }

}  // namespace lumora
