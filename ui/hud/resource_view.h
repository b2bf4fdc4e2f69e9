#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/objects/bound_event.h"
#include "framework/contracts/rewards.h"

namespace lumora {

class Canvas;
class Image;
class SortingLayer;
class Text;

enum class ResourceFlyoffTarget { RewardPopupOrFountain, OnlyFountain };
template <>
inline constexpr std::string_view EnumNames<ResourceFlyoffTarget>[] = {"RewardPopupOrFountain", "OnlyFountain"};

// A counter of the HUD: shows how many of an item the player has, and counts up while rewards fly to it.
class HudResourceView final : public Component {
 public:
  ItemId itemId;
  ResourceFlyoffTarget flyoffTarget = ResourceFlyoffTarget::RewardPopupOrFountain;
  Ref<Object> counterAnimationAnchor, iconTransform;  // the first is only kept
  std::shared_ptr<Template> calloutTemplate;          // for reward flows to show on arrival
  BoundEvent<float> OnItemStartFly;                   // with the seconds that were asked for

  // --- all counters that are at work in a world, in the order of their coming
  static std::vector<HudResourceView*> GetViewsByItemId(World& world, const Guid& item);
  static HudResourceView* GetViewForFlyoff(World& world, const Guid& item, ResourceFlyoffTarget target);
  static void InvokeForEachView(World& world, const std::function<void(HudResourceView&)>& call);

  void Init(const ItemId& item, std::shared_ptr<Sprite> sprite);  // for one that "shouldBeInitialized"
  void UpdateAmount(IInventoryManager& inventory);
  void SetAnimatedResourceAmountMode(float seconds);  // for so long, new amounts are counted up to
  void PlayArrivedAnimation();

  void SetCanvasLayerOverride(const SortingLayer& layer, int order);
  void ResetLayerOverride();
  void EnableCanvas(bool on);  // unused in this game

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Enabled() override;
  void Disabled() override;
  void Update() override;

 private:
  struct Count {
    int from = 0, to = 0;
    double startTime = 0, seconds = 0;
  };
  void Show(int amount);

  std::string itemIdSerialized;  // an older form of itemId
  bool shouldBeInitialized = false;
  Ref<Animator> resourceViewAnimator;
  std::string arrivedAnimationTrigger;
  Ref<Text> amountText;
  Ref<Image> spriteRenderer;
  Ref<Canvas> canvas;
  float amountUpdateStepDuration = 0.03f, minAnimateResourceDuration = 0.4f, maxAnimateResourceDuration = 2;

  std::optional<int> resourceAmount;  // what it shows
  std::optional<Count> count;
};

// Makes a counter below itself for each item of one type.
class HudRegionRewardTargets final : public Component {
 public:
  const std::vector<ItemId>& ItemsOf(const ItemTypesConfig& types) const;  // throws when none have its type

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  std::shared_ptr<Template> regionRewardTemplate;
  CollectItemType itemsTypeToSpawn;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<ItemTypesConfig> itemTypesConfig;
};

}  // namespace lumora
