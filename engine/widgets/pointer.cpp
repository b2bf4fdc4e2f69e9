#include "engine/widgets/pointer.h"

#include <algorithm>

#include "base/log.h"
#include "engine/assets/texts.h"
#include "engine/device/device.h"
#include "engine/device/touch_history.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/text.h"

namespace lumora {
namespace {

template <class Handler>
std::vector<Ref<Handler>> HandlersOn(const Object& object) {
  std::vector<Ref<Handler>> handlers;
  for (const auto& component : object.Components())
    if (component->IsWorking())
      if (auto* handler = dynamic_cast<Handler*>(component.get())) handlers.emplace_back(handler);
  return handlers;
}

// The nearest object at or above this one that hears of something; null when nobody does.
template <class Handler>
Object* FindHandler(Object* object) {
  while (object && HandlersOn<Handler>(*object).empty()) object = object->Parent();
  return object;
}

// Tells all handlers on an object.
template <class Handler, class Call>
void Tell(const Object* object, Call call) {
  if (!object) return;
  for (const Ref<Handler>& handler : HandlersOn<Handler>(*object)) {
    if (handler) log::Guarded([&] { call(*handler); });
  }
}

}  // namespace

// One finger that is down, with the objects that hear of it.
struct Ui::Press {
  Pointer pointer;
  Ref<Object> down, click, drag;
  QuickTap tap;
  Vec3 spot;  // where it was put down on what hears of the click
};

Ui::Ui(World& world) : world(world) {
  world.Use<TouchHistory>();  // it hears first, also of taps that are ignored here
  Drawing& drawing = world.Use<Drawing>();
  const auto fit = [this] {
    for (size_t i = 0; i < canvases.size(); ++i) canvases[i]->Fit();
  };
  subscriptions.push_back(world.On(Phase::Input, [this] { HandleInput(); }));
  subscriptions.push_back(drawing.screenChanged.On(fit));
  subscriptions.push_back(world.Use<Texts>().changed.On([&world] {
    for (Text* text : world.All<Text>()) {
      const bool isPlayersOwn = !text->rich;  // such as a name
      if (text->AreWrittenByCode() && !isPlayersOwn) text->text = world.Use<Texts>().TellAnew(text->text);
      text->ShowInLanguage();
    }
  }));
  subscriptions.push_back(world.On(Phase::Layout, [this, fit] {
    fit();
    for (size_t i = 0; i < canvases.size(); ++i)
      if (canvases[i]->IsTopmost()) RebuildLayout(canvases[i]->Owner());
  }));
}
Ui::~Ui() = default;

std::vector<UiHit> Ui::HitsAt(Vec2 position) const {
  std::vector<Canvas*> inOrder;
  for (Canvas* canvas : canvases)
    if (canvas->IsPainted() && canvas->takesTouches) inOrder.push_back(canvas);
  const auto place = [](const Canvas* canvas) {  // as drawing sorts them
    const bool onScreen = Canvas::Topmost(canvas->Owner())->mode == CanvasMode::Overlay;
    return std::tuple(onScreen, canvas->sortingLayer.Rank(), canvas->sortingOrder, canvas->Owner().Id());
  };
  std::ranges::sort(inOrder, [&](const Canvas* a, const Canvas* b) { return place(a) > place(b); });
  std::vector<UiHit> hits;
  for (Canvas* canvas : inOrder)
    for (Graphic* graphic : canvas->HitsAt(position)) hits.push_back({graphic, canvas, &graphic->Owner()});
  return hits;
}

bool Ui::IsPointerOver() const { return isEnabled && !HitsAt(world.Use<Input>().Position()).empty(); }

bool Ui::Tap(Object& object, Vec2 position) {
  Pointer pointer;
  pointer.position = pointer.pressedAt = position;
  pointer.object = pointer.pressed = object;
  const Canvas* canvas = Canvas::Nearest(object);
  if (canvas) pointer.world = canvas->FromScreen(position);
  const Object* handler = FindHandler<IPointerClick>(&object);
  Click(handler, pointer);
  return handler != nullptr;
}

void Ui::Click(const Object* handler, const Pointer& pointer) {
  Answer([&] { Tell<IPointerClick>(handler, [&](IPointerClick& click) { click.PointerClick(pointer); }); });
}

void Ui::Answer(const std::function<void()>& tap) {
  const bool wasAnswering = std::exchange(isAnswering, true);
  log::Guarded(tap);
  isAnswering = wasAnswering;
}

std::function<void()> Ui::Later(std::function<void()> work) {
  if (!isAnswering) return work;
  return [this, work = std::move(work)] { Answer(work); };
}

void Ui::Uncover() { lastTap.at = world.clock.seen; }

void Ui::Focus(Component* control) { focused = control; }

// --- fingers

void Ui::HandleInput() {
  const Input& input = world.Use<Input>();
  if (!isEnabled) return presses.clear();
  // Who has tapped there does not see yet what has come of it.
  if (world.clock.seen - lastTap.at < lastTap.pause && IsUnseen(lastTap.place)) lastTap.at = world.clock.seen;
  const std::vector<Touch> touches = input.Touches();
  for (const Touch& touch : touches) {
    if (touch.phase == TouchPhase::Began) {
      Began(touch);
      continue;
    }
    const auto found =
        std::ranges::find_if(presses, [&](const auto& press) { return press->pointer.finger == touch.finger; });
    if (found == presses.end()) continue;
    Press& press = **found;
    press.pointer.position = touch.position;
    press.pointer.moved = touch.moved;
    if (touch.moved != Vec2()) Moved(press);
    if (touch.phase < TouchPhase::Ended) continue;
    const std::unique_ptr<Press> ending = std::move(*found);
    presses.erase(found);
    Ended(*ending, touch.phase == TouchPhase::Cancelled);
  }
  if (input.Scroll() == Vec2()) return;
  Pointer pointer;
  pointer.position = input.Position();
  if (!Aim(pointer)) return;
  Tell<IPointerScroll>(FindHandler<IPointerScroll>(pointer.object.Get()),
                       [&](IPointerScroll& handler) { handler.Scroll(pointer, input.Scroll()); });
}

// Finds what lies under the pointer; false: nothing.
bool Ui::Aim(Pointer& pointer) const {
  const std::vector<UiHit> hits = HitsAt(pointer.position);
  pointer.object = hits.empty() ? nullptr : hits[0].object;
  const Canvas* canvas = pointer.pressed ? Canvas::Nearest(*pointer.pressed) : hits.empty() ? nullptr : hits[0].canvas;
  if (canvas) pointer.world = canvas->FromScreen(pointer.position);
  return !hits.empty();
}

// The id of the object that hears of a tap there, or else of the one that is hit; 0: there is none.
int Ui::MeantAt(Vec2 position) const {
  const std::vector<UiHit> hits = HitsAt(position);
  Object* const object = hits.empty() ? nullptr : hits[0].object;
  const Object* hears = FindHandler<IPointerClick>(object);
  if (!hears) hears = FindHandler<IPointerDown>(object);
  if (!hears) hears = object;
  return hears ? hears->Id() : 0;
}

// Whether it is the second of two quick taps, and what the first has met no longer lies there.
bool Ui::ComesTooSoon(Vec2 position) const {
  constexpr float Inches = 0.25f;
  const float way = (position - lastTap.place).Length();
  return world.clock.seen - lastTap.at < lastTap.pause && way <= Inches * Device::Current().screenDensity &&
         MeantAt(position) != lastTap.met && MeantAt(lastTap.place) != lastTap.met;
}

// Whether something lies there that still lacks pictures.
bool Ui::IsUnseen(Vec2 position) const {
  const std::vector<UiHit> hits = HitsAt(position);
  return !hits.empty() && world.Use<Drawing>().IsComing(*hits[0].object);
}

void Ui::Began(const Touch& touch) {
  if (ComesTooSoon(touch.position) || IsUnseen(touch.position))
    return world.Use<Input>().Ignore(touch.finger, dragThreshold);
  auto press = std::make_unique<Press>();
  Pointer& pointer = press->pointer;
  pointer.finger = touch.finger;
  pointer.position = pointer.pressedAt = touch.position;
  Aim(pointer);
  pointer.pressed = pointer.object;
  Object* const object = pointer.object.Get();
  press->down = FindHandler<IPointerDown>(object);
  press->click = FindHandler<IPointerClick>(object);
  press->drag = FindHandler<IPointerDrag>(object);
  const bool isOnButton = object && object->InParents<Control>();
  press->tap = {touch.position, MeantAt(touch.position), isOnButton ? 0.4 : 0.7, world.clock.seen};
  bool isCaught = false;
  Tell<IPointerDrag>(press->drag.Get(), [&](IPointerDrag& handler) { isCaught |= handler.Catch(); });
  if (isCaught || !touch.WentDown()) press->down = press->click = nullptr;
  if (press->click) press->spot = press->click->ToLocal(pointer.world);
  // Whoever was written in loses the keyboard, unless it is touched again.
  if (focused && press->down != &focused->Owner()) Focus(nullptr);
  Press& kept = *presses.emplace_back(std::move(press));
  Tell<IPointerDown>(kept.down.Get(), [&](IPointerDown& handler) { handler.PointerDown(kept.pointer); });
}

void Ui::Moved(Press& press) {
  Pointer& pointer = press.pointer;
  Aim(pointer);
  if (!press.drag) return;
  const Vec2 way = pointer.position - pointer.pressedAt;
  if (!pointer.dragging && way.Length() > dragThreshold) {
    pointer.dragging = true;
    // What moves with the finger is not tapped: a button on a list that scrolls.
    if (press.drag != press.click) press.click = nullptr;
    if (press.drag != press.down)
      Tell<IPointerDown>(std::exchange(press.down, nullptr).Get(),
                         [&](IPointerDown& handler) { handler.PointerUp(pointer); });
    Pointer start = pointer;  // in a long frame the finger may be far from there
    start.position = pointer.pressedAt + way * (dragThreshold / way.Length());
    Aim(start);
    Tell<IPointerDrag>(press.drag.Get(), [&](IPointerDrag& handler) { handler.DragBegin(start); });
  }
  if (pointer.dragging) Tell<IPointerDrag>(press.drag.Get(), [&](IPointerDrag& handler) { handler.Drag(pointer); });
}

bool Ui::IsClick(const Press& press) const {
  if (!press.click) return false;
  const Pointer& pointer = press.pointer;
  if (press.click == FindHandler<IPointerClick>(pointer.object.Get())) return true;
  // A button of a popup that still comes in may slip away from under a finger that rests.
  const Canvas* canvas = Canvas::Nearest(*press.click);
  if (!canvas || (pointer.position - pointer.pressedAt).Length() > dragThreshold) return false;
  const std::vector<UiHit> hits = HitsAt(canvas->ToScreen(press.click->ToWorld(press.spot)));
  return !hits.empty() && press.click == FindHandler<IPointerClick>(hits[0].object);
}

void Ui::Ended(Press& press, bool cancelled) {
  Pointer& pointer = press.pointer;
  Aim(pointer);
  Tell<IPointerDown>(press.down.Get(), [&](IPointerDown& handler) { handler.PointerUp(pointer); });
  const bool isClick = !cancelled && IsClick(press);
  if (isClick) press.tap.at = world.clock.seen;
  if (isClick || (pointer.position - pointer.pressedAt).Length() <= dragThreshold) lastTap = press.tap;
  if (isClick) Click(press.click.Get(), pointer);
  if (pointer.dragging) Tell<IPointerDrag>(press.drag.Get(), [&](IPointerDrag& handler) { handler.DragEnd(pointer); });
}

}  // namespace lumora
