/*
 * Turns pointer events into pressed looks, clicks, switched states, slider values and drop-down
 * choices. Presses, clicks and drags ask CanInteract first, while setters called from code do not.
 * The setters of toggles, sliders and drop-downs fire their event only on a change, and after the
 * new value is stored and shown; the silent ones tell nobody. Late updates show tints and slider
 * values anew, so fields written directly take effect too. Overrides of Enabled, Disabled and
 * LateUpdate have to call those of Control, which keep tint and squeeze right.
 */
#include "engine/widgets/controls.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"

namespace lumora {

// --- every control

bool Control::CanInteract() const { return interactable && IsWorking() && CanvasGroup::IsInteractable(Owner()); }

void Control::Show() {
  if (transition == Transition::None) return;
  if (!target) target = Owner().Get<Graphic>();
  // Being switched off wins over being pressed.
  if (target) target->tint = !CanInteract() ? disabledColor : pressed ? pressedColor : Color();
}

void Control::Press(bool down) {
  if (down == pressed) return;
  pressed = down;
  Show();
  if (transition != Transition::Squeeze) return;
  // The rest scale is read only while nothing moves. A quick second tap could otherwise catch the
  // control at 0.97 of its size on the way back, take that for its rest, and leave it smaller with
  // each tap.
  if (down && !squeezing.IsActive()) restScale = Owner().LocalScale();
  squeezing.Kill();
  squeezing = tween::Scale(Owner(), restScale * (down ? 0.93f : 1), down ? 0.06 : 0.18)
                  .With(down ? Ease::OutQuad : Ease::OutBack)
                  .Unscaled();
}

void Control::Disabled() {
  // A control that goes off while moving or held gets its full size back at once. This has to be
  // asked before Kill and before `pressed` is cleared.
  if (squeezing.IsActive() || (pressed && squeezing)) Owner().SetLocalScale(restScale);
  squeezing.Kill();
  pressed = false;
}

void Control::PointerDown(const Pointer&) { Press(CanInteract()); }
// Doesn't ask CanInteract, so a control that was switched off while held is still released.
void Control::PointerUp(const Pointer&) { Press(false); }

void Control::Describe(Fields& fields) {
  fields("interactable", interactable);
  fields("transition", transition);
  fields("target", target);
  fields("pressedColor", pressedColor);
  fields("disabledColor", disabledColor);
}

// --- buttons and toggles

void Button::PointerClick(const Pointer&) {
  if (CanInteract()) Click();
}

void Button::Describe(Fields& fields) {
  Control::Describe(fields);
  fields("onClick", onClick);
  fields.Operation("Click", &Button::Click);
}

void Toggle::Enabled() {
  Control::Enabled();
  // Brings the mark in line with the stored state without firing onChanged.
  SetOnSilently(isOn);
}

void Toggle::SetOnSilently(bool on) {
  isOn = on;
  if (mark) mark->SetEnabled(on);
}

void Toggle::SetOn(bool on) {
  if (on == isOn) return;
  SetOnSilently(on);
  onChanged.Fire(on);
}

void Toggle::PointerClick(const Pointer&) {
  if (CanInteract()) SetOn(!isOn);
}

void Toggle::Describe(Fields& fields) {
  Control::Describe(fields);
  fields("isOn", isOn);
  fields("mark", mark);
  fields("onChanged", onChanged);
  fields.Operation("SetOn", &Toggle::SetOn);
}

// --- sliders

void Slider::SetValue(float to) {
  if (wholeNumbers) to = std::round(to);
  // std::clamp needs ordered bounds, so a `max` below `min` counts as `min`: with 5 and 2 the
  // value is 5. Clamping after rounding keeps the result in range even when the bounds are
  // fractions.
  to = std::clamp(to, min, std::max(min, max));
  if (to == value) return;
  value = to;
  ShowValue();
  onChanged.Fire(value);
}

void Slider::ShowValue() {
  // The handle travels in what its own size leaves free. With a size of 0.2, a share of 0.5 puts
  // it from 0.4 to 0.6, and a share of 1 from 0.8 to 1.
  const float from = Share() * (1 - handleSize), to = from + handleSize;
  const auto stretch = [this](Object* object, float low, float high) {
    if (!object) return;
    RectPlace place = object->GetPlace();
    (vertical ? place.anchorMin.y : place.anchorMin.x) = low;
    (vertical ? place.anchorMax.y : place.anchorMax.x) = high;
    object->SetPlace(place);
  };
  stretch(fill.Get(), 0, Share());
  stretch(handle.Get(), from, to);
}

void Slider::Enabled() {
  Control::Enabled();
  ShowValue();
}
void Slider::LateUpdate() {
  Control::LateUpdate();
  ShowValue();
}

void Slider::PointerDown(const Pointer& pointer) {
  Control::PointerDown(pointer);
  // The value jumps to the pressed point without waiting for a movement.
  Drag(pointer);
}

void Slider::Drag(const Pointer& pointer) {
  if (!CanInteract()) return;
  // The line is what the handle moves in.
  const Object* line = handle && handle->Parent() ? handle->Parent() : &Owner();
  const Rect rect = line->GetRect();
  const Vec2 point = line->ToLocal(pointer.world).XY() - rect.Min();
  const float at = vertical ? point.y / std::max(rect.height, 1e-6f) : point.x / std::max(rect.width, 1e-6f);
  // The reverse of ShowValue, with the pointer at the handle's middle: 0.5 along the line with a
  // size of 0.2 gives (0.5 - 0.1) / 0.8 = 0.5. The floor covers a handle as long as the line.
  const float share = (at - handleSize / 2) / std::max(1 - handleSize, 1e-6f);
  SetValue(Lerp(min, max, Clamp01(share)));
}

void Slider::Describe(Fields& fields) {
  Control::Describe(fields);
  fields("value", value);
  fields("min", min);
  fields("max", max);
  fields("wholeNumbers", wholeNumbers);
  fields("vertical", vertical);
  fields("handleSize", handleSize);
  fields("fill", fill);
  fields("handle", handle);
  fields("onChanged", onChanged);
  fields.Operation("SetValue", &Slider::SetValue);
}

// --- drop-downs

// Lets the object sort by itself, right in front of all else on the canvas that it was painted with.
static void LiftAboveItsCanvas(Object& object) {
  const auto canvasAbove = [](const Object& below) {
    return below.Parent() ? Canvas::Nearest(*below.Parent()) : nullptr;
  };
  const Canvas* host = canvasAbove(object);
  if (!host) return;
  while (!host->overridesSorting && !host->IsTopmost()) host = canvasAbove(host->Owner());
  // Pairs compare the layer's rank first and the order only within equal ranks.
  const auto place = [](const Canvas* canvas) { return std::pair(canvas->sortingLayer.Rank(), canvas->sortingOrder); };
  const Canvas* front = host;
  for (const Canvas* other : host->Owner().All<Canvas>())
    if (other->overridesSorting && &other->Owner() != &object && place(other) > place(front)) front = other;
  object.GetOrAdd<Canvas>().SetSorting(front->sortingLayer, front->sortingOrder + 1);
}

void Dropdown::SetValueSilently(int index) {
  // Any index outside the options, and so every index when there are none, becomes -1 with an
  // empty caption.
  value = index >= 0 && index < static_cast<int>(options.size()) ? index : -1;
  if (caption) caption->text = value < 0 ? "" : options[value];
}

void Dropdown::SetValue(int index) {
  const int before = value;
  SetValueSilently(index);
  if (value != before) onChanged.Fire(value);
}

void Dropdown::SetOptions(std::vector<std::string> to) {
  Close();
  options = std::move(to);
  // With three new options a value of 4 becomes 2, and -1 becomes 0. With no options both ways end
  // at -1.
  SetValueSilently(value < 0 ? 0 : std::min(value, static_cast<int>(options.size()) - 1));
}

void Dropdown::Open() {
  if (IsOpen() || !list || !entry) return;
  for (int i = 0; i < static_cast<int>(options.size()); ++i) {
    Object& option = GetWorld().Clone(*entry, entry->Parent());
    if (Text* text = option.InChildren<Text>(Include::Inactive)) text->text = options[i];
    if (Button* button = option.InChildren<Button>(Include::Inactive)) {
      button->onClick
          .On([self = Ref<Dropdown>(this), i] {
            // The callback holds a Ref, since the drop-down may be gone by the time of the click.
            if (!self) return;
            // Closes first, so that listeners to onChanged find the list closed.
            self->Close();
            self->SetValue(i);
          })
          .Forever();
    }
    // The entry is switched off below, so at later openings it is an inactive object that is
    // copied.
    option.SetActive(true);
    shown.emplace_back(option);
  }
  entry->SetActive(false);
  LiftAboveItsCanvas(*list);
  list->SetActive(true);
}

void Dropdown::Close() {
  // The exchange empties `shown` before the loop, so IsOpen is already false while the copies are
  // destroyed.
  for (const Ref<Object>& option : std::exchange(shown, {}))
    if (option) GetWorld().Destroy(*option);
  if (list) list->SetActive(false);
}

void Dropdown::Enabled() {
  Control::Enabled();
  Close();
  SetValueSilently(value);
}
void Dropdown::Disabled() {
  Control::Disabled();
  Close();
}

// A tap anywhere else closes the list.
void Dropdown::LateUpdate() {
  Control::LateUpdate();
  const Input& input = GetWorld().Use<Input>();
  if (!IsOpen() || !input.WentDown()) return;
  const std::vector<UiHit> hits = GetWorld().Use<Ui>().HitsAt(input.Position());
  // Climbs from the topmost hit. Taps on the drop-down or in its list are left to their click
  // handlers; closing here for a tap on the drop-down would let its click open the list again.
  for (const Object* at = hits.empty() ? nullptr : hits[0].object; at; at = at->Parent())
    if (at == &Owner() || list == at) return;
  Close();
}

void Dropdown::PointerClick(const Pointer&) {
  if (!CanInteract()) return;
  IsOpen() ? Close() : Open();
}

void Dropdown::Describe(Fields& fields) {
  Control::Describe(fields);
  fields("value", value);
  fields("options", options);
  fields("caption", caption);
  fields("list", list);
  fields("entry", entry);
  fields("onChanged", onChanged);
}

}  // namespace lumora
