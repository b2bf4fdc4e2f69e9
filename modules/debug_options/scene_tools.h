#pragma once
#include "engine/widgets/controls.h"
#include "engine/widgets/text.h"

// Small tools for scenes that somebody works on.
namespace lumora {

// Sets the speed of the game's time: each step to the right doubles it, and a double click brings the usual one back.
// It is for a scene that is only looked at: in the game it takes itself away. Unused in this game.
class TimeScaleSlider final : public Component {
 public:
  Ref<Slider> slider;  // from about -3 to 3
  Ref<Text> label;     // shows the scale for a moment after each change

  void SetScale(float value);
  void Click();

  void Describe(Fields& fields) override;
  void Created() override;
  void Start() override { Reset(); }

 private:
  void Reset();
  Routine FadeLabel();

  double lastUpdate = -1, lastClick = -1;  // by real time
  bool isFading = false;
};

// Hears a finger as soon as it touches, not when it lets go. Unused in this game.
class HandleClick final : public Component, public IPointerDown {
 public:
  BoundEvent<> onClick;

  void Describe(Fields& fields) override { fields("onClick", onClick); }
  void PointerDown(const Pointer&) override { onClick.Fire(); }
};

}  // namespace lumora
