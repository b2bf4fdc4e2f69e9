/*
 * Runs one choice of a look for an object and those that share its tag. The constructor finds the
 * objects; Process() settles them and then either offers several looks through the signal bus or
 * takes a single one itself. The callbacks sent with the offer lead back to ChangeUpgadeState(),
 * ConfirmUpgrade() and DiscardUpgrade(), which share the index selected last. A shared_ptr must
 * own the process before Process() is called, since it uses shared_from_this().
 */
#include "story/map/objects/upgrade_process.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/signals.h"
#include "story/groundwork/services.h"
#include "story/map/objects/states/object_state_machine.h"
#include "story/map/world_service.h"

namespace lumora {

// Copies index, icon and name out of the looks, so the items don't depend on the list later. An
// upgrade starts at 0, as the current look is not among its own children; a change of skin starts
// at the look in use.
UpgradeViewModel::UpgradeViewModel(const UpgradableMapObject& object, bool upgrade)
    : Upgrade(upgrade), StartStateIndex(upgrade ? 0 : object.CurrentLook().stateIndex) {
  for (const auto* state : object.GetOfferedStates(upgrade))
    items.push_back({state->stateIndex, state->uiView, state->name});
}

// The look-up reads this->objectId because the parameter of that name has already been moved from.
// It also needs objectId to stay declared before upgradableMapObject, as members are initialised
// in that order.
UpgradeObjectProcess::UpgradeObjectProcess(IServices& services, std::shared_ptr<SignalBus> signalBus,
                                           std::string objectId, std::function<void()> onFinishProcess,
                                           bool upgradeFromParent)
    : signalBus(std::move(signalBus)),
      objectId(std::move(objectId)),
      onFinishProcess(std::move(onFinishProcess)),
      upgradeFromParent(upgradeFromParent),
      upgradableMapObject(services.World->GetUpgradableObjectById(this->objectId)) {
  if (!upgradableMapObject) return;
  for (auto* object : services.World->GetUpgradableObjectsByTag(upgradableMapObject->model.tag))
    upgradableMapObjectsWithSameTag.emplace_back(object);
}

std::vector<Ref<UpgradableMapObject>> UpgradeObjectProcess::Objects() const {
  std::vector<Ref<UpgradableMapObject>> objects;
  if (upgradableMapObject) objects.push_back(upgradableMapObject);
  // The tag's list holds the chosen object too, so it is left out here to appear once. References
  // that have gone null are dropped.
  for (const auto& object : upgradableMapObjectsWithSameTag)
    if (object && object != upgradableMapObject) objects.push_back(object);
  return objects;
}

// Compares each count with that of the first object: 3, 3 and 2 give false. With no objects the
// result is true, and front() is never reached.
bool UpgradeObjectProcess::IsValidate(bool fromParent) const {
  const auto objects = Objects();
  return std::ranges::all_of(objects, [&](const auto& object) {
    return object->GetOfferedStates(fromParent).size() == objects.front()->GetOfferedStates(fromParent).size();
  });
}

void UpgradeObjectProcess::Process() {
  // Keeps the process alive to the end of the call, even if a callback drops the last other
  // reference.
  const auto self = shared_from_this();
  if (!upgradableMapObject) {
    ZemblaLogger::LogError("Can't find object by id " + objectId);
    return DestroyProcess();
  }
  for (const auto& object : Objects()) object->StateMachine()->Settle();
  for (const auto& object : upgradableMapObjectsWithSameTag)
    if (object) object->TryChangeSkin(self);

  const UpgradeViewModel offered(*upgradableMapObject, upgradeFromParent);
  if (offered.MaxState() > 1) return Offer(offered);
  if (offered.MaxState() == 1) {
    ChangeUpgadeState(0);
    ConfirmUpgrade();
  } else if (onFinishProcess) {
    onFinishProcess();
  }
}

void UpgradeObjectProcess::Offer(const UpgradeViewModel& offered) {
  const auto self = shared_from_this();
  std::vector<UpgradeObjectProcessData> entries;
  // The lambdas hold self, so the process lives as long as the entries do. The last value marks
  // the look in use: in a change of skin from index 1 among 0, 1, 2 only entry 1 gets true, and in
  // an upgrade none does.
  for (const UpgradeViewItemModel& item : offered.GetListOfUpgradeViewItemModel())
    entries.push_back({item.stateIndex, item.icon, [self](int stateIndex) { self->ChangeUpgadeState(stateIndex); },
                       [self] { self->ConfirmUpgrade(); }, [self] { self->DiscardUpgrade(); },
                       !offered.Upgrade && item.stateIndex == offered.StartStateIndex});
  signalBus->Fire(OnExecutorExecuteSignal{UpgradeObjectProcessData::ExecutorType, std::move(entries)});
}

void UpgradeObjectProcess::ChangeUpgadeState(int stateIndex) {
  index = stateIndex;
  OnChangeUpgadeState.Fire(index, upgradeFromParent);
}

void UpgradeObjectProcess::ConfirmUpgrade() {
  const auto self = shared_from_this();
  if (std::exchange(isDecided, true)) return;  // a second tap would buy the next look too
  OnUpgadeConfirmed.Fire(index, upgradeFromParent);
  if (upgradableMapObject) upgradableMapObject->UpgradeToState(index, upgradeFromParent);
  for (const auto& object : upgradableMapObjectsWithSameTag)
    if (object) object->UpgradeToState(index, upgradeFromParent);
  if (onFinishProcess) onFinishProcess();
}

void UpgradeObjectProcess::DiscardUpgrade() {
  const auto self = shared_from_this();
  isDecided = true;
  OnUpgadeDiscarded.Fire(index, upgradeFromParent);
  if (onFinishProcess) onFinishProcess();
}

}  // namespace lumora
