#include "modules/relic_trails/season_popups.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "framework/contracts/views.h"
#include "framework/views/ui_utils.h"

namespace lumora {

// --- skipping

void RelicTrailsSkipTierPopup::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("TierFromText", TierFromText);
  fields("TierToText", TierToText);
  fields("SkipConstText", SkipConstText);
  fields("explanation", explanation);
  fields.Operation("OnConfirmClick", &RelicTrailsSkipTierPopup::OnConfirmClick);
}

void RelicTrailsSkipTierPopup::Initialized() {
  isPaid = false;
  TierFromText->text = std::to_string(Data().TierToSkip);
  TierToText->text = std::to_string(Data().TierToSkip + 1);
  SkipConstText->text = std::to_string(Data().SkipCost);
  explanation->text =
      localization->GetTranslation(Data().IsLast ? "The season ends with this last gift, and its coins go."
                                                 : "The next gift is yours, and you keep your coins.");
}

void RelicTrailsSkipTierPopup::OnConfirmClick() {
  if (isPaid || !Data().OnSkipConfirmed || !Data().OnSkipConfirmed()) return;
  isPaid = true;
  Close();
}

void RelicTrailsSkipTierPopup::CheckContent(ContentCheck& check) const {
  Popup::CheckContent(check);
  check.MustCall(*this, "OnConfirmClick");
}

// --- the window

void RelicTrailsScreenPopupView::Describe(Fields& fields) {
  PopupWith::Describe(fields);
  fields("prizeTrailView", prizeTrailView);
  fields("seasonNumber", seasonNumber);
  fields("seasonTitle", seasonTitle);
  fields("timerText", timerText);
  fields("milestoneNumber", milestoneNumber);
  fields("goTimer", goTimer);
  fields("milestoneRewardIcon", milestoneRewardIcon);
  fields("milestoneAnimator", milestoneAnimator);
  fields("meterView", meterView);
  fields("scrollRect", scrollRect);
  fields.Operation("OnMilestoneClick", &RelicTrailsScreenPopupView::OnMilestoneClick);
}

void RelicTrailsScreenPopupView::Inject(Injector& needs) {
  needs(localization);
  needs(time);
}

void RelicTrailsScreenPopupView::Initialized() {
  const SeasonData& season = *Data().SeasonData;
  prizeTrailView->Init(Data().SeasonData);
  const auto refresh = [self = Ref(*this)] {
    if (!self) return;
    self->Refresh();
    self->isNeededGoto = true;
  };
  Keep(prizeTrailView->OnSkip.On([this, refresh](int tier) { Data().OnSkip(tier, refresh); }));
  Keep(prizeTrailView->OnCollect.On([this, refresh] { Data().OnClaimCurrentReward(refresh); }));
  Keep(scrollRect->onChanged.On([this](Vec2) { UpdateMilestone(); }));
  goTimer->SetActive(!season.IsTutorial);
  UpdateTimer();
  seasonNumber->text = localization->GetTranslation(season.SeasonEntity.Title);
  seasonTitle->text = localization->GetTranslation(season.SeasonEntity.Description);
}

void RelicTrailsScreenPopupView::Open() {
  PopupWith::Open();
  Refresh();
  isNeededGoto = true;
}

void RelicTrailsScreenPopupView::Refresh() {
  const SeasonData& season = *Data().SeasonData;
  prizeTrailView->UpdateIconsState();
  UpdateMilestone();
  meterView->SetCurrentAmount(season.ThresholdProgress);
  meterView->SetNeededAmount(season.ThresholdAmount);
  meterView->SetSliderBarPosition(static_cast<float>(season.ThresholdProgress) / std::max(season.ThresholdAmount, 1));
  meterView->SetTierNumber(season.TargetThreshold + 1);
}

void RelicTrailsScreenPopupView::Update() {
  if (!PopupDataEntity()) return;  // a picture of the template
  const SeasonData& season = *Data().SeasonData;
  if (season.IsClosed && !season.AllCompleted) return Close();  // its time has passed
  if (std::exchange(isNeededGoto, false)) {
    prizeTrailView->GotoIcon(season.ClaimableThreshold >= 0 ? season.ClaimableThreshold : season.TargetThreshold);
    UpdateMilestone();
  }
  if (season.IsTutorial || (timer -= static_cast<float>(GetWorld().clock.delta)) > 0) return;
  timer = UpdateTimer() ? 60 : 1;
}

bool RelicTrailsScreenPopupView::UpdateTimer() {
  const TimeSpan left = Data().SeasonData->EndData - time->GetCurrentTime();
  timerText->text = UIUtils::EndsInToText(left, *localization);
  return left >= std::chrono::days(1);
}

int RelicTrailsScreenPopupView::FindNextMilestone() const {
  const auto& tiers = Data().SeasonData->ThresholdsData;
  const auto next = std::ranges::find_if(tiers, [](const ThresholdData& tier) {
    return tier.ThresholdEntity.IsMilestone && tier.ThresholdState != ThresholdState::Complete;
  });
  return next == tiers.end() ? -1 : static_cast<int>(next - tiers.begin());
}

void RelicTrailsScreenPopupView::UpdateMilestone() {
  if (!milestoneAnimator || !milestoneNumber) return;
  const int next = FindNextMilestone();
  const bool announces = next >= 0 && !prizeTrailView->IsIconInViewOrLeft(next);
  if (announces == milestoneShown) return;
  milestoneShown = announces;
  milestoneNumber->text = announces ? std::to_string(next + 1) : "";
  if (announces && milestoneRewardIcon) milestoneRewardIcon->sprite = prizeTrailView->GetIconSprite(next);
  milestoneAnimator->SetTrigger(announces ? "Intro" : "Outro");
}

void RelicTrailsScreenPopupView::OnMilestoneClick() { prizeTrailView->GotoIcon(FindNextMilestone()); }

void RelicTrailsScreenPopupView::CheckContent(ContentCheck& check) const {
  PopupWith::CheckContent(check);
  if (!prizeTrailView || !seasonNumber || !seasonTitle || !timerText || !goTimer || !meterView || !scrollRect)
    check.Refuse(*this, "the track, its texts, its timer and its meter are needed");
}

}  // namespace lumora
