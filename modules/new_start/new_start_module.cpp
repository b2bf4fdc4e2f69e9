#include <utility>

#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"
#include "sdk/whole/qv_api.h"
#include "ui/hud/map_rest.h"

namespace lumora {
namespace {

// Another copy of the player's progress has come while the game runs on this one, and only a new start can bring them
// together. It comes behind a loading screen: on the way back from a level, or when the map is at rest. Who has just
// reinstalled the game must not believe that all is lost, and begin anew: then the map need not be at rest.
class NewStart : public ITickable {
 public:
  void Inject(Injector& needs) {
    needs(world);
    needs(loading);
    rest.Inject(needs);
  }

  void Tick() override {
    constexpr double EnoughRest = 1.5;
    if (!isOnMap || !QVApi::NeedsNewStart()) return rest.StartOver();
    if ((QVApi::KnowsBackendsProfile() && rest.Seconds().value_or(0) < EnoughRest) || !TryToSave()) return;
    isOnMap = false;
    loading->Show({LoadingContextEntity::DIRECTION_TO_NEW_START, nullptr},
                  [world = world](BasePopup*) { world->AskToStartAnew(); });
  }

  void OnGameStarted(const PreloaderExitFlowParametrizedSignal&) { isOnMap = true; }
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&) { comesFromLevel = true; }
  void OnLoadingStarted(const OnLoadingStartedSignal& signal) {
    isOnMap = false;
    if (std::exchange(comesFromLevel, false) && signal.LoadingContextEntity.LeadsToMap() && QVApi::NeedsNewStart() &&
        TryToSave())
      world->AskToStartAnew();
  }
  void OnLoadingComplete(const OnLoadingCompleteSignal& signal) { isOnMap = signal.LoadingContextEntity.LeadsToMap(); }

 private:
  // On a full disk the player goes on as he is.
  bool TryToSave() {
    constexpr double SecondsBetweenTries = 5;
    if (world->clock.real < nextTry) return false;
    nextTry = world->clock.real + SecondsBetweenTries;
    return QVApi::SaveUnsaved();
  }

  std::shared_ptr<World> world;
  std::shared_ptr<ILoadingViewManager> loading;
  MapRest rest;
  bool isOnMap = false, comesFromLevel = false;
  double nextTry = 0;  // on the frames' clock
};

struct NewStartInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<NewStart>().ToSelf().Single();
    project.Bind<ITickable>().From<NewStart>(module).Single();
    Handle(module, &NewStart::OnGameStarted);
    Handle(module, &NewStart::OnLevelExit);
    Handle(module, &NewStart::OnLoadingStarted);
    Handle(module, &NewStart::OnLoadingComplete);
  }
};

}  // namespace

ModuleLibrary NewStartModule() { return Library<NewStartInstaller>("Lumora-NewStart"); }

}  // namespace lumora
