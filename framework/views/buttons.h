#pragma once
#include <any>
#include <string>

#include "engine/geometry/collider.h"
#include "engine/widgets/controls.h"

namespace lumora {

enum class ButtonState { Up, Down, Exit };
// Unused in this game.
struct BaseButtonEntity {
  std::string ButtonId;
  lumora::ButtonState ButtonState = lumora::ButtonState::Up;
  std::any Payload;
};

// A thing in the world that can be pressed, unless the user interface lies over it.
class SimpleButton final : public Component {
 public:
  Event<> OnTouchUp, OnTouchExit, OnTouchDown;
  std::string buttonId;  // only kept
  Ref<Collider> touchCollider;

  void Describe(Fields& fields) override;
  void Update() override;

 private:
  bool IsHit() const;
  bool isTouchActive = false;
};

// A button that shows one of two sprites. Setting it tells its listeners in any case.
class ToggleSpriteSwap final : public Component {
 public:
  Ref<Button> button;  // none: the one on its own object
  Ref<Image> targetImage;
  std::shared_ptr<Sprite> onSprite, offSprite;
  Event<bool> OnValueChanged;

  bool IsOn() const { return isOn; }
  void SetOn(bool on);
  void Initialize(bool on);  // tells nobody

  void Describe(Fields& fields) override;
  void Created() override;

 private:
  void Show();
  bool isOn = false;
};

// A button that switches other things on and off. Setting it tells only a change. Unused in this game.
class FlexibleToggle final : public Component {
 public:
  Event<bool> OnValueChanged;
  Ref<Button> btn;
  BoundEvent<> OnToggleEnabled, OnToggleDisabled;  // also whenever it appears

  bool IsOn() const { return isOn; }
  void SetOn(bool on);

  void Describe(Fields& fields) override;
  void Created() override;
  void Enabled() override;

 private:
  bool isOn = false;
};

}  // namespace lumora
