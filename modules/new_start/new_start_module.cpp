#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"
#include "sdk/core/qv_api.h"
#include "ui/hud/map_rest.h"

namespace lumora {
namespace {

// After a reinstall on a slow line, what the player had won comes back when the game already runs without it. It then
// starts anew behind a loading screen: on the way back from a level, or as soon as the map is at rest.
class NewStart : public ITickable {
 public:
  void Inject(Injector& needs) {
    needs(world);
    needs(loading);
    rest.Inject(needs);
  }

  void Tick() override {
    constexpr double EnoughRest = 1.5;
    if (isAsked || !QVApi::NeedsNewStart()) return rest.StartOver();
    if (rest.Seconds().value_or(0) < EnoughRest) return;
    isAsked = true;
    loading->Show({LoadingContextEntity::DIRECTION_TO_NEW_START, nullptr},
                  [world = world](BasePopup*) { world->AskToStartAnew(); });
  }

  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&) { comesFromLevel = true; }
  void OnLoadingStarted(const OnLoadingStartedSignal& signal) {
    const bool leadsToMap = signal.LoadingContextEntity.LoadingReason == LoadingContextEntity::DIRECTION_TO_MAP;
    if (std::exchange(comesFromLevel, false) && leadsToMap && QVApi::NeedsNewStart()) world->AskToStartAnew();
  }

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<ILoadingViewManager> loading;
  MapRest rest;
  bool isAsked = false, comesFromLevel = false;
};

struct NewStartInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<NewStart>().ToSelf().Single();
    project.Bind<ITickable>().From<NewStart>(module).Single();
    Handle(module, &NewStart::OnLevelExit);
    Handle(module, &NewStart::OnLoadingStarted);
  }
};

}  // namespace

ModuleLibrary NewStartModule() { return Library<NewStartInstaller>("Lumora-NewStart"); }

}  // namespace lumora
