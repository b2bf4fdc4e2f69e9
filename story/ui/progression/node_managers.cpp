/*
 * Gathers nodes of a certain kind and announces the missions whose graphs hold them, and switches
 * the player's input and the map's save lock. The reporting base class stays silent until progress
 * is restored, then reports once and again for each matching node that comes later; its subclasses
 * decide which nodes count and which signal goes out. Input, camera and map may be absent and are
 * then passed over.
 */
#include "story/ui/progression/node_managers.h"

#include <algorithm>

#include "engine/graphs/graph.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/camera/game_input.h"
#include "story/map/save_lock.h"
#include "story/missions/actions/choice.h"
#include "story/missions/map_actions/upgrade_action.h"
#include "story/missions/nodes/mission_nodes.h"

namespace lumora {

void SetPlayerInControl(IServices& services, bool on) {
  if (services.Input) on ? services.Input->InputEnable() : services.Input->InputDisable();
  if (services.Camera) services.Camera->SetUseCameraBounds(on);
}

void MissionReportingNodeManager::Inject(Injector& needs) { needs(signalBus); }

void MissionReportingNodeManager::ProcessNode(GraphNode& node) {
  if (!Takes(node)) return;
  nodes.emplace_back(node);
  if (isProgressRestored) Report();
}

void MissionReportingNodeManager::OnProgressRestored() {
  isProgressRestored = true;
  Report();
}

void MissionReportingNodeManager::OnProgressReloaded() {
  nodes.clear();
  // Nodes of the reloaded story are gathered silently again until OnProgressRestored.
  isProgressRestored = false;
}

void MissionReportingNodeManager::Report() {
  std::vector<MissionBaseNode*> missions;
  // A mission with several matching nodes is listed once, at the place of its first. A graph
  // without a mission node adds nothing.
  for (const auto& node : nodes)
    if (auto* mission = node->GetGraph().First<MissionBaseNode>(); mission && !std::ranges::count(missions, mission))
      missions.push_back(mission);
  Announce(ModelsOf(missions));
}

bool ChoiceNodeManager::Takes(const GraphNode& node) const { return dynamic_cast<const ChoiceActionNode*>(&node); }

void ChoiceNodeManager::Announce(MissionModels missions) {
  signalBus->Fire(OnMissionsWithChoicesUpdatedSignal{std::move(missions)});
}

void ChoiceNodeManager::StartChoice(const std::string& choiceId) {
  // The cast relies on Takes, which lets nothing but choice nodes into the list. The first choice
  // in process gets the pick; if there is none, the pick is dropped.
  for (const auto& node : nodes)
    if (auto& choice = static_cast<ChoiceActionNode&>(*node); choice.IsProcessing())
      return choice.StartChoice(choiceId);
}

bool UpgradeNodeManager::Takes(const GraphNode& node) const {
  return dynamic_cast<const UpgradeMapObjectActionNode*>(&node);
}

void UpgradeNodeManager::Announce(MissionModels missions) {
  signalBus->Fire(OnMissionsWithUpgradeUpdatedSignal{std::move(missions)});
}

void WorldLockHelper::Inject(Injector& needs) { needs(world); }

void WorldLockHelper::SetWorldSaveLockedState(bool saveLocked) {
  // The map is looked up on each call, so no pointer to an unloaded one is kept.
  if (auto* map = world->First<IWorldSaveLock>()) map->SetSaveLocked(saveLocked);
}

void WorldLockHelper::ClearRequestedSaves() {
  if (auto* map = world->First<IWorldSaveLock>()) map->ClearRequestedSaves();
}

}  // namespace lumora
