#pragma once
#include <string>
#include <vector>

#include "base/event.h"
#include "story/map/objects/object_models.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/entities.h"

// A mission waits while the player picks the next look of an object and of all that share its tag.
namespace lumora {

class SignalBus;
class UpgradableMapObject;
class UpgradeObjectProcess;

struct UpgradeMapObjectActionModel : ActionModel<UpgradeMapObjectActionModel, ActionType::UpgradeObject> {
  std::string MapObjectID;
};

// Completes when a look is confirmed, a frame before that is in the progress; is cancelled when the choice is discarded
// or cannot be offered.
class UpgradeMapObjectExecutor : public ExecutorOf<UpgradeMapObjectActionModel> {
 public:
  using ExecutorOf::ExecutorOf;
  void Inject(Injector& needs) override;
  void Validate() override;  // takes those that have no look left to offer back by one
  void TakeFirstLook();      // in place of running, where there still is a choice

 private:
  struct Before {
    Ref<UpgradableMapObject> object;
    std::string upgradeId;
    int upgradeLevel;
    HiddenState hiddenState;
  };
  void Execute() override;
  void OnCancel() override;
  void OnReset() override;  // discards the choice, or takes it back
  void OnError(const std::string& message);
  void BringIntoPicture(const Object& thing) const;
  std::vector<UpgradableMapObject*> Objects() const;  // the target first; none when it is unknown

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<UpgradeObjectProcess> upgradeObjectProcess;
  std::vector<Subscription> listening;
  std::vector<Before> before;
};

class UpgradeMapObjectActionNode : public LastingActionNode {
 public:
  MapObjectPathEntity UpgradeEntity() const { return mapObject(); }
  void CatchUp() override;

 private:
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<MapObjectPathEntity> mapObject;
};

}  // namespace lumora
