/*
 * Wires the mission bubbles of the map into the containers. The installer binds the manager that
 * works out the bubbles, the view manager that shows them and the object that moves the camera to
 * one, and adds a command that starts the manager. After that signals drive everything: news of
 * missions and inventory goes to ObjectBubblesManager, and the update it tells goes on to
 * ObjectBubblesViewManager.
 */
#include "framework/module_frame/bindings.h"
#include "story/ui/mission_bubbles/bubbles_manager.h"
#include "story/ui/mission_bubbles/bubbles_view_manager.h"
#include "story/ui/mission_bubbles/next_bubble.h"

namespace lumora {
namespace {

class InitializeVarovUvazedeObjectBubblesCommand : public SimpleCommand {
 public:
  void Inject(Injector& needs) { needs(bubblesManager); }
  std::string Description() const override { return "Initializing Story Builder Object Bubbles"; }
  void Run() override { bubblesManager->Initialize(); }

 private:
  std::shared_ptr<IObjectBubblesManager> bubblesManager;
};

struct VarovUvazedeObjectBubblesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    Provide<ObjectBubblesManager, IObjectBubblesManager>(module);
    module.Bind<ObjectBubblesViewManager>().ToSelf().Single();
    module.Bind<NextBubble>().ToSelf().Single();
    // The project gets its tickable from the module's own single NextBubble, so the object that is
    // ticked is the one bound above.
    project.Bind<ITickable>().From<NextBubble>(module).Single();
    AddCommand<InitializeVarovUvazedeObjectBubblesCommand>(module);
    AddCommand<InitializeVarovUvazedeObjectBubblesCommand, LoadingCommandSequence>(module);

    Handle(module, &ObjectBubblesViewManager::OnObjectBubblesUpdate);
    Handle(module, &ObjectBubblesManager::OnInventoryUpdated);
    Handle(module, &ObjectBubblesManager::OnMissionStarted);
    Handle(module, &ObjectBubblesManager::OnMissionCompleted);
    Handle(module, &ObjectBubblesManager::OnMissionCanceled);
    Handle(module, &ObjectBubblesManager::OnChapterMissionsUpdated);
    Handle(module, &ObjectBubblesManager::OnManualMissionsUpdated);
  }
};

}  // namespace

ModuleLibrary ObjectBubblesModule() {
  return Library<VarovUvazedeObjectBubblesProjectInstaller, MapObjectBubbleView, ScalerOnCameraSize,
                 ScalerOnCameraSizeData>("Zembla-Modules-VarovUvazedeObjectBubbles");
}

}  // namespace lumora
