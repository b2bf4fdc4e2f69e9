#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/time/routine.h"
#include "modules/mission_rewards/fountain_config.h"

namespace lumora {

class Component;
class Container;
class Injector;
struct IAsyncProcessor;
struct IAudioManager;
struct IRandomManager;
struct IServices;

// A particle system on the map that waits to be collected.
struct ActiveFountain {
  const IFountainRewardCommonItem* RewardItem;
  const lumora::FountainVariant* FountainVariant;
  std::shared_ptr<BaseRewardResult> Reward;
  Ref<ParticleSystem> ParticleEffect;
  int SpawnedCount = 0;  // particles

  int VariantIndex() const { return static_cast<int>(FountainVariant - RewardItem->FountainVariants.data()); }
};
using ActiveFountains = std::vector<std::shared_ptr<ActiveFountain>>;

// Makes rewards spring out of a map object, a particle at a time.
class MissionRewardFountain {
 public:
  using Request = IMissionRewardsFlowManager::Fountain;

  void Inject(Injector& needs);

  // Takes what it throws from `rewards`, and adds its fountains to `spawned`. They grow as long as `host` runs
  // routines.
  void PlayFountain(const Request& request, const std::string& mapObjectId, RewardResults& rewards,
                    ActiveFountains& spawned, Component& host, Callback onSuccess);

 private:
  // One fountain's part in what will be emitted.
  struct FountainInitializationData {
    std::shared_ptr<ActiveFountain> Fountain;
    int ItemOrdering = -1;  // places in the lists of the request; -1: none
    int Order = -1;
    float Delay = 0;  // seconds, behind the one before it
    bool HasOrder() const { return ItemOrdering >= 0 && Order >= 0; }
  };
  using Emissions = std::vector<FountainInitializationData>;
  struct Source {
    Vec3 point;
    float height;  // above the ground, where everything comes to rest
  };
  struct SelectedReward {
    std::shared_ptr<BaseRewardResult> Reward;
    int ItemOrdering = -1;
  };

  static std::vector<SelectedReward> SelectRewards(const Request& request, const RewardResults& rewards);
  Emissions SpawnFountains(const Request& request, const SelectedReward& selected, const Source& source) const;
  std::shared_ptr<Sprite> SpriteOf(const FountainVariant& variant, const BaseRewardResult& reward) const;
  Ref<ParticleSystem> Spawn(const FountainVariant& variant, std::optional<RewardKind> kind, const Source& source) const;
  static void Share(Emissions variants, int amount, Emissions& emissions);
  Emissions InOrder(Emissions emissions, bool random) const;
  Routine Emit(Emissions emissions, float interval, Callback onSuccess) const;
  void EmitParticle(const ActiveFountain& fountain) const;

  std::shared_ptr<Container> container;
  std::shared_ptr<IServices> services;
  std::shared_ptr<FountainConfig> config;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<IRandomManager> random;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
};

}  // namespace lumora
