#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "ui/popups/popup_view_manager.h"

namespace lumora {
namespace {

constexpr const char* ModuleContainer = "PopupsModuleContainer";

struct PopupProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -100;
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<PopupsConfigRepository>().ToSelf();
    module.Bind<PopupManager>().ToSelf().Single();
    module.Bind<IRepository<PopupsConfigEntity>>().From<PopupsConfigRepository>(module);
    project.Bind<IRepository<PopupsConfigEntity>>().From<PopupsConfigRepository>(module).Single();
    project.Bind<IPopupsCache>().To<DuplicatedKeysCache<std::string, Ref<BasePopup>>>();
    project.Bind<Container>(ModuleContainer).Instance(module.Unowned());
  }
};

struct PopupViewProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -99;  // right after the popups themselves
  void InstallBindings(Container& project) override {
    Container& module = *project.Get<Container>(ModuleContainer);
    module.Bind<PopupViewManager>().By(OnNewObject<PopupViewManager>(PopupViewManager::ObjectName)).Single();
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "popups_module");
    // At once, since it has to load its canvas before the first popup comes.
    project.Rebind<IPopupViewManager>().From<PopupViewManager>(module).Eager();
  }
};

struct FaderInstaller : BaseProjectInstaller {
  static constexpr NameOf<FaderInstaller> FullName = "Zembla.Modules.Popup.View.Fader.FaderInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<FaderViewManager>().By(OnNewObject<FaderViewManager>(FaderViewManager::ObjectName)).Single();
    project.Bind<FaderViewManager>().From<FaderViewManager>(module).Single();
  }
};

}  // namespace

ModuleLibrary PopupModule() { return Library<PopupProjectInstaller, PopupsConfigInstaller>("Zembla-Modules-Popup"); }

ModuleLibrary PopupViewModule() {
  return Library<PopupViewProjectInstaller, FaderInstaller, FaderView>("Zembla-Modules-Popup-View");
}

}  // namespace lumora
