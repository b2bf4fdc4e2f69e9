// How MissionRewardsFlowManager brings what lies on the map to the HUD.
#include <algorithm>
#include <limits>

#include "base/zembla_logger.h"
#include "engine/draw/particles.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "modules/mission_rewards/mission_rewards_flow_manager.h"
#include "ui/hud/chest_view.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

// Matches by the id of the fountain's reward item; null when the request orders nothing for it.
const ItemVariantsOrderingSettings* OrderingOf(const std::vector<ItemVariantsOrderingSettings>& all,
                                               const ActiveFountain& fountain) {
  for (const ItemVariantsOrderingSettings& ordering : all)
    if (ordering.ItemId.Id() == fountain.RewardItem->Id()) return &ordering;
  return nullptr;
}

// Takes the null that the overload above may return, so the two can be chained. Null also means
// that the item's ordering leaves this variant out.
const ItemVariantOrderingSettings* OrderingOf(const ItemVariantsOrderingSettings* item,
                                              const ActiveFountain& fountain) {
  if (!item) return nullptr;
  const auto found =
      std::ranges::find(item->OrderingSettings, fountain.VariantIndex(), &ItemVariantOrderingSettings::VariantIndex);
  return found == item->OrderingSettings.end() ? nullptr : &*found;
}

// Does nothing once the effect is gone. It destroys from the root, since the particle system may
// sit on a child of the spawned instance.
void DestroyParticles(const ActiveFountain& fountain) {
  if (fountain.ParticleEffect) fountain.ParticleEffect->GetWorld().Destroy(fountain.ParticleEffect->Owner().Root());
}

}  // namespace

// Groups the wanted fountains, finds each group a target on the HUD and sends its fountains there
// by signals. onNothingToCollect is called in the wrong state or when nothing matches. onCollected
// does not wait for particles to land, only for the answers about chests that SetTarget offers for
// opening.
void MissionRewardsFlowManager::CollectItems(const Collection& request, Callback onCollected,
                                             Callback onNothingToCollect) {
  if (state != MissionRewardFlowState::Fountaining) {
    ZemblaLogger::LogError("MissionRewardsFlowManager:: Flow is not ready for collecting");
    return Call(onNothingToCollect);
  }
  std::vector<Group> groups = GenerateRewardsToCollect(request);
  if (groups.empty()) return Call(onNothingToCollect);

  const auto collecting = std::make_shared<Collecting>();
  float delay = 0;
  bool isFirst = true;
  for (Group& found : groups) {
    const ItemVariantsOrderingSettings* const ordering = OrderingOf(request.Ordering, *found.fountains.front());
    // Variants go by their place in the ordering. Those without one get the largest int and so
    // come last, in the order they had, as the sort is stable.
    std::ranges::stable_sort(found.fountains, std::less(), [&](const auto& fountain) {
      const auto* const own = OrderingOf(ordering, *fountain);
      return own ? own - ordering->OrderingSettings.data() : std::numeric_limits<int>::max();
    });
    // Taken off the list before anything flies, so that a later call cannot collect the same
    // fountain twice.
    for (const auto& fountain : found.fountains) std::erase(spawnedParticleSystems, fountain);
    SetTarget(found, collecting);
    // There is no view to fly to, so the particles are destroyed here. A chest that SetTarget has
    // just offered may still hold back onCollected.
    if (!found.target) {
      for (const auto& fountain : found.fountains) DestroyParticles(*fountain);
      continue;
    }

    // The callbacks run after this loop has ended, so they share ownership of the group.
    const auto group = std::make_shared<Group>(std::move(found));
    for (const auto& fountain : group->fountains) {
      flying.push_back(fountain);
      // Delays add up across all groups: if the second and third fountains have 0.2 and 0.3, the
      // three are sent with 0, 0.2 and 0.5. A fountain without particles adds nothing, but if it
      // is the very first it still uses up isFirst.
      if (!std::exchange(isFirst, false) && fountain->SpawnedCount > 0) {
        const auto* const own = OrderingOf(ordering, *fountain);
        delay += std::max(0.0f, !own ? request.DefaultDelay : own->OverrideDelay ? own->Delay : ordering->DefaultDelay);
      }
      signalBus->Fire(MoveParticlesSignal{{fountain->ParticleEffect},
                                          group->target,
                                          delay,
                                          [this, group, fountain] { OnArrival(*group, *fountain); },
                                          [this, group, fountain](float secondsLeft) {
                                            // A variant that shows no particles must not grant the
                                            // reward or play its sound.
                                            if (fountain->SpawnedCount > 0) OnFirstArrival(*group, secondsLeft);
                                          }});
    }
  }
  // Zero means that no answer is outstanding. Otherwise the callback is kept for the last answer,
  // which OfferChest counts down to.
  if (collecting->NotEnoughSlotCallbacksAmount == 0) return Call(onCollected);
  collecting->onCollected = std::move(onCollected);
}

// Their particles go when they arrive, or with their map.
bool MissionRewardsFlowManager::AreItemsFlying() {
  // Arrived fountains are not taken out by OnArrival, so the list is pruned when someone asks.
  std::erase_if(flying, [](const auto& fountain) { return !fountain->ParticleEffect; });
  return !flying.empty();
}

