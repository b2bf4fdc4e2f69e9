#pragma once
#include "framework/popups/popup.h"
#include "modules/relic_trails/hud_meter.h"
#include "modules/relic_trails/season_views.h"

namespace lumora {

class NoEventPopup final : public Popup<"RelicTrail_NoEventPopup"> {};

class RelicTrailsSkipTierPopup final : public Popup<"RelicTrail_SkipTierPopup", TierSkipPopupData> {
 public:
  void OnConfirmClick();  // once it is paid the popup closes

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(localization); }
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  Ref<Text> TierFromText, TierToText, SkipConstText, explanation;
  std::shared_ptr<ILocalizationManager> localization;
  bool isPaid = false;
};

// The season's main window. Its id stands in the season's configuration. A badge announces the next milestone while
// that is still to the right of what the strip shows; `milestoneAnimator` knows the triggers "Intro" and "Outro".
class RelicTrailsScreenPopupView final : public PopupWith<RelicTrailsScreenPopupEntity> {
 public:
  void OnMilestoneClick();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Open() override;
  void Update() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;
  void Refresh();
  bool UpdateTimer();  // true while days remain
  void UpdateMilestone();
  int FindNextMilestone() const;  // -1: none

  Ref<PrizeTrailView> prizeTrailView;
  Ref<Text> seasonNumber, seasonTitle, timerText, milestoneNumber;
  Ref<Object> goTimer;
  Ref<Image> milestoneRewardIcon;
  Ref<Animator> milestoneAnimator;
  Ref<RelicTrailsHudMeterView> meterView;
  Ref<ScrollView> scrollRect;

  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<ITimeManager> time;
  bool milestoneShown = false, isNeededGoto = false;
  float timer = 1;  // seconds to the next look at the clock
};

}  // namespace lumora
