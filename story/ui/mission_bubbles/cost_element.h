#pragma once
#include <optional>
#include <string>

#include "engine/animation/animator.h"
#include "story/ui/mission_bubbles/bubble_data.h"

namespace lumora {

class CanvasGroup;
class Image;
class Slider;
class Text;

// One line of a bubble's cost, dimmed while the player has too little. What he gains fills it bit by bit.
class MapObjectBubbleViewCostElements {
 public:
  void Initialize(bool showAvailableAmount, bool colorizeMissingAmount);  // once, until it is reset
  void Reset();                                                           // hides it
  void Set(const ResourceRequirementEntity& line);
  bool IsAnimationActive() const { return fill.has_value(); }
  bool Advance(float seconds);  // true: a fill has just ended

  void Describe(Fields& fields);

 private:
  struct Fill {
    int from = 0, to = 0;
    float passed = 0;
  };
  void Show(float available);
  bool HasMeterTrigger() const { return useMeter && meterAnimator && !fillAnimationTrigger.empty(); }

  Ref<Object> root, meterRoot;
  Ref<Image> icon;
  Ref<Text> text;
  Ref<CanvasGroup> canvasGroup;
  bool useMeter = false;
  Ref<Slider> meterSlider;
  Ref<Animator> meterAnimator;
  std::string fillAnimationTrigger;
  float sliderFillAnimationDuration = 0.2f;

  bool isInitialized = false, showsAvailable = false, colorizesMissing = false, wasAmountEverSet = false;
  int amountRequired = 0, amountShown = 0;
  std::optional<Fill> fill;
};

}  // namespace lumora
