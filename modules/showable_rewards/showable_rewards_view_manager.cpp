#include "modules/showable_rewards/showable_rewards_view_manager.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "framework/profile/claim.h"

namespace lumora {

void ShowableRewardsViewManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(manager);
  needs(rewardManager);
  needs(seedManager);
  needs(playerProfileManager);
}

void ShowableRewardsViewManager::ShowReward(const std::string& rewardId, const std::string& viewId) {
  manager->Add({.ViewId = viewId, .RewardsToGain = rewardId});
  if (manager->Queue().size() == failed.size() + 1) ShowNext();
}

void ShowableRewardsViewManager::ShowAllAvailableRewards() { ShowNext(); }

void ShowableRewardsViewManager::ShowNext() {
  if (!shown.expired()) return;
  const auto& queue = manager->Queue();
  const auto next = std::ranges::find_if(
      queue, [this](const RewardsContainer& reward) { return std::ranges::count(failed, reward.Id) == 0; });
  if (next == queue.end()) return;
  const auto reward = std::make_shared<const Guid>(next->Id);
  shown = reward;
  const auto end = [this, reward] {
    if (shown.lock() == reward) shown.reset();
  };
  popups.OpenAs<ShowableRewardPopup>(next->ViewId, *next,
                                     {.OpenBehaviour = OpenBehaviour::Queue,
                                      .OnClosed = [end](ShowableRewardPopup&) { end(); },
                                      .OnFailed =
                                          [this, reward, end](const std::exception&) {
                                            failed.push_back(*reward);
                                            end();
                                            ShowNext();
                                          }});
}

void ShowableRewardsViewManager::CollectReward(const RewardsContainer& reward) {
  if (!manager->Remove(reward)) return;
  const RecentClaim claim(*playerProfileManager, reward.Id.Text());
  constexpr bool LocksAmounts = false;
  rewardManager->GetRewardsAndGain(reward.RewardsToGain, seedManager->GenerateRandom(), LocksAmounts);
  playerProfileManager->Save();
  shown.reset();
  ShowNext();
}

void ShowableRewardPopup::Describe(Fields& fields) {
  PopupWith::Describe(fields);
  fields("rewardsContainer", rewardsContainer);
  fields.Operation("Collect", &ShowableRewardPopup::Collect);
}

void ShowableRewardPopup::Inject(Injector& needs) {
  needs(rewardIconsViewManager);
  needs(showableRewardsViewManager);
}

void ShowableRewardPopup::Initialized() {
  for (const Ref<Object>& picture : std::exchange(pictures, {}))
    if (picture) GetWorld().Destroy(*picture);
  for (Object* picture : rewardIconsViewManager->GetReward(Data().RewardsToGain)) {
    picture->SetParent(rewardsContainer.Get(), Placement::Local);
    pictures.emplace_back(*picture);
  }
}

void ShowableRewardPopup::Collect() {
  showableRewardsViewManager->CollectReward(Data());
  Close();
}

void ShowableRewardPopup::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "Collect");
  if (!rewardsContainer) check.Refuse(*this, "a rewardsContainer is needed");
}

}  // namespace lumora
