#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/rewards.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

class Material;

// For rewards of this kind, which the reward's own "Value" names, another template.
struct RewardKindOverrideEntity {
  lumora::RewardKind RewardKind;
  std::shared_ptr<Template> FountainTemplate;
  void Describe(Fields& fields);
};

// A reward of 23 may spring out as one big thing, two middling and three small ones. This is one of these sizes.
struct FountainVariant {
  int Count = 1;                           // of the reward, for each particle
  int MinInstances = 0;                    // so many are set aside before larger ones are counted
  std::shared_ptr<lumora::Sprite> Sprite;  // both may be left to the template
  std::shared_ptr<lumora::Material> Material;
  std::shared_ptr<Template> FountainTemplate;  // none: the default one
  std::vector<RewardKindOverrideEntity> RewardKindOverrides;
  std::string RewardSoundKey, CollectSoundKey;  // for each particle that springs out; for the first that arrives
  float RewardSoundDelay = 0;                   // seconds
  void Describe(Fields& fields);
};

// How many particles of each variant show this amount of a reward: as few as can be, but for those that are set aside.
std::vector<int> ParticlesFor(const std::vector<FountainVariant>& variants, int amount);

struct IFountainRewardCommonItem {
  std::vector<lumora::FountainVariant> FountainVariants;
  virtual std::string Id() const = 0;

 protected:
  ~IFountainRewardCommonItem() = default;
};
struct FountainRewardItem final : IFountainRewardCommonItem {
  lumora::ItemId ItemId;
  std::string Id() const override { return ItemId.Id(); }
  void Describe(Fields& fields);
};
struct FountainRewardChest final : IFountainRewardCommonItem {
  std::string id;
  std::string Id() const override { return id; }
  void Describe(Fields& fields);
};

// How all that a mission may give looks when it springs out of the map.
struct FountainConfig {
  std::vector<std::string> RewardKinds;  // a kind's number is its place here
  std::shared_ptr<Template> DefaultFountainTemplate;
  std::vector<FountainRewardItem> Items;
  std::vector<FountainRewardChest> Chests;
  void Describe(Fields& fields);

  const IFountainRewardCommonItem* GetFountainRewardItem(const BaseRewardResult& reward) const;  // null: no particles
};

// The type by which a reward is collected. None for one that is not listed.
std::optional<CollectItemType> GetItemType(const ItemTypesConfig& config, const BaseRewardResult& reward);

// These two bind what they hold.
struct FountainConfigInstaller final : BaseScriptableObjectInstaller {
  lumora::FountainConfig FountainConfig;
  void Describe(Fields& fields) override { fields("FountainConfig", FountainConfig); }
  void InstallBindings(Container& project) override;
};
struct ItemTypesConfigInstaller final : BaseScriptableObjectInstaller {
  lumora::ItemTypesConfig ItemTypesConfig;
  void Describe(Fields& fields) override { fields("ItemTypesConfig", ItemTypesConfig); }
  void InstallBindings(Container& project) override;
};

}  // namespace lumora
