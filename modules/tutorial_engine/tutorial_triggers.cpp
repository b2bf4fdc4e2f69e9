#include "modules/tutorial_engine/tutorial_triggers.h"

#include "framework/contracts/services.h"

namespace lumora {

void MapTutorialsSignalsInstaller::Inject(Injector& needs) {
  needs(project, "ProjectContainer");
  needs(signalBus);
}

void MapTutorialsSignalsInstaller::Initialize() {
  triggers = project->All<ITutorialTrigger>();
  for (const auto& trigger : triggers)
    listening.push_back(trigger->Listen(*signalBus, [this](const std::string& id) { TryToShowTutorial(id); }));
  listening.push_back(signalBus->On<PreloaderExitFlowParametrizedSignal>([this](auto&) {
    GetIMapTutorialsManager();
    for (const auto& trigger : triggers) trigger->OnPreloaderFinished();
  }));
}

void MapTutorialsSignalsInstaller::TryToShowTutorial(const std::string& id) {
  if (!id.empty()) GetIMapTutorialsManager().TryToShowTutorial(id);
}

IMapTutorialsManager& MapTutorialsSignalsInstaller::GetIMapTutorialsManager() {
  if (!tutorials) tutorials = project->Get<IMapTutorialsManager>();
  return *tutorials;
}

}  // namespace lumora
