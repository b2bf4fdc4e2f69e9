/*
 * Draws a mission's reward, remembers the draw in the profile, announces its items and runs the
 * graph that shows them. `InitializeFlowBoard` must come first; then a grant moves the state from
 * ReadyForStart to WaitForStartFountaining, `PlayFountain` moves it to Fountaining, and the end of
 * the graph or a cancel brings it back to ReadyForStart. Payment runs apart from this:
 * `ApplyPendingRewards` confirms the announced items and drops the saved pick, whatever the graph
 * has shown. A cancel keeps pick and announcements, so the next try finds both.
 */
#include "modules/mission_rewards/mission_rewards_flow_manager.h"

#include <algorithm>

#include "base/random.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/draw/particles.h"
#include "engine/graphs/graph_asset.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "framework/profile/claim.h"
#include "framework/utilities/lists.h"
#include "modules/mission_rewards/received_rewards.h"
#include "modules/mission_rewards/reward_graph.h"
#include "ui/hud/chest_view.h"

namespace lumora {

void MissionRewardsFlowManager::Inject(Injector& needs) {
  needs(container);
  needs(world);
  needs(signalBus);
  needs(playerProfileManager);
  needs(generalRewardsManager);
  needs(regionRewardsManager);
  needs(chestsManager);
  needs(itemsManager);
  needs(itemsIconsManager);
  needs(currencyTextViewManager);
  needs(audioManager);
  needs(itemTypes);
  needs(fountain);
}

void MissionRewardsFlowManager::InitializeFlowBoard() {
  if (state != MissionRewardFlowState::NotInitialized)
    return ZemblaLogger::LogError("MissionRewardsFlowManager:: Flow is already initialized");
  const auto graph = world->Use<Assets>().Resources().Load<GraphAsset>("RewardsUX");
  if (!graph) return ZemblaLogger::LogError("MissionRewardsFlowManager:: There is no graph RewardsUX");
  controller = CustomFlowController::Create(*container, *graph);
  state = MissionRewardFlowState::ReadyForStart;
}

std::shared_ptr<ReceivedRewardsPlayerProfile> MissionRewardsFlowManager::Received() const {
  return playerProfileManager->GetOrEmpty<ReceivedRewardsPlayerProfile>();
}

// --- granting

void MissionRewardsFlowManager::GrantRewardAndStartCanvasFlow(const Grant& grant, Callback onEnd) {
  // A refused grant still calls back, since the mission's node goes on only through `onEnd`.
  if (state != MissionRewardFlowState::ReadyForStart) {
    ZemblaLogger::LogError("MissionRewardsFlowManager:: Flow is not ready for start");
    return Call(onEnd);
  }
  const auto received = Received();
  std::vector<PickedReward>* picked = received->PickedRewards.Find(grant.RewardId);
  // No saved pick means the last round was paid, or there was none, so a new round begins. After
  // one paid round `EarlierTimes` goes from 0 to 1 and both flags fall back to false. With a pick
  // left, the round was broken off and keeps its count and flags.
  if (grant.Repeatable && !picked) received->ProcessedRewards[grant.RewardId].BeginAgain();
  GrantedRewardInfo& info = received->ProcessedRewards[grant.RewardId];
  if (info.ItemsGranted) return Call(onEnd);
  // Another version of the game may have drawn what this one lacks, or found nothing to draw from.
  if (picked && (picked->empty() || !std::ranges::all_of(*picked, &PickedReward::IsKnown))) {
    // If the discarded pick lists no chest, chests of the new draw may be given; if it lists one,
    // a flag already set stays and removes them below.
    if (std::ranges::all_of(*picked, &std::string::empty, &PickedReward::Chest)) info.ChestsGranted = false;
    received->PickedRewards.Remove(grant.RewardId);
    picked = nullptr;
  }

  // The region is asked every time: it notes what it has given.
  const int seed = SeedTextHash(grant.MapObjectId);
  rewards = regionRewardsManager->GetRewards(grant.RegionId, grant.GroupId, !grant.Repeatable, seed);
  if (picked) {
    rewards.clear();
    for (const PickedReward& reward : *picked) rewards.push_back(reward.Result());
  } else {
    // The general pool is asked when the region yields a lone placeholder, which stays in front of
    // what is added.
    const bool isPlaceholder = rewards.size() == 1 && dynamic_cast<PlaceholderRewardResult*>(rewards[0].get());
    if (isPlaceholder && grant.UseGeneralReward)
      std::ranges::copy(generalRewardsManager->GetRewards("general", seed), std::back_inserter(rewards));
    picked = &received->PickedRewards[grant.RewardId];
    for (const auto& reward : rewards) picked->push_back(PickedReward::Of(*reward));
  }
  // The first pass sets the flag and keeps the chests; a further try in the same round finds it
  // set and removes them, though the saved pick still lists them. An empty draw leaves the flag
  // alone.
  if (!rewards.empty() && std::exchange(info.ChestsGranted, true))
    std::erase_if(rewards, [](const auto& reward) { return dynamic_cast<ChestRewardResult*>(reward.get()); });
  // Saved before items are announced or chests added, so that a try broken off after this point
  // can restore the same draw.
  playerProfileManager->Save();

  mapObjectFountainId = grant.MapObjectId;
  rewardsToFountain = rewards;
  GrantImmediatelyIfNecessary(grant.RewardId);
  pendingRewardIds.insert(grant.RewardId);
  Reset();
  // Must be set before the graph starts, because `PlayFountain` turns down calls in ReadyForStart.
  state = MissionRewardFlowState::WaitForStartFountaining;
  ChestView::LockUpdatesForAllEmptySlots(*world);
  controller->StartFlow([this, onEnd] { OnGraphEnd(onEnd); });
}

// A reward whose mission was broken off is announced already.
void MissionRewardsFlowManager::GrantImmediatelyIfNecessary(const std::string& rewardId) {
  addedChests.clear();
  failedAddChests.clear();
  itemsToGrant.clear();
  std::vector<Guid>& announced = preGrants[rewardId];
  std::vector<std::pair<std::string, bool>> chests;
  size_t items = 0;
  for (const auto& reward : rewards) {
    if (const auto* item = dynamic_cast<ItemRewardResult*>(reward.get())) {
      // Announcements are matched to items by position, which relies on a saved pick restoring its
      // order. With one announced and two items, the first reuses entry 0, and the second finds 1
      // == size and announces entry 1.
      if (items == announced.size())
        announced.push_back(itemsManager->PreGrantItems({{item->Id, item->Amount}}, false, "")->Id);
      itemsToGrant[reward] = announced[items++];
    } else if (const auto* chest = dynamic_cast<ChestRewardResult*>(reward.get())) {
      // One entry per chest: an amount of 3 adds three pairs. A negative amount would turn into a
      // huge count, hence the floor at 0.
      chests.insert(chests.end(), std::max(chest->Amount, 0), {chest->Id, chest->IsFree});
    }
  }
  if (chests.empty()) return;
  // Has to stay in scope while the chests are added. Its name holds the round, so a repeat adds
  // its chests under a new one.
  const ClaimOf<ReceivedRewardsPlayerProfile> claim(Received()->ClaimFor(rewardId));
  chestsManager->AddChests(chests, addedChests, failedAddChests);
}

void MissionRewardsFlowManager::OnGraphEnd(const Callback& onEnd) {
  // Rewards left over are just logged; their items are still paid, as `ApplyPendingRewards` goes
  // by the announcements.
  if (!rewardsToFountain.empty())
    ZemblaLogger::LogError(
        "MissionRewardsFlowManager:: Not all rewards were instantiated! Add an ItemsFountain node that spawns all "
        "items "
        "to the \"RewardsUX\" graph.");
  ChestView::UnlockUpdatesForAllSlots(*world);
  // Ready before the callback, which may lead straight to another grant.
  state = MissionRewardFlowState::ReadyForStart;
  Call(onEnd);
}

Transaction MissionRewardsFlowManager::ApplyPendingRewards() {
  if (pendingRewardIds.empty()) return nullptr;
  const auto received = Received();
  std::vector<Guid> all;
  std::string last;  // all are granted together, so one tells for the others
  for (const std::string& id : std::exchange(pendingRewardIds, {})) {
    const std::vector<Guid> announced = std::exchange(preGrants[id], {});
    Add(all, announced);
    received->PickedRewards.Remove(id);
    // Without items there is nothing to confirm, and `ItemsGranted` stays false; `ChestsGranted`
    // keeps account of the chests.
    if (announced.empty()) continue;
    last = received->ClaimFor(id);
    received->ProcessedRewards[id].ItemsGranted = true;
  }
  itemsToGrant.clear();  // what still flies is owned, and shown, before it arrives
  Transaction transaction;
  if (!all.empty()) {
    const ClaimOf<ReceivedRewardsPlayerProfile> claim(last);
    transaction = itemsManager->ConfirmPreGrantedItems(all);
  }
  playerProfileManager->Save();
  regionRewardsManager->SaveDepletableProgress();
  return transaction;
}

void MissionRewardsFlowManager::OnMissionCanceled() {
  pendingRewardIds.clear();
  itemsToGrant.clear();  // what still flies no longer counts
  regionRewardsManager->ForgetDepletableProgress();
  if (state != MissionRewardFlowState::WaitForStartFountaining && state != MissionRewardFlowState::Fountaining) return;
  controller->StopFlow();
  for (const auto& left : std::exchange(spawnedParticleSystems, {}))
    if (left->ParticleEffect) left->ParticleEffect->GetWorld().Destroy(left->ParticleEffect->Owner().Root());
  HideRewardHud();
  ChestView::UnlockUpdatesForAllSlots(*world);
  state = MissionRewardFlowState::ReadyForStart;
}

// --- for the graph

void MissionRewardsFlowManager::Reset() {
  if (controller) controller->Reset();
}

void MissionRewardsFlowManager::PlayFountain(const Fountain& request, Callback onSuccess) {
  if (state != MissionRewardFlowState::WaitForStartFountaining && state != MissionRewardFlowState::Fountaining) {
    ZemblaLogger::LogError("MissionRewardsFlowManager:: Flow is not ready for fountaining.");
    return Call(onSuccess);
  }
  state = MissionRewardFlowState::Fountaining;
  fountain->PlayFountain(request, mapObjectFountainId, rewardsToFountain, spawnedParticleSystems, *controller,
                         std::move(onSuccess));
}

std::string MissionRewardsFlowManager::SelectRewardKind(const std::vector<std::string>& kindsByPriority) {
  // The order of the list decides, not that of the rewards: with kinds "gems", "gold" and rewards
  // gold, gems it yields "gems". Empty when none matches.
  for (const std::string& kind : kindsByPriority)
    if (std::ranges::any_of(rewards, [&](const auto& reward) { return reward->Value == kind; })) return kind;
  return "";
}

void MissionRewardsFlowManager::ShowRewardHud() {
  StartCollectingRewardsSignal signal;
  for (const auto& reward : rewards) {
    if (const auto* item = dynamic_cast<ItemRewardResult*>(reward.get())) signal.RewardIds.push_back(item->Id);
    if (dynamic_cast<ChestRewardResult*>(reward.get())) signal.RewardContainsChests = true;
  }
  signalBus->Fire(signal);
}

void MissionRewardsFlowManager::HideRewardHud() { signalBus->Fire(EndCollectingRewardsSignal{}); }

std::shared_ptr<VignetteViewData> MissionRewardsFlowManager::CreateVignetteViewDataForRewardKind(
    const std::string& kind) {
  const auto data = std::make_shared<VignetteRewardViewData>();
  for (const auto& reward : rewards) {
    if (reward->Value != kind) continue;
    const auto* const item = dynamic_cast<ItemRewardResult*>(reward.get());
    data->Rewards.push_back({item ? itemsIconsManager->GetIconSprite(item->Id) : nullptr, reward->Amount});
  }
  // Largest amount first, equal ones in drawn order: 5, 20, 5 becomes 20, 5, 5.
  std::ranges::stable_sort(data->Rewards, std::greater(), &SpriteAndAmount::Amount);
  return data->Rewards.empty() ? nullptr : data;
}

}  // namespace lumora
