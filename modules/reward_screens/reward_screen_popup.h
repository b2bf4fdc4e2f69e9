#pragma once
#include <string>
#include <vector>

#include "engine/services/signals.h"
#include "framework/popups/popup.h"
#include "modules/reward_screens/reward_icons_grid.h"

namespace lumora {

class HudResourceView;

struct RewardScreenDataEntity {
  std::string RewardText;
  std::vector<InventoryItemWithIconEntity> Items;
  bool StartImmediately = false;  // shows all at once and lets them fly without a tap
};

// Shows won items until the player taps, then lets each fly to its counter on the HUD, and closes.
class RewardScreenPopup final : public Popup<"RewardScreenPopup", RewardScreenDataEntity> {
 public:
  void StartFlyoff();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Open() override;
  void Update() override;

 private:
  enum class ScreenState { InitialAnimation, WaitForTap, Flyoff, Outro };
  struct Flight {
    Ref<Object> icon;
    Ref<HudResourceView> counter;
    BaseInventoryItemEntity item;
  };

  void Initialized() override;
  std::vector<Flight> TakeOff();
  Routine FlyAll(std::vector<Guid> items, std::vector<Flight> flights);
  Routine Fly(Flight flight);
  void Arrive(const Flight& flight);
  Routine Outro(bool withSmallDelay);

  Ref<Animator> animator;
  Ref<Text> rewardText;
  Ref<Object> tapToContinueText;
  Ref<RewardIconsGrid> rewardIconsGrid;
  float movementAnimationDuration = 0;  // seconds
  Curve movementCurve;                  // how far beside the straight line, over the flight
  float movementCurveStrength = 0;
  Vec3 targetScale{1, 1, 1};
  float delayBeforeFlyOff = 0.5f;

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ICurrencyTextViewManager> currencyTexts;
  ScreenState state = ScreenState::InitialAnimation;
  size_t inFlight = 0;
};

}  // namespace lumora
