#include <algorithm>

#include "engine/objects/world.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

// Tells how smoothly the game ran between two moments: on average, and in its longest frame.
class FPSCounterManager : public IFPSCounter, public ILateTickable {
 public:
  void Inject(Injector& needs) { needs(world); }

  void StartFPSCounter() override {
    counting = true;
    maxElapsedSeconds = 0;
    framesStart = world->clock.frame;
    timeStart = world->clock.now;
  }

  Frames StopFPSCounter() override {
    const auto frames = static_cast<double>(world->clock.frame - framesStart);
    const double seconds = world->clock.now - timeStart;
    // What starts and ends within one frame tells nothing, either.
    if (!std::exchange(counting, false) || seconds <= 0 || maxElapsedSeconds <= 0) return {-1, -1};
    return {frames / seconds, 1 / maxElapsedSeconds};
  }

  void LateTick() override { maxElapsedSeconds = std::max(maxElapsedSeconds, world->clock.delta); }

 private:
  std::shared_ptr<World> world;
  long framesStart = 0;
  double maxElapsedSeconds = 0, timeStart = 0;
  bool counting = false;
};

struct FPSCounterInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    Provide<FPSCounterManager, IFPSCounter>(module);
    project.Bind<ILateTickable>().From<FPSCounterManager>(module);
  }
};

}  // namespace

ModuleLibrary FrameRateModule() { return Library<FPSCounterInstaller>("Zembla-Modules-FPSCounter"); }

}  // namespace lumora
