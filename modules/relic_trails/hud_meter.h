#pragma once
#include <optional>
#include <vector>

#include "engine/animation/animator.h"
#include "engine/widgets/text.h"
#include "framework/views/progress_bar.h"
#include "modules/relic_trails/relic_trails_manager.h"
#include "ui/hud/hud_element.h"
#include "ui/hud/map_rest.h"

namespace lumora {

struct IMissions;

struct HudMeterData {
  bool NoEvent = false;
  int CurrentAmount = 0, NeededAmount = 0;
  int TierIndex = 0, TierId = 0;  // the tier's place from 0, and the number that it shows
  std::vector<int> ThresholdsCoinsRequired;
  lumora::ThresholdState ThresholdState = ThresholdState::Locked;

  HudMeterData() = default;
  HudMeterData(const Season& season, int coins);  // the season may be null
};

// The season at a glance. When coins arrive it counts up to them: StartCountingAnimation comes from the counter that
// they fly to. `Animator` knows "NoEvent", "Claimable" and "CoinsFlyOff".
class RelicTrailsHudMeterView final : public Component {
 public:
  Event<> OnHudMeterClick;

  void UpdateData(const HudMeterData& data);
  void StartCountingAnimation(float seconds);
  void OnClick() { OnHudMeterClick.Fire(); }

  void SetNeededAmount(int amount);
  void SetTierNumber(int number);
  void SetCurrentAmount(int amount);
  void SetSliderBarPosition(float share);

  void Describe(Fields& fields) override;
  void Update() override;

 private:
  struct Count {
    float remaining = 0, total = 0;  // seconds
    int from = 0;                    // coins beyond those shown before
    bool flies = false;
  };
  int ShownAmount() const { return shown ? shown->CurrentAmount : 0; }
  void Show(const HudMeterData& data);
  void UpdateAnimatorState(const HudMeterData& data);
  void CoinsFly(bool fly);
  void EndCounting();

  std::vector<Ref<Text>> AmountCurrentFields, TierNumberFields;
  Ref<Text> AmountNeededField;
  Ref<lumora::Animator> Animator;
  Ref<ProgressBarWithTextBase> SliderBar;
  float MinCountingDuration = 0.5f;

  std::optional<HudMeterData> shown, waiting;  // the latter has come during a count
  std::optional<Count> count;
  int currentCoinsToSet = 0;
};

// Puts the meter on the HUD and tells it of the season. A tap opens the main window, but not during a mission, nor
// while the meter only shows where rewards fly to.
class RelicTrailsHudMeterManager : public HudElement {
 public:
  RelicTrailsHudMeterManager() : HudElement("Panel/top_panel/resources/LayoutGroup", "RelicTrail_HudMeter") {}
  void Inject(Injector& needs);
  void Init() override;
  void SetInstantiatedObject(Object& object) override;

 private:
  void OnDataUpdate(const Season& season);

  std::shared_ptr<RelicTrailsManager> relicTrails;
  std::shared_ptr<IMissions> missions;
  MapRest rest;
  Ref<RelicTrailsHudMeterView> view;
  std::vector<Subscription> following;
};

}  // namespace lumora