// Grouped by what they show; but each chest has a slot of its own.
std::vector<MissionRewardsFlowManager::Group> MissionRewardsFlowManager::GenerateRewardsToCollect(
    const Collection& request) const {
  // All goes before CollectSpecific, and that before Type. Under CollectSpecific a chest never
  // matches, as only item rewards are compared with the list.
  const auto isWanted = [&](const ActiveFountain& fountain) {
    const auto* const item = dynamic_cast<const ItemRewardResult*>(fountain.Reward.get());
    if (request.All) return true;
    if (request.CollectSpecific) return item && std::ranges::count(request.SpecificItems, ItemId(item->Id)) > 0;
    return GetItemType(*itemTypes, *fountain.Reward) == request.Type;
  };
  std::vector<Group> groups;
  for (const auto& fountain : spawnedParticleSystems) {
    if (!isWanted(*fountain)) continue;
    const bool isChest = dynamic_cast<const ChestRewardResult*>(fountain->Reward.get());
    const auto group = std::ranges::find_if(groups, [&](const Group& group) {
      const ActiveFountain& first = *group.fountains.front();
      // Chests are compared by the reward object itself, because PlayFountain makes a new one for
      // each chest. Items are compared by id, so two rewards of the same item fly as one group.
      return isChest ? first.Reward == fountain->Reward : first.RewardItem->Id() == fountain->RewardItem->Id();
    });
    if (group == groups.end()) {
      groups.push_back({{fountain}});
    } else {
      group->fountains.push_back(fountain);
    }
  }
  return groups;
}

// Leaves the target empty if no view is found. An item tries the OnlyFountain views before the
// RewardPopupOrFountain ones. A chest flies to the slot it was added to, or goes to OfferChest if
// it is not among the added ones.
void MissionRewardsFlowManager::SetTarget(Group& group, const std::shared_ptr<Collecting>& collecting) {
  if (const auto* item = dynamic_cast<const ItemRewardResult*>(&group.Reward())) {
    for (const auto kind : {ResourceFlyoffTarget::OnlyFountain, ResourceFlyoffTarget::RewardPopupOrFountain})
      if (!group.resourceView) group.resourceView = HudResourceView::GetViewForFlyoff(*world, item->Id, kind);
    if (group.resourceView) group.target = group.resourceView->iconTransform;
  } else if (const auto* chest = dynamic_cast<const ChestRewardResult*>(&group.Reward())) {
    const auto added = std::ranges::find(addedChests, chest->Id, &AddChestSuccess::ChestId);
    if (added == addedChests.end()) return OfferChest(chest->Id, collecting);
    group.chestView = ChestView::GetViewByIndex(*world, added->Index);
    if (group.chestView) group.target = group.chestView->flyTarget;
    // Used up, so that another chest with the same id finds its own entry and not this slot again.
    addedChests.erase(added);
  }
}

// One that found no slot is offered for opening at once.
void MissionRewardsFlowManager::OfferChest(const std::string& chestId, const std::shared_ptr<Collecting>& collecting) {
  const auto failed = std::ranges::find(failedAddChests, chestId, &AddChestFailed::ChestId);
  if (failed == failedAddChests.end()) return;
  // Copied before the erase, which makes the iterator invalid.
  const Guid id = failed->Id;
  failedAddChests.erase(failed);
  const auto onAnswer = [collecting] {
    if (--collecting->NotEnoughSlotCallbacksAmount == 0) Call(std::exchange(collecting->onCollected, nullptr));
  };
  // Counted before the call, so that an answer given during it cannot take the number below zero.
  // If the call returns false, the count is taken back.
  ++collecting->NotEnoughSlotCallbacksAmount;
  if (!chestsManager->TryOpenChestOutsideSlot(id, onAnswer)) --collecting->NotEnoughSlotCallbacksAmount;
}

// Runs for each variant that has particles, yet a reward is granted at most once, because extract
// removes its entry from itemsToGrant. The sound is that of the group's first fountain.
void MissionRewardsFlowManager::OnFirstArrival(const Group& group, float secondsLeft) {
  signalBus->Fire(SetAnimatedAmountModeSignal{secondsLeft});
  if (const auto item = itemsToGrant.extract(group.fountains.front()->Reward))
    itemsManager->ApplyPreGrantToInterface(item.mapped());
  const std::string& sound = group.fountains.front()->FountainVariant->CollectSoundKey;
  if (!sound.empty()) audioManager->PlaySound(sound);
}

void MissionRewardsFlowManager::OnArrival(const Group& group, const ActiveFountain& fountain) {
  if (group.chestView) group.chestView->LockUpdates(false);
  DestroyParticles(fountain);
  // Looks from the back for the last variant with particles, since empty ones may end the list:
  // with counts 1, 2 and 0 it is the second. The animation and the callout wait for that one's
  // arrival.
  const auto last = std::ranges::find_if(group.fountains.rbegin(), group.fountains.rend(),
                                         [](const auto& other) { return other->SpawnedCount > 0; });
  if (!group.resourceView || last == group.fountains.rend() || last->get() != &fountain) return;
  group.resourceView->PlayArrivedAnimation();
  // Not null here, because SetTarget sets a resourceView only for an item reward.
  const auto* const item = dynamic_cast<const ItemRewardResult*>(&group.Reward());
  if (group.resourceView->calloutTemplate)
    currencyTextViewManager->ShowRewardCallout(
        {.ItemsIds = {item->Id}, .Amounts = {item->Amount}, .AmountsAdded = true}, group.resourceView->Owner(),
        group.resourceView->calloutTemplate);
}

}  // namespace lumora
