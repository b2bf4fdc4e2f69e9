/*
 * Shows one resource of a mission's cost as text, opacity and an optional meter. Set decides
 * whether a new amount appears at once or starts a fill, Advance moves that fill on, and both draw
 * through Show. Show records the amount on display, which the next Set compares with.
 */
#include "story/ui/mission_bubbles/cost_element.h"

#include <algorithm>
#include <cmath>

#include "engine/widgets/controls.h"

namespace lumora {

void MapObjectBubbleViewCostElements::Describe(Fields& fields) {
  fields("root", root);
  fields("icon", icon);
  fields("text", text);
  fields("canvasGroup", canvasGroup);
  fields("useMeter", useMeter);
  fields("meterRoot", meterRoot);
  fields("meterSlider", meterSlider);
  fields("sliderFillAnimationDuration", sliderFillAnimationDuration);
  fields("meterAnimator", meterAnimator);
  fields("fillAnimationTrigger", fillAnimationTrigger);
}

void MapObjectBubbleViewCostElements::Initialize(bool showAvailableAmount, bool colorizeMissingAmount) {
  if (std::exchange(isInitialized, true)) return;
  showsAvailable = showAvailableAmount;
  colorizesMissing = colorizeMissingAmount;
  wasAmountEverSet = false;
  root->SetActive(true);
  if (meterRoot) meterRoot->SetActive(useMeter);
}

void MapObjectBubbleViewCostElements::Reset() {
  isInitialized = false;
  fill.reset();
  root->SetActive(false);
}

void MapObjectBubbleViewCostElements::Set(const ResourceRequirementEntity& line) {
  if (icon) icon->sprite = line.Icon;
  const int available = line.AmountAvailable;
  // With 5 required, going from 2 to 4 is a gain and fills; from 6 to 9 is none, as the cost was
  // already covered. A changed requirement always passes for a gain.
  const bool isNoGain = line.AmountRequired == amountRequired &&
                        (available <= amountShown || std::min(available, amountShown) >= amountRequired);
  amountRequired = line.AmountRequired;
  if (!std::exchange(wasAmountEverSet, true) || isNoGain) {
    // A running fill is pinned to the new amount instead of dropped, so Advance still reports its
    // end.
    if (fill) fill->from = fill->to = available;
    return Show(static_cast<float>(available));
  }
  if (!fill && HasMeterTrigger()) meterAnimator->SetTrigger(fillAnimationTrigger);
  // Also keeps Advance from dividing by zero.
  if (sliderFillAnimationDuration <= 0) return Show(static_cast<float>(available));
  // Starts from what is on display, so a second gain in mid-fill causes no jump.
  fill = {amountShown, available};
}

bool MapObjectBubbleViewCostElements::Advance(float seconds) {
  if (!fill || (HasMeterTrigger() && meterAnimator->GetBool(fillAnimationTrigger))) return false;
  const float share = Clamp01((fill->passed += seconds) / sliderFillAnimationDuration);
  Show(std::lerp(static_cast<float>(fill->from), static_cast<float>(fill->to), share));
  if (share >= 1) fill.reset();
  return !fill;
}

// Text and opacity use the whole part, the meter the fraction: 2.5 of 5 reads 2/5 with the slider
// at 2.5. A surplus is capped, so 9 of 5 reads 5/5.
void MapObjectBubbleViewCostElements::Show(float available) {
  amountShown = static_cast<int>(available);
  const bool isMissing = amountShown < amountRequired;
  std::string held = std::to_string(std::min(amountShown, amountRequired));
  if (isMissing && colorizesMissing) held = "<color=#E71708><b>" + held + "</b></color>";
  text->text = (showsAvailable ? held + '/' : "") + std::to_string(amountRequired);
  canvasGroup->alpha = isMissing ? 0.5f : 1;
  if (!useMeter || !meterSlider) return;
  meterSlider->min = 0;
  meterSlider->max = static_cast<float>(amountRequired);
  meterSlider->wholeNumbers = false;
  meterSlider->value = std::min(available, meterSlider->max);
}

}  // namespace lumora
