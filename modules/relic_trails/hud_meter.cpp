#include "modules/relic_trails/hud_meter.h"

#include <algorithm>
#include <numeric>

#include "engine/objects/world.h"
#include "framework/contracts/story.h"

namespace lumora {

HudMeterData::HudMeterData(const Season& season, int coins) {
  const auto stateOf = [&](int tier) { return season->ThresholdsData[tier].ThresholdState; };
  if (season && stateOf(season->TargetThreshold) != ThresholdState::Complete) {
    const int target = season->TargetThreshold;
    TierIndex = season->ClaimableThreshold >= 0 ? season->ClaimableThreshold : target;
    TierId = season->ThresholdsData[TierIndex].ThresholdEntity.Index;
    ThresholdState = stateOf(TierIndex);
    NeededAmount = season->ThresholdAmount;
    for (const ThresholdData& tier : season->ThresholdsData)
      ThresholdsCoinsRequired.push_back(tier.ThresholdEntity.RequiredCoins);
    const auto first = ThresholdsCoinsRequired.begin();
    CurrentAmount = std::accumulate(first + TierIndex, first + target, season->ThresholdProgress);
  } else {
    NoEvent = true;
    CurrentAmount = coins;
    ThresholdState = ThresholdState::Complete;
  }
}

// --- the view

void RelicTrailsHudMeterView::Describe(Fields& fields) {
  fields("AmountCurrentFields", AmountCurrentFields);
  fields("AmountNeededField", AmountNeededField);
  fields("TierNumberFields", TierNumberFields);
  fields("Animator", Animator);
  fields("MinCountingDuration", MinCountingDuration);
  fields("SliderBar", SliderBar);
  fields.Operation("OnClick", &RelicTrailsHudMeterView::OnClick);
  fields.Operation("SetSliderBarPosition", &RelicTrailsHudMeterView::SetSliderBarPosition);
  fields.Operation("StartCountingAnimation", &RelicTrailsHudMeterView::StartCountingAnimation);
}

void RelicTrailsHudMeterView::UpdateData(const HudMeterData& data) {
  if (count) {
    waiting = data;
  } else {
    Show(data);
  }
}

void RelicTrailsHudMeterView::Show(const HudMeterData& data) {
  UpdateAnimatorState(data);
  if (data.NoEvent) {
    SetCurrentAmount(data.CurrentAmount);
  } else {
    SetNeededAmount(data.NeededAmount);
    SetTierNumber(data.TierId);
    SetSliderBarPosition(static_cast<float>(data.CurrentAmount) / std::max(data.NeededAmount, 1));
    SetCurrentAmount(std::clamp(data.CurrentAmount, 0, data.NeededAmount));
  }
  shown = data;
}

void RelicTrailsHudMeterView::UpdateAnimatorState(const HudMeterData& data) {
  if (!Animator) return;
  Animator->SetBool("NoEvent", data.NoEvent);
  Animator->SetBool("Claimable", data.ThresholdState == ThresholdState::Claimable);
}

void RelicTrailsHudMeterView::SetNeededAmount(int amount) {
  if (AmountNeededField) AmountNeededField->text = std::to_string(amount);
}

void RelicTrailsHudMeterView::SetTierNumber(int number) {
  for (const auto& field : TierNumberFields) field->text = std::to_string(number);
}

void RelicTrailsHudMeterView::SetCurrentAmount(int amount) {
  for (const auto& field : AmountCurrentFields) field->text = std::to_string(amount);
}

void RelicTrailsHudMeterView::SetSliderBarPosition(float share) {
  if (SliderBar) SliderBar->SetProgressBarValue(std::clamp(share, 0.f, 1.f));
}

void RelicTrailsHudMeterView::CoinsFly(bool fly) {
  if (Animator) Animator->SetBool("CoinsFlyOff", fly);
}

// --- counting up

void RelicTrailsHudMeterView::StartCountingAnimation(float seconds) {
  if (!count) {
    const float length = std::max(seconds, MinCountingDuration);
    count = {length, length};
  } else if (seconds > count->remaining) {
    count->from = currentCoinsToSet - ShownAmount();
    count->remaining = count->total = seconds - count->remaining;
  }
}

void RelicTrailsHudMeterView::Update() {
  if (!count) return;
  if (count->remaining <= 0) return EndCounting();
  if (waiting) {
    if (!std::exchange(count->flies, true)) CoinsFly(true);
    int range = waiting->CurrentAmount - ShownAmount();
    const int shownTier = shown ? shown->TierIndex : 0;
    if (!waiting->NoEvent)
      for (int tier = shownTier; tier < waiting->TierIndex; ++tier) range += waiting->ThresholdsCoinsRequired[tier];
    const float share = 1 - count->remaining / count->total;
    currentCoinsToSet = static_cast<int>(count->from + share * static_cast<float>(range - count->from)) + ShownAmount();
    const HudMeterData& scale = shown && !shown->NoEvent ? *shown : *waiting;
    SetCurrentAmount(
        std::clamp(currentCoinsToSet, 0, scale.NoEvent ? std::max(currentCoinsToSet, 0) : scale.NeededAmount));
    if (shown && !shown->NoEvent)
      SetSliderBarPosition(static_cast<float>(currentCoinsToSet) / std::max(shown->NeededAmount, 1));
  }
  count->remaining -= static_cast<float>(GetWorld().clock.delta);
}

void RelicTrailsHudMeterView::EndCounting() {
  if (count->flies) CoinsFly(false);
  count.reset();
  if (waiting) Show(*std::exchange(waiting, std::nullopt));
}

// --- the element

void RelicTrailsHudMeterManager::Inject(Injector& needs) {
  HudElement::Inject(needs);
  needs(relicTrails);
  needs(missions);
  rest.Inject(needs);
}

void RelicTrailsHudMeterManager::Init() {
  following.push_back(relicTrails->OnSeasonDataUpdate.On([this](const Season& season) { OnDataUpdate(season); }));
}

void RelicTrailsHudMeterManager::SetInstantiatedObject(Object& object) {
  HudElement::SetInstantiatedObject(object);
  view = *object.Get<RelicTrailsHudMeterView>();
  following.push_back(view->OnHudMeterClick.On([this] {
    if (rest.IsShown() && !missions->Running()) relicTrails->OpenMainWindow();
  }));
  OnDataUpdate(relicTrails->PrepareAndGetSeasonData());
}

void RelicTrailsHudMeterManager::OnDataUpdate(const Season& season) {
  if (view) view->UpdateData(HudMeterData(season, relicTrails->GetCoinsAmount()));
}

}  // namespace lumora
