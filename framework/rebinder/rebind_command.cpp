#include "framework/rebinder/rebind_command.h"

#include <algorithm>

namespace lumora {

void RebindCommand::Inject(Injector& needs) {
  needs(rebindConfig);
  needs(rebindManager);
  needs(projectContainer, "ProjectContainer");
}

Routine RebindCommand::Execute() {
  RebindModules();
  co_await NextFrame();
  FireOnCompleteEvent();
}

void RebindCommand::RebindModules() {
  const auto config = rebindConfig->Get();
  std::vector<std::string>& last = rebindManager->lastRebindedModules;
  if (!config || !config->IsEnabled || config->ModulesToRebind == last) return;
  last.clear();
  for (const std::string& module : config->ModulesToRebind) {
    if (std::ranges::find(last, module) != last.end()) continue;
    rebindManager->RebindModule(*projectContainer, module);
    last.push_back(module);
  }
}

}  // namespace lumora
