#include "framework/clock/chance.h"
#include "framework/framework_modules.h"
#include "sdk/core/qv_api.h"

namespace lumora {
namespace {

// The server's time: timers do not run faster when the player changes the device's clock.
struct ServerTimeManager : ITimeManager {
  DateTime GetCurrentTime() override { return QVTime::ReliableUtcNow(); }
};
struct ServerTimeProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ServerTimeProjectInstaller> FullName = "Zembla.Modules.ServerTime.ServerTimeProjectInstaller";
  void InstallBindings(Container& project) override { project.Rebind<ITimeManager>().To<ServerTimeManager>().Single(); }
};

struct CustomRandomProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<CustomRandomProjectInstaller> FullName =
      "Zembla.Modules.CustomRandom.CustomRandomProjectInstaller";
  void InstallBindings(Container& project) override {
    project.Rebind<IRandomManager>().To<CustomRandomManager>();
    project.Bind<ISeedManager>().To<UserRewardSeedManager>();
  }
};

}  // namespace

ModuleLibrary ServerTimeModule() { return {"Zembla-Modules-ServerTime", Installers<ServerTimeProjectInstaller>()}; }
ModuleLibrary CustomRandomModule() {
  return {"Zembla-Modules-CustomRandom", Installers<CustomRandomProjectInstaller>()};
}

}  // namespace lumora
