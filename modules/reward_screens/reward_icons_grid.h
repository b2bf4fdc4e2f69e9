#pragma once
#include <memory>
#include <vector>

#include "engine/animation/animator.h"
#include "framework/contracts/inventory.h"

namespace lumora {

class Image;
class Text;

struct InventoryItemWithIconEntity {
  BaseInventoryItemEntity Item;
  std::shared_ptr<Sprite> Icon;
};

// A picture with its amount. The template leaves the picture inactive and the animator switched off; switched on, this
// brings the picture in. What lies below the picture does not fly along with it.
class RewardIcon final : public Component {
 public:
  Ref<lumora::Image> Image;
  Ref<lumora::Text> Text;
  Ref<lumora::Animator> Animator;

  void Describe(Fields& fields) override;
};

// Won items as icons that appear one after another.
class RewardIconsGrid final : public Component {
 public:
  struct InstantiatedIcon {
    BaseInventoryItemEntity Item;
    Ref<RewardIcon> Icon;
  };
  std::vector<InstantiatedIcon> instantiatedIcons;
  Event<> Initialized;  // all have come in

  void InstantiateItems(const std::vector<InventoryItemWithIconEntity>& items, bool shouldSkipInitialAnimation);
  void Initialize();  // tells so in the next frame
  void TryPlayInitializationAnimation();

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<Template> rewardIconTemplate;
  Ref<Object> iconsParent;
  float delayBetweenInitialAnimation = 0, delayBeforeAllowingClickAfterLastInitialAnimation = 0;  // seconds
};

}  // namespace lumora
