/*
 * Carries one upgrade choice from start to end: Execute records how the target and the objects
 * with its tag look, has the upgrade service make a process, shows its look on the target, and
 * then waits. The process's confirmed and discarded events, held in `listening`, decide between
 * OnComplete and OnCancel. OnReset reads the action state to choose between discarding the running
 * process and writing the records in `before` back. Validate and TakeFirstLook work without a
 * process and change the progress directly, through PutToLook.
 */
#include "story/missions/map_actions/upgrade_action.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/objects/upgrade_process.h"
#include "story/map/upgrade_service.h"
#include "story/map/world_service.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {
namespace {

// The progress changes first, because Activate is then run with that same progress and so works
// from the new look and level.
void PutToLook(UpgradableMapObject& object, const std::string& upgradeId, int level) {
  object.ProgressModel->Upgrade(upgradeId, level);
  object.Activate(object.model, object.ProgressModel, *object.AppServices());
}

}  // namespace

void UpgradeMapObjectExecutor::Inject(Injector& needs) { needs(signalBus); }

std::vector<UpgradableMapObject*> UpgradeMapObjectExecutor::Objects() const {
  const WorldService& world = *storyService->GetAppServices().World;
  UpgradableMapObject* target = world.GetUpgradableObjectById(actionModel.MapObjectID);
  if (!target) return {};
  std::vector objects{target};
  // The tag's list can hold the target itself, which already stands first, and nulls; both are
  // passed over. For target A and a list of B, A, C the result is A, B, C.
  for (UpgradableMapObject* other : world.GetUpgradableObjectsByTag(target->model.tag))
    if (other && other != target) objects.push_back(other);
  return objects;
}

void UpgradeMapObjectExecutor::Execute() {
  const auto process = upgradeObjectProcess =
      storyService->GetAppServices().UpgradeService->CreateUpgradeProcess(actionModel.MapObjectID);
  const auto objects = Objects();
  if (objects.empty()) throw std::runtime_error("Can't find object by id " + actionModel.MapObjectID);
  for (UpgradableMapObject* object : objects) {
    object->StateMachine()->Settle();  // a look that was chosen a moment ago counts
    const MapObjectProgressModel& progress = *object->ProgressModel;
    // Recorded before Process and TryChangeSkin run, so that OnReset has the state from before the
    // choice to go back to.
    before.push_back({object, progress.upgradeId, progress.upgradeLevel, progress.hiddenState});
  }
  // Both subscriptions are made before the process does anything, so an event raised during
  // Process or TryChangeSkin is heard too. They are dropped before OnComplete, so that a later
  // discard cannot cancel a completed action.
  listening.push_back(process->OnUpgadeConfirmed.On([this](int, bool) {
    listening.clear();
    OnComplete();
  }));
  listening.push_back(process->OnUpgadeDiscarded.On([this](int, bool) { OnCancel(); }));

  UpgradableMapObject& target = *objects.front();
  if (!process->IsValidate(true)) return OnError("Not complete; Tag isn't valid; Object = " + target.model.name);
  process->Process();
  // The result is kept rather than acted on at once: the target's current state is completed
  // whether or not the look could be shown, and only then does a failure end the action.
  const bool isShown = target.TryChangeSkin(process);
  target.StateMachine()->CompleteCurrentState();
  if (!isShown) return OnError("Complete with error; Object = " + target.model.name);
  BringIntoPicture(target.Owner());

  if (!shouldCheckStuck && target.GetCurrentStateChildsUpgradeModel().empty()) {  // nothing else would ever end it
    TryResolveStuckConflict();
    listening.clear();
    OnComplete();
  }
}

// What the player chooses from lies below.
void UpgradeMapObjectExecutor::BringIntoPicture(const Object& thing) const {
  const auto& camera = storyService->GetAppServices().Camera;
  const auto* const hud = thing.GetWorld().First<HudViewManager>();
  // With no camera or no HUD there is no place, and the picture stays where it is.
  const auto place = camera && hud ? camera->PlaceOnScreen(thing) : std::nullopt;
  if (place) camera->Controller().BringInto(hud->MapPart(), *place);
}

void UpgradeMapObjectExecutor::OnError(const std::string& message) {
  ZemblaLogger::LogError("UpgradeMapObjectExecutor :: " + message);
  upgradeObjectProcess->DestroyProcess();
  OnCancel();
}

// The subscriptions go first, so that a discard raised by what follows cannot lead in here again.
// The signal is sent last, after the base class has done its part of the cancelling.
void UpgradeMapObjectExecutor::OnCancel() {
  listening.clear();
  ExecutorOf::OnCancel();
  signalBus->Fire(OnExecutorCancelSignal{UpgradeObjectProcessData::ExecutorType});
}

void UpgradeMapObjectExecutor::Validate() {
  for (UpgradableMapObject* object : Objects()) {
    if (!object->GetCurrentStateChildsUpgradeModel().empty()) continue;
    const auto* current = object->GetUpgradeModelById(object->ProgressModel->upgradeId);
    // Say a base look has the children red and blue: an object in red has no children of its own,
    // so it goes back to base, where both can be offered again. An object whose current look is
    // unknown, or has no parent, stays as it is.
    if (const auto* parent = current ? object->GetUpgradeModelById(current->parentStateId) : nullptr) {
      PutToLook(*object, parent->id, -1);
      object->UpdateStateMachine();
    }
  }
}

// An object at level 1 that has looks to choose from gets the first of them at level 2; one
// without is left alone. An unknown target gives an empty list and so does nothing here, whereas
// Execute throws.
void UpgradeMapObjectExecutor::TakeFirstLook() {
  for (UpgradableMapObject* object : Objects())
    if (const auto looks = object->GetCurrentStateChildsUpgradeModel(); !looks.empty())
      PutToLook(*object, looks.front()->id, object->ProgressModel->upgradeLevel + 1);
}

void UpgradeMapObjectExecutor::OnReset() {
  // Emptied on both paths, so that the next run does not add its records to old ones.
  const auto recorded = std::exchange(before, {});
  if (GetActionState() == ActionState::InProgress) {
    // The process takes its own choice back, so the records are not applied. The pointer is
    // cleared first, so a second reset cannot discard the same process again.
    if (const auto process = std::exchange(upgradeObjectProcess, nullptr)) process->DiscardUpgrade();
    return;
  }
  for (const auto& [object, upgradeId, level, hiddenState] : recorded) {
    if (!object) continue;
    // Set before PutToLook, so that the Activate in there already finds the old hidden state.
    object->ProgressModel->hiddenState = hiddenState;
    PutToLook(*object, upgradeId, level);
  }
}

void UpgradeMapObjectActionNode::CatchUp() {
  // The cast is unchecked: it relies on the executor being of the type that GetConcreteExecutor
  // below makes.
  std::static_pointer_cast<UpgradeMapObjectExecutor>(MakeExecutor(0))->TakeFirstLook();
}

void UpgradeMapObjectActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("map_object", mapObject);
}

std::shared_ptr<BaseExecutor> UpgradeMapObjectActionNode::GetConcreteExecutor(float delay) {
  UpgradeMapObjectActionModel model;
  model.MapObjectID = mapObject().MapObjectId;
  return Make<UpgradeMapObjectExecutor>(std::move(model), delay);
}

}  // namespace lumora
