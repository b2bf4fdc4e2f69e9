#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "modules/mission_rewards/mission_reward_fountain.h"

namespace lumora {

class ChestView;
class CustomFlowController;
class HudResourceView;
class IPlayerProfileManager;
class SignalBus;
class World;
struct ICurrencyTextViewManager;
struct IItemsIconsManager;
struct IItemsManager;
struct ReceivedRewardsPlayerProfile;

// Gives a mission its reward. What is drawn is announced to the inventory and shown by the graph "RewardsUX", whose
// nodes call back here; the player owns it when the mission has completed. Chests are his at once.
class MissionRewardsFlowManager : public IMissionRewardsFlowManager {
 public:
  void Inject(Injector& needs);

  MissionRewardFlowState State() override { return state; }
  void InitializeFlowBoard() override;
  void GrantRewardAndStartCanvasFlow(const Grant& grant, Callback onEnd) override;
  Transaction ApplyPendingRewards() override;
  void OnMissionCanceled();  // its reward is given at its next try

  // --- for the graph
  void Reset() override;
  void PlayFountain(const Fountain& request, Callback onSuccess) override;
  void CollectItems(const Collection& request, Callback onCollected, Callback onNothingToCollect) override;
  bool AreItemsFlying() override;
  std::string SelectRewardKind(const std::vector<std::string>& kindsByPriority) override;
  void ShowRewardHud() override;
  void HideRewardHud() override;
  std::shared_ptr<VignetteViewData> CreateVignetteViewDataForRewardKind(const std::string& kind) override;

 private:
  // --- granting
  std::shared_ptr<ReceivedRewardsPlayerProfile> Received() const;
  void GrantImmediatelyIfNecessary(const std::string& rewardId);
  void OnGraphEnd(const Callback& onEnd);

  // --- collecting
  // Fountains that fly to one place.
  struct Group {
    ActiveFountains fountains;
    Ref<Object> target;
    Ref<HudResourceView> resourceView;
    Ref<ChestView> chestView;
    BaseRewardResult& Reward() const { return *fountains.front()->Reward; }
  };
  // One call of CollectItems: over when all offers of chests without a slot are answered, too.
  struct Collecting {
    int NotEnoughSlotCallbacksAmount = 0;
    Callback onCollected;
  };
  std::vector<Group> GenerateRewardsToCollect(const Collection& request) const;
  void SetTarget(Group& group, const std::shared_ptr<Collecting>& collecting);
  void OfferChest(const std::string& chestId, const std::shared_ptr<Collecting>& collecting);
  void OnFirstArrival(const Group& group, float secondsLeft);
  void OnArrival(const Group& group, const ActiveFountain& fountain);

  std::shared_ptr<Container> container;
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
  std::shared_ptr<IRewardManager> generalRewardsManager;
  std::shared_ptr<IDepletableRewardsManager> regionRewardsManager;
  std::shared_ptr<IChestsManager> chestsManager;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<ICurrencyTextViewManager> currencyTextViewManager;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<ItemTypesConfig> itemTypes;
  std::shared_ptr<MissionRewardFountain> fountain;

  MissionRewardFlowState state = MissionRewardFlowState::NotInitialized;
  Ref<CustomFlowController> controller;

  // --- of the reward at hand
  std::string mapObjectFountainId;
  RewardResults rewards, rewardsToFountain;  // all, and those that are still to spring out
  std::vector<AddChestSuccess> addedChests;
  std::vector<AddChestFailed> failedAddChests;
  ActiveFountains spawnedParticleSystems, flying;                  // to be collected, and those that were
  std::map<std::shared_ptr<BaseRewardResult>, Guid> itemsToGrant;  // announced, and not shown yet

  std::set<std::string> pendingRewardIds;              // of the mission that runs, and of answers within it
  std::map<std::string, std::vector<Guid>> preGrants;  // announced for each reward that is not the player's yet
};

}  // namespace lumora
