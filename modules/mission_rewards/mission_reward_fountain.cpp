/*
 * Makes chosen rewards spring out of a map object as particles. PlayFountain takes them from the
 * caller's list and spawns an inactive particle system for each variant of each reward. It then
 * shares the amount out as particle counts, puts the variants in order and leaves a routine on the
 * host to emit them one at a time. The fountains are also added to the caller's list of spawned
 * ones, before any particle shows.
 */
#include "modules/mission_rewards/mission_reward_fountain.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/draw/particles.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/contracts/views.h"
#include "framework/routines/async_processor.h"
#include "story/groundwork/services.h"
#include "story/map/objects/upgradable_map_object.h"
#include "story/map/world_service.h"

namespace lumora {
namespace {

constexpr Vec3 FountainAngles{20, 130, -22};  // degrees: what leaves upwards spreads along the ground's axis

// The place of the first entry whose member is this; -1 for none.
template <class T, class Value>
int PlaceOf(const std::vector<T>& list, const Value& value, Value T::*member) {
  const auto found = std::ranges::find(list, value, member);
  return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

std::string NameOfReward(const BaseRewardResult& reward) {
  const auto* const item = dynamic_cast<const ItemRewardResult*>(&reward);
  const auto* const chest = dynamic_cast<const ChestRewardResult*>(&reward);
  return item ? item->Id.Text() : chest ? chest->Id : reward.Value;
}

}  // namespace

void MissionRewardFountain::Inject(Injector& needs) {
  needs(container);
  needs(services);
  needs(config);
  needs(audioManager);
  needs(random);
  needs(asyncProcessor);
}

// onSuccess is called at once if there are no rewards, the map object is not found or spawned is
// still empty at the end; otherwise Emit calls it after the last particle. An unknown map object
// leaves rewards untouched. After that, each selected reward is taken out, even one that has no
// entry in the config or an amount below 1.
void MissionRewardFountain::PlayFountain(const Request& request, const std::string& mapObjectId, RewardResults& rewards,
                                         ActiveFountains& spawned, Component& host, Callback onSuccess) {
  if (rewards.empty()) return Call(onSuccess);
  const UpgradableMapObject* const object =
      services->World ? services->World->GetUpgradableObjectById(mapObjectId) : nullptr;
  if (!object) {
    ZemblaLogger::LogError("MissionRewardsFlowManager:: Map object with id " + mapObjectId + " can't be found.");
    return Call(onSuccess);
  }
  const Object& target = object->FountainTarget ? *object->FountainTarget
                         : object->BubbleTarget ? *object->BubbleTarget
                                                : object->Owner();
  // The height is how far the target lies above the object's own position: 3 for a target at y 5
  // on an object at y 2.
  const Source source{target.Position(), target.Position().y - object->Owner().Position().y};

  Emissions emissions;
  bool isComplete = true;  // until a reward has nothing to show
  for (const SelectedReward& selected : SelectRewards(request, rewards)) {
    // The selection is a list of its own, so erasing from rewards does not disturb this loop.
    std::erase(rewards, selected.Reward);
    const IFountainRewardCommonItem* const entry = config->GetFountainRewardItem(*selected.Reward);
    if (!entry || selected.Reward->Amount < 1) continue;
    // The exchange logs just the first such reward of a call. From then on nothing more is shared
    // out, as Share needs at least one variant; later rewards still get their fountains spawned,
    // but emit nothing.
    if (entry->FountainVariants.empty() && std::exchange(isComplete, false))
      ZemblaLogger::LogError("Item " + NameOfReward(*selected.Reward) +
                             " doesn't have any fountain variants! Make sure that there is at least one fountain "
                             "variant for this item in \"Mission Rewards Config -> Fountain Config\"");
    // Each chest goes its own way.
    const auto* const chests = dynamic_cast<const ChestRewardResult*>(selected.Reward.get());
    // A reward of 3 chests goes round three times, each time with a new reward object of amount 1,
    // by which GenerateRewardsToCollect can tell them apart. Items go round once with their whole
    // amount.
    for (int unit = 0; unit < (chests ? chests->Amount : 1); ++unit) {
      SelectedReward one = selected;
      if (chests) one.Reward = std::make_shared<ChestRewardResult>(chests->Id, chests->Value, 1, chests->IsFree);
      Emissions variants = SpawnFountains(request, one, source);
      // Must come before Share, which moves the variants away and drops those without particles.
      // The spawned list keeps these too.
      for (const auto& variant : variants) spawned.push_back(variant.Fountain);
      if (isComplete) Share(std::move(variants), selected.Reward->Amount, emissions);
    }
  }
  if (spawned.empty()) return Call(onSuccess);
  host.Run([this, emissions = InOrder(std::move(emissions), request.RandomOrder), interval = request.SpawnInterval,
            onSuccess] { return Emit(emissions, interval, onSuccess); });
}

// Pairs each reward with its item's place in request.Ordering, or -1. SpawnAll keeps the order of
// rewards; otherwise the order of request.Items decides, and rewards that are not items are left
// out.
std::vector<MissionRewardFountain::SelectedReward> MissionRewardFountain::SelectRewards(const Request& request,
                                                                                        const RewardResults& rewards) {
  std::vector<SelectedReward> selected;
  const auto select = [&](const std::shared_ptr<BaseRewardResult>& reward) {
    const auto* const item = dynamic_cast<const ItemRewardResult*>(reward.get());
    selected.push_back(
        {reward, item ? PlaceOf(request.Ordering, ItemId(item->Id), &ItemVariantsOrderingSettings::ItemId) : -1});
  };
  if (request.SpawnAll) std::ranges::for_each(rewards, select);
  if (request.SpawnAll) return selected;
  for (const ItemId& type : request.Items)
    for (const auto& reward : rewards)
      if (const auto* item = dynamic_cast<const ItemRewardResult*>(reward.get()); item && item->Id == type.Guid)
        select(reward);
  return selected;
}

// --- particle systems

MissionRewardFountain::Emissions MissionRewardFountain::SpawnFountains(const Request& request,
                                                                       const SelectedReward& selected,
                                                                       const Source& source) const {
  // PlayFountain has already skipped rewards without an entry, so this is not null.
  const IFountainRewardCommonItem& entry = *config->GetFountainRewardItem(*selected.Reward);
  Emissions variants;
  for (const FountainVariant& variant : entry.FountainVariants) {
    FountainInitializationData data{
        std::make_shared<ActiveFountain>(&entry, &variant, selected.Reward, Spawn(variant, request.Kind, source)),
        selected.ItemOrdering, -1, request.DefaultItemDelay};
    // If the item or this variant is not ordered, Order stays -1 and the delay stays the request's
    // default. An ordered variant takes its own delay when OverrideDelay is set, and the item's
    // default when not.
    if (data.ItemOrdering >= 0) {
      const ItemVariantsOrderingSettings& item = request.Ordering[data.ItemOrdering];
      data.Order =
          PlaceOf(item.OrderingSettings, data.Fountain->VariantIndex(), &ItemVariantOrderingSettings::VariantIndex);
      if (data.HasOrder()) {
        const ItemVariantOrderingSettings& own = item.OrderingSettings[data.Order];
        data.Delay = own.OverrideDelay ? own.Delay : item.DefaultDelay;
      }
    }
    if (const auto sprite = SpriteOf(variant, *selected.Reward)) data.Fountain->ParticleEffect->sprite = sprite;
    variants.push_back(std::move(data));
  }
  return variants;
}

// A chest looks as it does everywhere.
std::shared_ptr<Sprite> MissionRewardFountain::SpriteOf(const FountainVariant& variant,
                                                        const BaseRewardResult& reward) const {
  // A variant's own sprite wins; the chest's type is asked only when there is none. The result may
  // be null, and then the caller leaves the template's sprite in place.
  const auto* const chest = dynamic_cast<const ChestRewardResult*>(&reward);
  const auto looks = chest && !variant.Sprite ? container->Find<ChestTypesConfig>() : nullptr;
  const ChestTypeDefinition* const type = looks ? looks->Find(chest->Id) : nullptr;
  return type ? type->Sprite : variant.Sprite;
}

// The larger things come first.
void MissionRewardFountain::Share(Emissions variants, int amount, Emissions& emissions) {
  const std::vector<int> particles = ParticlesFor(variants.front().Fountain->RewardItem->FountainVariants, amount);
  std::ranges::stable_sort(variants, std::greater(), [](auto& data) { return data.Fountain->FountainVariant->Count; });
  for (FountainInitializationData& data : variants) {
    data.Fountain->SpawnedCount = particles[data.Fountain->VariantIndex()];
    if (data.Fountain->SpawnedCount > 0) emissions.push_back(std::move(data));
  }
}

Ref<ParticleSystem> MissionRewardFountain::Spawn(const FountainVariant& variant, std::optional<RewardKind> kind,
                                                 const Source& source) const {
  // Without a kind nothing is found, as an empty optional equals no value. The choice then falls
  // to the variant's template, and last to the config's default.
  const auto own = std::ranges::find(variant.RewardKindOverrides, kind, &RewardKindOverrideEntity::RewardKind);
  const Template& pattern = own != variant.RewardKindOverrides.end() ? *own->FountainTemplate
                            : variant.FountainTemplate               ? *variant.FountainTemplate
                                                                     : *config->DefaultFountainTemplate;
  Object& instance = Instantiate(*container, pattern);
  instance.SetActive(false);  // until its first particle
  instance.SetPosition(source.point);
  instance.SetLocalEuler(FountainAngles);
  // The instance has just been switched off, so the search has to include inactive objects.
  ParticleSystem& particles = *instance.InChildren<ParticleSystem>(Include::Inactive);
  // Both ends move by the same height, so the range keeps its width: with a height of 3, a drop of
  // 1 to 2 becomes 4 to 5.
  particles.drop.min += source.height;
  particles.drop.max += source.height;
  if (variant.Material) particles.SetMaterial(variant.Material);
  return particles;
}

// --- one after the other

// Items that the request orders come first, each with its variants in their order.
MissionRewardFountain::Emissions MissionRewardFountain::InOrder(Emissions left, bool isRandom) const {
  const auto firstVariantOf = [&](int itemOrdering) {
    auto first = left.end();
    for (auto data = left.begin(); data != left.end(); ++data)
      if (data->HasOrder() && data->ItemOrdering == itemOrdering && (first == left.end() || data->Order < first->Order))
        first = data;
    return first;
  };
  Emissions ordered;
  while (!left.empty()) {
    auto next = ordered.empty() ? left.end() : firstVariantOf(ordered.back().ItemOrdering);
    if (next == left.end()) {
      const auto others = std::ranges::stable_partition(left, [](auto& data) { return data.ItemOrdering >= 0; });
      // The partition puts variants with an ItemOrdering in front. If 2 of 5 have one, the choice
      // is among those 2; when none has, it is among all that are left.
      const auto candidates = others.begin() == left.begin() ? left.size() : others.begin() - left.begin();
      next = left.begin() + (isRandom ? random->NextInt(0, static_cast<int>(candidates)) : 0);
      // The choice settles only the item; its variant with the lowest Order goes first. One is
      // sure to be found, since the chosen variant itself qualifies.
      if (next->HasOrder()) next = firstVariantOf(next->ItemOrdering);
    }
    ordered.push_back(std::move(*next));
    left.erase(next);
  }
  return ordered;
}

// The arguments are taken by value because the coroutine keeps running after its caller's own are
// gone.
Routine MissionRewardFountain::Emit(Emissions emissions, float interval, Callback onSuccess) const {
  for (size_t i = 0; i < emissions.size(); ++i) {
    // The first emission ignores its delay.
    if (i > 0 && emissions[i].Delay > 0) co_await Seconds(emissions[i].Delay);
    for (int left = emissions[i].Fountain->SpawnedCount; left > 0; --left) {
      EmitParticle(*emissions[i].Fountain);
      if (interval > 0) co_await Seconds(interval);
      // Keeps two particles of one variant at least a frame apart, even without an interval. With
      // 3 particles and an interval of 0.1, there are three waits of 0.1 and two of a frame.
      if (left > 1) co_await NextFrame();
    }
  }
  Call(onSuccess);
}

void MissionRewardFountain::EmitParticle(const ActiveFountain& fountain) const {
  if (!fountain.ParticleEffect) return;  // its map is gone
  fountain.ParticleEffect->Owner().SetActive(true);
  fountain.ParticleEffect->Emit(1);
  const FountainVariant& variant = *fountain.FountainVariant;
  // The callback holds its own copy of the key and does not refer to the fountain, as it runs
  // after the delay.
  if (!variant.RewardSoundKey.empty())
    asyncProcessor->ScheduleSeconds(variant.RewardSoundDelay,
                                    [audio = audioManager, key = variant.RewardSoundKey] { audio->PlaySound(key); });
}

}  // namespace lumora
