#pragma once
#include <vector>

#include "engine/animation/animator.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/scroll_view.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "modules/relic_trails/season.h"

namespace lumora {

// One tier on the track. `animator` knows the triggers "Current", "Locked", "Claim" and "Completed".
class RelicTrailsIconView final : public Component {
 public:
  int Id = 0;  // the tier's place, from 0
  Event<int> OnSkipClickAction, OnCollectClick;

  void SetId(int tier);
  void SetRewardSprites(const std::shared_ptr<Sprite>& sprite);
  void SetAmountTexts(const std::string& text);
  void SetMeter(float share);
  void SetState(ThresholdState state);
  void EnableSkipButton(bool on);
  std::shared_ptr<Sprite> RewardSprite() const;

  void Describe(Fields& fields) override;
  void Start() override;

 private:
  Ref<Animator> animator;
  Ref<Button> skipButton;
  std::vector<Ref<Button>> collectButton;
  std::vector<Ref<Text>> tierNumbers, rewardAmounts;
  std::vector<Ref<Image>> rewardSprires;
  Ref<Object> meter;
};

// The track: a strip of tiers that scrolls sideways.
class PrizeTrailView final : public Component {
 public:
  Event<int> OnSkip;  // with the tier
  Event<> OnCollect;

  void Init(Season shown);
  void UpdateIconsState();
  std::shared_ptr<Sprite> GetIconSprite(int tier) const;
  void GotoIcon(int tier);
  bool IsIconInViewOrLeft(int tier) const;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  float PlaceOf(int tier) const;  // on the strip, from its left end

  std::shared_ptr<Container> container;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<Template> rewardStandart, rewardCollectible;  // for things, and for clothes
  Ref<Object> prizeContentRoot, viewport;
  Season season;
  std::vector<Ref<RelicTrailsIconView>> icons;
};

}  // namespace lumora
