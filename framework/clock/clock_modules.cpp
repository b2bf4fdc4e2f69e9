#include "framework/clock/chance.h"
#include "framework/framework_modules.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

// The server's time: timers do not run faster when the player changes the device's clock.
struct ServerTimeManager : ITimeManager {
  DateTime GetCurrentTime() override { return QVTime::ReliableUtcNow(); }
  void Confirm(std::function<void(bool)> onAnswer) override {
    constexpr int Timeout = 30;  // seconds
    if (!QVApi::IsInStep()) return Call(onAnswer, false);
    QVTime::GetServerTime(
        Timeout, [=](DateTime) { Call(onAnswer, QVApi::IsInStep()); }, [=](auto) { Call(onAnswer, false); });
  }
};
struct ServerTimeProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override { project.Rebind<ITimeManager>().To<ServerTimeManager>().Single(); }
};

struct CustomRandomProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    project.Rebind<IRandomManager>().To<CustomRandomManager>();
    project.Bind<ISeedManager>().To<UserRewardSeedManager>();
  }
};

}  // namespace

ModuleLibrary ServerTimeModule() { return Library<ServerTimeProjectInstaller>("Zembla-Modules-ServerTime"); }
ModuleLibrary CustomRandomModule() { return Library<CustomRandomProjectInstaller>("Zembla-Modules-CustomRandom"); }

}  // namespace lumora
