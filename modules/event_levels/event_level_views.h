#pragma once
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "modules/event_levels/event_levels.h"

namespace lumora {

class GameEventWithLevelsAvailableIcon final : public Component {
 public:
  std::function<void()> OnClick;
  void OnClickHandle() { Call(OnClick); }
  void Describe(Fields& fields) override;
};

// Offers the event's next level, and tells what it pays. Without a level it has no play button.
class GameEventWithLevelsPopup final : public Popup<"GameEventWithLevelsPopup", GameEventWithLevelsPopupEntity> {
 public:
  void OnPlayButtonClick();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  Ref<Text> title, description, number;
  Ref<Object> rewardsContainer;
  Ref<Object> offer, isOver;  // one of them shows; the play button belongs to the offer

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IRewardIconsViewManager> rewardIcons;
};

}  // namespace lumora
