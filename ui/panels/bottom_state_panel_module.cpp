#include "base/zembla_logger.h"
#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "ui/panels/bottom_state_panel.h"

namespace lumora {
namespace {

struct BottomStatePanelProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "bottom_state_panel_module");
    const auto assets = module.Get<IAssetsManagerAsync>();
    assets->LoadAsync<Template>(
        "BottomStatePanelView",
        [assets, project = project.weak_from_this()](const std::shared_ptr<Template>& loaded) {
          LetGo(*assets);
          if (const auto container = project.lock()) BindView(*container, *loaded);
        },
        [](const std::exception& error) { ZemblaLogger::LogError(error); });
    BottomStatePanelSignalsInstaller(module);
  }

  static void BindView(Container& project, const Template& loaded) {
    Object* const parent = MainInstaller::ObjectIn(*project.Get<World>());
    auto& view = *Instantiate(project, loaded, parent).InChildren<BottomStatePanelView>(Include::Inactive);
    view.ShowBottomBar(false);
    project.Bind<BottomStatePanelViewManager>().Instance(std::make_shared<BottomStatePanelViewManager>(view));
  }

  static void BottomStatePanelSignalsInstaller(Container& module) {
    Show<OnMapEnteredSignal, true>(module);
    Show<OnRegionsEnteredSignal, true>(module);
    Show<OnLevelsEnteredSignal, true>(module);
    Show<OnLevelStartedSignal, false>(module);
    Tell<OnScreenOpenedSignal>(module,
                               [](auto& panel, const auto& signal) { panel.OnScreenOpened(signal.ScreenIdentifier); });
  }
  template <class Signal, bool show>
  static void Show(Container& module) {
    Tell<Signal>(module, [](BottomStatePanelViewManager& panel, const Signal&) { panel.ShowButtonPanel(show); });
  }
  // What comes before the bar is loaded is dropped.
  template <class Signal>
  static void Tell(Container& module, void (*handler)(BottomStatePanelViewManager&, const Signal&)) {
    Handle<Signal>(module, [handler](Container& module, const Signal& signal) {
      if (const auto panel = module.Find<BottomStatePanelViewManager>()) handler(*panel, signal);
    });
  }
};

}  // namespace

ModuleLibrary BottomStatePanelModule() {
  return Library<BottomStatePanelProjectInstaller, BottomStatePanelView, ScreenStateIcon>(
      "Zembla-Modules-BottomStatePanel");
}

}  // namespace lumora
