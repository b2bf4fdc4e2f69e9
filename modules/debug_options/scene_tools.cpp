/*
 * Turns a slider's value into the speed of the game clock and shows the new scale on a label that
 * fades out. Both the fade and the double click are measured in real time, so the chosen scale
 * does not stretch them.
 */
#include "modules/debug_options/scene_tools.h"

#include <cmath>
#include <cstdio>

#include "engine/objects/world.h"

namespace lumora {

static constexpr double DoubleClickTime = 0.2, LabelTime = 1, LabelFade = 0.25;  // seconds

void TimeScaleSlider::Describe(Fields& fields) {
  fields("slider", slider);
  fields("label", label);
  fields.Operation("SetScale", &TimeScaleSlider::SetScale);
  fields.Operation("Click", &TimeScaleSlider::Click);
}

void TimeScaleSlider::Created() {
  if (GetWorld().isPlaying) GetWorld().Destroy(Owner());
}

void TimeScaleSlider::SetScale(float value) {
  const double scale = std::exp2(value);
  GetWorld().clock.scale = scale;
  char shown[32];
  std::snprintf(shown, sizeof shown, "%.2f", scale);
  label->text = shown;
  lastUpdate = GetWorld().clock.real;
  // A fade that is already running reads the new lastUpdate by itself, so one routine is enough.
  if (!std::exchange(isFading, true)) Run([this] { return FadeLabel(); });
}

Routine TimeScaleSlider::FadeLabel() {
  double passed = 0;
  while (passed < LabelTime) {
    passed = GetWorld().clock.real - lastUpdate;
    // Fully visible until 0.75 s and gone at 1 s. At 0.875 s the share is 0.5, which the smoothing
    // leaves at 0.5.
    const auto share = Clamp01(static_cast<float>((LabelTime - passed) / LabelFade));
    label->color.a = share * share * (3 - 2 * share);
    co_await NextFrame();
  }
  isFading = false;
}

void TimeScaleSlider::Click() {
  const double now = GetWorld().clock.real;
  if (now - std::exchange(lastClick, now) < DoubleClickTime) Reset();
}

void TimeScaleSlider::Reset() { slider->SetValue(0); }

}  // namespace lumora
