#include "framework/module_frame/main_installer.h"
#include "ui/popups/popup_view_manager.h"
#include "ui/ui_modules.h"

namespace lumora {
namespace {

constexpr const char* ModuleContainer = "PopupsModuleContainer";

struct PopupProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<PopupProjectInstaller> FullName = "Zembla.Modules.Popup.PopupProjectInstaller";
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
  static constexpr NameOf<PopupViewProjectInstaller> FullName = "Zembla.Modules.Popup.View.PopupViewProjectInstaller";
  static constexpr int Order = -99;  // right after the popups themselves
  void InstallBindings(Container& project) override {
    Container& module = *project.Get<Container>(ModuleContainer);
    module.Bind<PopupViewManager>().By(OnNewObject<PopupViewManager>(PopupViewManager::ObjectName)).Single();
    module.Bind<std::string>("asset_bundle").Value("popups_module");
    module.Bind<ServiceClass>().Value(ServiceClass::Of<IAssetBundlesAssetsManagerAsyncSync>());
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

ModuleLibrary PopupModule() {
  return {"Zembla-Modules-Popup", Installers<PopupProjectInstaller>(), {}, [](ClassTable& classes) {
            classes.Add<PopupsConfigInstaller>();
          }};
}

ModuleLibrary PopupViewModule() {
  return {"Zembla-Modules-Popup-View",
          Installers<PopupViewProjectInstaller, FaderInstaller>(),
          {},
          [](ClassTable& classes) { classes.Add<FaderView>(); }};
}

}  // namespace lumora
