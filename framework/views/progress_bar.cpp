#include "framework/views/progress_bar.h"

#include <algorithm>

#include "engine/objects/world.h"

namespace lumora {

void ProgressBarWithText::Describe(Fields& fields) {
  fields("progressText", progressText);
  fields("progressImage", progressImage);
  fields("totalTime", totalTime);
  fields("isAutoUpdateable", isAutoUpdateable);
}

void ProgressBarWithText::Update() {
  if (isAutoUpdateable && totalTime > 0) UpdateProgressBar(static_cast<float>(GetWorld().clock.delta) / totalTime);
}

void ProgressBarWithText::SetProgressBarValue(float value) {
  if (progressImage) progressImage->fill = value;
}
void ProgressBarWithText::SetText(const std::string& text) {
  if (progressText) progressText->text = text;
}
void ProgressBarWithText::UpdateProgressBar(float step) {
  if (progressImage) progressImage->fill = std::min(progressImage->fill + step, maxFillAmountValue);
}

void SliderWithText::Describe(Fields& fields) {
  fields("slider", slider);
  fields("text", text);
}

void SliderWithText::Update() {
  if (totalTime <= 0) return;
  timePassed += static_cast<float>(GetWorld().clock.delta);
  SetProgressBarValue(timePassed);
}

void SliderWithText::SetProgressBarValue(float value) {
  if (slider) slider->SetValue(value);
}
void SliderWithText::SetProgressBarAutoScaled(float share) {
  if (slider) SetProgressBarValue((slider->max - slider->min) * share);
}
void SliderWithText::SetMaxFillAmount(float max) {
  if (slider) slider->max = max;
}
void SliderWithText::SetText(const std::string& value) {
  if (text) text->text = value;
}

}  // namespace lumora
