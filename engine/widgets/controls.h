#pragma once
#include <string>
#include <vector>

#include "engine/objects/bound_event.h"
#include "engine/time/tween.h"
#include "engine/widgets/image.h"
#include "engine/widgets/pointer.h"
#include "engine/widgets/text.h"

namespace lumora {

// How a control shows that it is pressed or switched off.
enum class Transition { None, Tint, Squeeze };  // Squeeze: the tint, and it gives way under the finger
template <>
inline constexpr std::string_view EnumNames<Transition>[] = {"None", "Tint", "Squeeze"};

// Base of everything that can be pressed. It shows its state on `target`.
class Control : public Component, public IPointerDown {
 public:
  bool interactable = true;
  Transition transition = Transition::Tint;
  Ref<Graphic> target;  // none: the graphic on its own object
  Color pressedColor{0.78f, 0.78f, 0.78f, 1}, disabledColor{0.78f, 0.78f, 0.78f, 0.5f};

  bool CanInteract() const;  // and no group above says otherwise

  void Describe(Fields& fields) override;
  void Enabled() override { Show(); }
  void Disabled() override;
  void LateUpdate() override { Show(); }
  void PointerDown(const Pointer& pointer) override;
  void PointerUp(const Pointer& pointer) override;

 private:
  void Show();
  void Press(bool down);
  bool pressed = false;
  Vec3 restScale;  // while it is squeezed
  Tween squeezing;
};

class Button final : public Control, public IPointerClick {
 public:
  BoundEvent<> onClick;

  void Click() { onClick.Fire(); }  // whatever its state

  void Describe(Fields& fields) override;
  void PointerClick(const Pointer& pointer) override;
};

class Toggle final : public Control, public IPointerClick {
 public:
  Ref<Component> mark;  // enabled while it is on
  BoundEvent<bool> onChanged;

  bool IsOn() const { return isOn; }
  void SetOn(bool on);  // tells when it changes
  void SetOnSilently(bool on);

  void Describe(Fields& fields) override;
  void Enabled() override;
  void PointerClick(const Pointer& pointer) override;

 private:
  bool isOn = false;
};

// A value that is dragged along a line. Also a bar that only shows one, and a scroll bar.
class Slider final : public Control, public IPointerDrag {
 public:
  float value = 0, min = 0, max = 1;  // writing `value` tells nobody
  bool wholeNumbers = false;
  bool vertical = false;  // grows upwards
  float handleSize = 0;   // the handle's share of the line, for scroll bars
  Ref<Object> fill;       // its anchors are stretched from the start to the value
  Ref<Object> handle;     // its anchors stand at the value
  BoundEvent<float> onChanged;

  void SetValue(float value);  // within its range; tells when it changes
  float Share() const { return max > min ? Clamp01((value - min) / (max - min)) : 0; }

  void Describe(Fields& fields) override;
  void Enabled() override;
  void LateUpdate() override;
  void PointerDown(const Pointer& pointer) override;
  void Drag(const Pointer& pointer) override;

 private:
  void ShowValue();
};

// Offers a list of texts. Its list is an object that stays inactive until it is opened, with one entry in it: an object
// with a Button that is copied for each option, and a Text below that shows it. The open list lies over all else on its
// canvas.
class Dropdown final : public Control, public IPointerClick {
 public:
  std::vector<std::string> options;
  Ref<Text> caption;  // shows the chosen option
  Ref<Object> list, entry;
  BoundEvent<int> onChanged;

  int Value() const { return value; }  // -1: none
  void SetValue(int index);
  void SetValueSilently(int index);
  void SetOptions(std::vector<std::string> options);  // keeps the value as far as it still exists
  void Open();
  void Close();
  bool IsOpen() const { return !shown.empty(); }

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;
  void LateUpdate() override;
  void PointerClick(const Pointer& pointer) override;

 private:
  int value = 0;
  std::vector<Ref<Object>> shown;
};

}  // namespace lumora
