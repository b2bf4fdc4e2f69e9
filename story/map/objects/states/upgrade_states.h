#pragma once
#include <vector>

#include "story/map/objects/states/object_state.h"

// The states in which a map object changes its look.
namespace lumora {

// Enters the requested look into the progress, and only then shows the change.
class UpgradeObjectCommonState : public AbstractObjectState {
 public:
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override;
  void EndState() override;

 protected:
  virtual void Play();
  void Complete();

  const BaseObjectUpgradeModel& next = *data.nextUpgradeModel;
  Subscription completion;

 private:
  float timeInStateSec = 0;
};

// The old look plays the first half, the new one the second.
class Upgrade3DObjectState final : public UpgradeObjectCommonState {
 public:
  using UpgradeObjectCommonState::UpgradeObjectCommonState;
  void ProcessState() override {}
  void EndState() override;

 private:
  void Play() override;
};

// Shows what the player browses, until the choice is confirmed or discarded.
class ChangeSkinObject3DState : public AbstractObjectState {
 public:
  using AbstractObjectState::AbstractObjectState;
  void StartState() override;
  void ProcessState() override {}
  void EndState() override;

 private:
  void ShowSkin(const BaseObjectUpgradeModel& look);

  UpgradableMapObject::States upgradeStates;
  std::vector<Subscription> listening;
};

// Also brings the old look to rest when it ends.
struct ChangeSkinCommonState final : ChangeSkinObject3DState {
  using ChangeSkinObject3DState::ChangeSkinObject3DState;
  void EndState() override;
};

}  // namespace lumora
