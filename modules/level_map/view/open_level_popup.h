#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "framework/contracts/rewards.h"
#include "modules/level_map/view/level_view.h"

namespace lumora {

// Base of the popups about a level of the map: its number, what it pays, and the way into it. A view derives its own
// with the id that its LevelViews name:
//
//   struct OpenLevelPopupView final : BaseOpenLevelPopup {
//     static constexpr const char* PopupId = "OpenLevelPopup";
//   };
class BaseOpenLevelPopup : public PopupWith<MapLevelViewEntity> {
 public:
  Ref<Text> levelLabel;
  Ref<Object> rewardsContainer;  // may be missing

  void Play();
  void Reset() override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 protected:
  void Initialized() override;

 private:
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IRewardIconsViewManager> rewardIcons;
  bool isLeaving = false;
};

}  // namespace lumora
