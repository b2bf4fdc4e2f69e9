#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"
#include "story/map/objects/upgradable_map_object.h"

// The player chooses a look: one of the current look's children (an upgrade), or one of its siblings (a change of
// skin).
namespace lumora {

class SignalBus;

struct UpgradeViewItemModel {
  int stateIndex = 0;
  std::shared_ptr<Sprite> icon;
  std::string name;
};

// What is offered, by index.
class UpgradeViewModel {
 public:
  UpgradeViewModel(const UpgradableMapObject& object, bool upgrade);

  bool Upgrade;
  int StartStateIndex = 0;  // the one to be selected first
  int MaxState() const { return static_cast<int>(items.size()); }
  const std::vector<UpgradeViewItemModel>& GetListOfUpgradeViewItemModel() const { return items; }

 private:
  std::vector<UpgradeViewItemModel> items;
};

// One choice, for an object and all that share its tag.
class UpgradeObjectProcess : public std::enable_shared_from_this<UpgradeObjectProcess> {
 public:
  UpgradeObjectProcess(IServices& services, std::shared_ptr<SignalBus> signalBus, std::string objectId,
                       std::function<void()> onFinishProcess, bool upgradeFromParent);

  bool IsUpgradeFromParent() const { return upgradeFromParent; }
  std::vector<Ref<UpgradableMapObject>> Objects() const;  // each once, the chosen one first; none if that is unknown
  bool IsValidate(bool fromParent) const;                 // all of the tag offer equally many looks

  // Offers the looks to the HUD, with OnExecutorExecuteSignal; a single one is taken at once. Whatever the objects
  // were busy with ends.
  void Process();
  void ChangeUpgadeState(int stateIndex);
  void ConfirmUpgrade();  // the one selected last, or else the first
  void DiscardUpgrade();
  void DestroyProcess() { DiscardUpgrade(); }
  bool IsDecided() const { return isDecided; }  // confirmed or discarded

  Event<int /*stateIndex*/, bool /*upgradeFromParent*/> OnChangeUpgadeState, OnUpgadeConfirmed, OnUpgadeDiscarded;

 private:
  void Offer(const UpgradeViewModel& offered);

  const std::shared_ptr<SignalBus> signalBus;
  const std::string objectId;
  const std::function<void()> onFinishProcess;
  const bool upgradeFromParent;
  Ref<UpgradableMapObject> upgradableMapObject;
  std::vector<Ref<UpgradableMapObject>> upgradableMapObjectsWithSameTag;  // itself among them
  int index = 0;
  bool isDecided = false;
};

}  // namespace lumora
