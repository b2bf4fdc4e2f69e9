#include "framework/views/buttons.h"

#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "framework/views/ui_utils.h"

namespace lumora {

void SimpleButton::Describe(Fields& fields) {
  fields("buttonId", buttonId);
  fields("touchCollider", touchCollider);
}

void SimpleButton::Update() {
  const Input& input = GetWorld().Use<Input>();
  if (input.WentDown() && !UIUtils::IsPointerOverUIObject(GetWorld())) {
    if (!IsHit()) return;
    isTouchActive = true;
    GetWorld().Use<Ui>().Answer([this] { OnTouchDown.Fire(); });
  } else if (isTouchActive) {
    if (input.IsDown() && !IsHit()) {
      isTouchActive = false;
      OnTouchExit.Fire();
    }
    if (input.WentUp() && IsHit()) OnTouchUp.Fire();
    if (input.WentUp()) isTouchActive = false;
  }
}

bool SimpleButton::IsHit() const {
  const Camera* const camera = Camera::Main(GetWorld());
  if (!camera || !touchCollider) return false;
  const auto hits = Pick(*camera, GetWorld().Use<Input>().Position());
  return !hits.empty() && touchCollider == hits.front();
}

void ToggleSpriteSwap::Describe(Fields& fields) {
  fields("button", button);
  fields("targetImage", targetImage);
  fields("onSprite", onSprite);
  fields("offSprite", offSprite);
  fields("isOn", isOn);
}

void ToggleSpriteSwap::Created() {
  if (!button) button = Owner().Get<Button>();
  if (!button) return;
  button->transition = Transition::None;
  Keep(button->onClick.On([this] { SetOn(!isOn); }));
}

void ToggleSpriteSwap::Initialize(bool on) {
  isOn = on;
  Show();
}

void ToggleSpriteSwap::SetOn(bool on) {
  isOn = on;
  OnValueChanged.Fire(on);
  Show();
}

void ToggleSpriteSwap::Show() {
  if (targetImage) targetImage->sprite = isOn ? onSprite : offSprite;
}

void FlexibleToggle::Describe(Fields& fields) {
  fields("btn", btn);
  fields("isOn", isOn);
  fields("OnToggleEnabled", OnToggleEnabled);
  fields("OnToggleDisabled", OnToggleDisabled);
}

void FlexibleToggle::Created() {
  if (btn) Keep(btn->onClick.On([this] { SetOn(!isOn); }));
}

void FlexibleToggle::Enabled() { (isOn ? OnToggleEnabled : OnToggleDisabled).Fire(); }

void FlexibleToggle::SetOn(bool on) {
  if (on == isOn) return;
  isOn = on;
  OnValueChanged.Fire(on);
  Enabled();
}

}  // namespace lumora
