// Small modules that tell what the device knows.
#include "engine/device/device.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "framework/framework_modules.h"
#include "framework/platform/screen_manager.h"
#include "framework/platform/screen_size.h"

namespace lumora {
namespace {

struct ScreenProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ScreenProjectInstaller> FullName = "Zembla.Modules.Screen.ScreenProjectInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<ScreenManager>().ToSelf().Single();
    project.Rebind<IScreenManager>().From<ScreenManager>(module).Single();
  }
};

class RuntimeScreenSizeManager : public IScreenSizeManager {
 public:
  void Inject(Injector& needs) { needs(world); }
  ScreenSizeEntity GetScreenSize() override {
    const Vec2 size = world->Use<Drawing>().ScreenSize();
    return {static_cast<int>(size.x), static_cast<int>(size.y)};
  }

 private:
  std::shared_ptr<World> world;
};
struct ScreenSizeProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ScreenSizeProjectInstaller> FullName = "Zembla.Modules.ScreenSize.ScreenSizeProjectInstaller";
  void InstallBindings(Container& project) override {
    project.Bind<IScreenSizeManager>().To<RuntimeScreenSizeManager>().Single();
  }
};

struct AppVersionManager : IAppVersionManager {
  std::string Version() override { return Device::Current().version; }
};
struct AppVersionProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<AppVersionProjectInstaller> FullName = "Zembla.Modules.AppVersion.AppVersionProjectInstaller";
  void InstallBindings(Container& project) override { project.Bind<IAppVersionManager>().To<AppVersionManager>(); }
};

struct FileSystemManager : IFileSystemManager {
  std::string GetStreamingAssets() override { return Device::Current().shippedFiles.string(); }
  std::string GetAssetBundlesFolderPath() override {
    return (Device::Current().shippedFiles / "AssetBundles").string();
  }
};
struct FileSystemApiProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<FileSystemApiProjectInstaller> FullName =
      "Zembla.Modules.FileSystemApi.FileSystemApiProjectInstaller";
  static constexpr int Order = -900;  // before every module that loads bundles
  void InstallBindings(Container& project) override { project.Rebind<IFileSystemManager>().To<FileSystemManager>(); }
};

}  // namespace

ModuleLibrary ScreenModule() { return {"Zembla-Modules-Screen", Installers<ScreenProjectInstaller>()}; }
ModuleLibrary ScreenSizeModule() { return {"Zembla-Modules-ScreenSize", Installers<ScreenSizeProjectInstaller>()}; }
ModuleLibrary AppVersionModule() { return {"Zembla-Modules-AppVersion", Installers<AppVersionProjectInstaller>()}; }
ModuleLibrary FileSystemApiModule() {
  return {"Zembla-Modules-FileSystemApi", Installers<FileSystemApiProjectInstaller>()};
}

}  // namespace lumora
