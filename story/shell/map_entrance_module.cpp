#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "framework/module_frame/bindings.h"
#include "story/missions/progress/story_profile.h"
#include "story/shell/entry_point.h"

namespace lumora {
namespace {

// The story loads its maps itself. This only looks whether one shows, and tells the others that the player has come to
// it. A new player's first minutes belong to the story alone: he comes to the map when its opening is over.
class StoryMapEntrance : public IMapViewManager {
 public:
  void Inject(Injector& needs) {
    needs(world);
    needs(signalBus);
    needs(profileManager);
  }
  void OpenMap() override {
    if (!world->First<EntryPoint>()) return;
    waitsForOpening = profileManager->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedMissions.empty();
    if (waitsForOpening) return;
    signalBus->Fire(OnRegionsEnteredSignal{});
    signalBus->Fire(OnMapEnteredSignal{});
  }
  void OnLoadingComplete(const OnLoadingCompleteSignal&) { OpenMap(); }
  void OnMissionCompleted(const OnMissionCompletedSignal&) {
    if (waitsForOpening) OpenMap();
  }

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  bool waitsForOpening = false;
};

struct StoryMapEntranceInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<StoryMapEntrance, IMapViewManager>(module);
    Handle(module, &StoryMapEntrance::OnLoadingComplete);
    Handle(module, &StoryMapEntrance::OnMissionCompleted);
  }
};

}  // namespace

ModuleLibrary StoryMapEntranceModule() { return Library<StoryMapEntranceInstaller>("Lumora-StoryMapEntrance"); }

}  // namespace lumora
