#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/widgets/text.h"
#include "framework/popups/popup.h"
#include "modules/time_bonus/time_bonus_manager.h"

namespace lumora {

struct ILocalizationManager;

struct TimeBonusPopupViewEntity : BaseTimeBonusViewEntity {
  std::shared_ptr<TimeBonusConfigEntity> Config;
  TimeBonusPlayerProfileEntity PlayerProfileEntity;
};

// One day of a bonus: its number, and what it brings. A day to come keeps that to itself.
class TimeBonusPopupIconView final : public Component {
 public:
  void SetDay(int number);
  void SetRewards(const std::vector<Object*>& pictures);

  void Describe(Fields& fields) override;
  void LateUpdate() override;

 private:
  Ref<Object> RewardsContainer;
  Ref<Text> day;
  bool hidesRewards = false;
};

// Offers a bonus: all its days, of which the present one can be collected.
class TimeBonusAvailablePopupView final : public Popup<"TimeBonusAvailablePopup", TimeBonusPopupViewEntity> {
 public:
  std::function<void(TimeBonusAvailablePopupView&)> OnCollect;

  void Collect() { Call(OnCollect, *this); }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  Ref<Object> rewardsContainer;
  Ref<Text> nextOne;  // tells how long it takes; hidden for a bonus that does not count the hours
  std::shared_ptr<Container> container;
  std::shared_ptr<IRewardIconsViewManager> rewardIcons;
  std::shared_ptr<ILocalizationManager> localization;
};

// A bonus beside the map.
class TimeBonusIconView final : public Component {
 public:
  Event<> OnClick;
  Ref<Text> text;  // names the bonus; may be missing

  void Click() { OnClick.Fire(); }

  void Describe(Fields& fields) override;
};

struct ExtraBonusClaimViewEntity {
  RewardResults Rewards;
};

// Shows what a bonus has just paid.
class ExtraBonusClaimPopupView final : public Popup<"TimeBonusExtraBonus", ExtraBonusClaimViewEntity> {
 public:
  int Priority() override { return -1; }  // before whatever waits behind the bonus

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  void Initialized() override;

  Ref<Object> rewardsContainer;
  std::shared_ptr<IItemsIconsManager> itemIcons;
};

}  // namespace lumora
