#pragma once
#include <string>

#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"

// Bars with a text on them. They can go on by themselves, by the time that their work usually takes.
namespace lumora {

class ProgressBarWithTextBase : public Component {
 public:
  virtual void SetProgressBarValue(float) {}
  virtual void SetProgressBarAutoScaled(float /*share*/) {}
  virtual void SetMaxFillAmount(float) {}
  virtual void SetTotalTime(float /*seconds*/) {}
  virtual void SetText(const std::string&) {}
  virtual void UpdateProgressBar(float) {}
};

// Fills an image. It never passes its limit.
class ProgressBarWithText final : public ProgressBarWithTextBase {
 public:
  Ref<Text> progressText;
  Ref<Image> progressImage;
  float totalTime = 0;
  bool isAutoUpdateable = false;

  void Describe(Fields& fields) override;
  void Update() override;

  void SetProgressBarValue(float value) override;
  void SetMaxFillAmount(float limit) override { maxFillAmountValue = limit; }
  void SetTotalTime(float seconds) override { totalTime = seconds; }
  void SetText(const std::string& text) override;
  void UpdateProgressBar(float step) override;

 private:
  float maxFillAmountValue = 1;
};

// Moves a slider; by itself it shows the seconds that have passed. Unused in this game.
class SliderWithText final : public ProgressBarWithTextBase {
 public:
  Ref<Slider> slider;
  Ref<Text> text;

  void Describe(Fields& fields) override;
  void Start() override { totalTime = 0; }
  void Update() override;

  void SetProgressBarValue(float value) override;
  void SetProgressBarAutoScaled(float share) override;
  void SetMaxFillAmount(float max) override;
  void SetTotalTime(float seconds) override { totalTime = seconds; }
  void SetText(const std::string& text) override;
  void UpdateProgressBar(float value) override { SetProgressBarValue(value); }

 private:
  float totalTime = 0, timePassed = 0;
};

}  // namespace lumora
