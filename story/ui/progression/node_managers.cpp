#include "story/ui/progression/node_managers.h"

#include <algorithm>

#include "engine/graphs/graph.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "story/engine/actions/choice.h"
#include "story/engine/nodes/mission_nodes.h"
#include "story/shell/services.h"
#include "story/world/camera/camera_manager.h"
#include "story/world/camera/game_input.h"
#include "story/world/save_lock.h"

namespace lumora {

void SetPlayerInControl(IServices& services, bool on) {
  if (services.Input) on ? services.Input->InputEnable() : services.Input->InputDisable();
  if (services.Camera) services.Camera->SetUseCameraBounds(on);
}

void ChoiceNodeManager::Inject(Injector& needs) { needs(signalBus); }

void ChoiceNodeManager::ProcessNode(GraphNode& node) {
  auto* choice = dynamic_cast<ChoiceActionNode*>(&node);
  if (!choice) return;
  choiseNodes.push_back(choice);
  if (isProgressRestored) Report();
}

void ChoiceNodeManager::OnProgressRestored() {
  isProgressRestored = true;
  Report();
}

void ChoiceNodeManager::OnProgressReloaded() {
  choiseNodes.clear();
  isProgressRestored = false;
}

void ChoiceNodeManager::Report() {
  std::vector<MissionBaseNode*> missions;
  for (const auto& choice : choiseNodes)
    if (auto* mission = choice->GetGraph().First<MissionBaseNode>(); mission && !std::ranges::count(missions, mission))
      missions.push_back(mission);
  signalBus->Fire(OnMissionsWithChoicesUpdatedSignal{ModelsOf(missions)});
}

void ChoiceNodeManager::StartChoice(const std::string& choiceId) {
  for (const auto& choice : choiseNodes)
    if (choice->IsProcessing()) return choice->StartChoice(choiceId);
}

void WorldLockHelper::Inject(Injector& needs) { needs(world); }

void WorldLockHelper::SetWorldSaveLockedState(bool saveLocked) {
  if (auto* map = world->First<IWorldSaveLock>()) map->SetSaveLocked(saveLocked);
}

void WorldLockHelper::ClearRequestedSaves() {
  if (auto* map = world->First<IWorldSaveLock>()) map->ClearRequestedSaves();
}

}  // namespace lumora
