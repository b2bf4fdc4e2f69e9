// Small modules that tell what the device knows.
#include "engine/device/device.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/platform/file_system_managers.h"
#include "framework/platform/screen_manager.h"
#include "framework/platform/screen_size.h"

namespace lumora {
namespace {

struct ScreenProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override { Provide<ScreenManager, IScreenManager>(module); }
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
  void InstallBindings(Container& project) override {
    project.Bind<IScreenSizeManager>().To<RuntimeScreenSizeManager>().Single();
  }
};

struct AppVersionManager : IAppVersionManager {
  std::string Version() override { return Device::Current().version; }
};
struct AppVersionProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override { project.Bind<IAppVersionManager>().To<AppVersionManager>(); }
};

struct FileSystemApiProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -900;  // before every module that loads bundles
  void InstallBindings(Container& project) override {
    project.Rebind<IFileSystemManager>().By([](const Request&) { return FileSystemManagerFactory::Create(); });
  }
};

}  // namespace

ModuleLibrary ScreenModule() { return Library<ScreenProjectInstaller>("Zembla-Modules-Screen"); }
ModuleLibrary ScreenSizeModule() { return Library<ScreenSizeProjectInstaller>("Zembla-Modules-ScreenSize"); }
ModuleLibrary AppVersionModule() { return Library<AppVersionProjectInstaller>("Zembla-Modules-AppVersion"); }
ModuleLibrary FileSystemApiModule() { return Library<FileSystemApiProjectInstaller>("Zembla-Modules-FileSystemApi"); }

}  // namespace lumora
