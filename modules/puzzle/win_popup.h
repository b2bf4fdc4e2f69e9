#pragma once
#include "engine/services/signals.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/views.h"
#include "framework/views/move_along_curve.h"
#include "puzzle/view/level_end.h"

namespace lumora {

struct IRewardIconsViewManager;

// A won level, and what it has brought. The player's own figure cheers, where there is one. A tap lets the star fly to
// its counter, which waits for it, and leads back to the map.
class ZudaDerWinPopupView final : public WinPopup {
 public:
  Ref<Object> icon, rewardsContainer, figure;
  std::shared_ptr<Template> figureTemplate;
  Ref<MoveAlongCurveAnimation> moveAnimation;
  BoundEvent<> OnClickWhenIntroAnimationFinished;

  void AllowTapToContinue();  // at the end of the intro; taps before it count for nothing
  void OnContinueHandler();
  void Close() override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;
  void OnIconArrived();
  void OnIconCollected();
  void Leave();
  bool HasWonStar() const;

  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<IRewardIconsViewManager> rewardIcons;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<Container> container;
  std::shared_ptr<IPlayerCustomizationManager> customization;  // null where there are no figures
  bool glassAnimationIsActive = true;
};

}  // namespace lumora
