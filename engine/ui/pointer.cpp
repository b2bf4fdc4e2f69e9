/*
 * Turns touches and wheel steps into calls on the components under them, and keeps canvases fitted
 * and laid out. The constructor subscribes to the world's phases; from then on HandleInput follows
 * a finger through Began, Moved and Ended. A finger that lands on something gets a Press in
 * presses, which holds the handlers found at that moment, so later calls go to them even when the
 * finger has left. Aim and HitsAt find what lies under a position, front first, and handlers are
 * called through Tell.
 */
#include "engine/ui/pointer.h"

#include <algorithm>

#include "base/log.h"
#include "engine/draw/drawing.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/world.h"

namespace lumora {
namespace {

// Accepts null, so that callers can pass on the result of a search unchecked. An exception is
// logged and ends here; otherwise one failing handler would cut off the calls and fingers after
// it.
template <class Handler, class Call>
void Tell(Handler* handler, Call call) {
  if (!handler) return;
  try {
    call(*handler);
  } catch (const std::exception& error) {
    log::Exception(error);
  }
}

}  // namespace

// One finger that is down, with those who hear of it.
struct Ui::Press {
  Pointer pointer;
  // Looked up when the finger lands. Moved() empties click and down to withdraw them from the
  // calls that Ended() makes.
  Ref<IPointerDown> down;
  Ref<IPointerClick> click;
  Ref<IPointerDrag> drag;
};

Ui::Ui(World& world) : world(world) {
  world.Use<Input>();  // its snapshot comes first
  Drawing& drawing = world.Use<Drawing>();
  // Goes by index, which stays valid if the list grows during the loop.
  const auto fit = [this] {
    for (size_t i = 0; i < canvases.size(); ++i) canvases[i]->Fit();
  };
  subscriptions.push_back(world.On(Phase::Input, [this] { HandleInput(); }));
  subscriptions.push_back(drawing.screenChanged.On(fit));
  // Fitting comes first, so that layouts are rebuilt with the current canvas sizes. Only topmost
  // canvases start a rebuild.
  subscriptions.push_back(world.On(Phase::Layout, [this, fit] {
    fit();
    for (size_t i = 0; i < canvases.size(); ++i)
      if (canvases[i]->IsTopmost()) RebuildLayout(canvases[i]->Owner());
  }));
}
// Defined here because deleting a Press needs its complete type.
Ui::~Ui() = default;

// Gives the hits from front to back; Aim() relies on the first being the one in front.
std::vector<UiHit> Ui::HitsAt(Vec2 position) const {
  std::vector<Canvas*> inOrder;
  for (Canvas* canvas : canvases)
    if (canvas->IsPainted() && canvas->takesTouches) inOrder.push_back(canvas);
  const auto place = [](const Canvas* canvas) {  // as drawing sorts them
    // The mode is that of the topmost canvas above, so a nested canvas ranks with its root. Being
    // on the screen outweighs layer and order: an overlay of order 0 comes before another canvas
    // of order 100. The id settles ties.
    const bool onScreen = Canvas::Topmost(canvas->Owner())->mode == CanvasMode::Overlay;
    return std::tuple(onScreen, canvas->sortingLayer.Rank(), canvas->sortingOrder, canvas->Owner().Id());
  };
  std::ranges::sort(inOrder, [&](const Canvas* a, const Canvas* b) { return place(a) > place(b); });
  std::vector<UiHit> hits;
  for (Canvas* canvas : inOrder)
    for (Graphic* graphic : canvas->HitsAt(position)) hits.push_back({graphic, canvas, &graphic->Owner()});
  return hits;
}

// Asks for the pointer's own position and for those of the touches, since any one of them may be
// over something.
bool Ui::IsPointerOver() const {
  if (!isEnabled) return false;
  const Input& input = world.Use<Input>();
  if (!HitsAt(input.Position()).empty()) return true;
  return std::ranges::any_of(input.Touches(), [this](const Touch& touch) { return !HitsAt(touch.position).empty(); });
}

// Clicks without a finger: there is no hit test, so it works for covered objects, too. The result
// says whether a handler was found, even if that handler threw.
bool Ui::Tap(Object& object, Vec2 position) {
  Pointer pointer;
  pointer.position = pointer.pressedAt = position;
  pointer.object = pointer.pressed = object;
  const Canvas* canvas = Canvas::Nearest(object);
  if (canvas) pointer.world = canvas->FromScreen(position);
  auto* handler = object.InParents<IPointerClick>();
  Tell(handler, [&](IPointerClick& click) { click.PointerClick(pointer); });
  return handler != nullptr;
}

void Ui::Focus(Component* control) { focused = control; }

// --- fingers

void Ui::HandleInput() {
  const Input& input = world.Use<Input>();
  // Fingers that are down are forgotten without further calls. If they are still down when the
  // interface is enabled again, the search below no longer finds them.
  if (!isEnabled) return presses.clear();
  const std::vector<Touch> touches = input.Touches();
  for (const Touch& touch : touches) {
    if (touch.phase == TouchPhase::Began) {
      Began(touch);
      continue;
    }
    const auto found =
        std::ranges::find_if(presses, [&](const auto& press) { return press->pointer.finger == touch.finger; });
    // This finger has no press, for example because it landed beside everything.
    if (found == presses.end()) continue;
    Press& press = **found;
    press.pointer.position = touch.position;
    press.pointer.moved = touch.moved;
    if (touch.phase == TouchPhase::Moved) Moved(press);
    // Relies on the order of TouchPhase, in which Ended and Cancelled come last.
    if (touch.phase < TouchPhase::Ended) continue;
    // Taken off the list before the handlers are called, and kept alive here until they are done.
    const std::unique_ptr<Press> ending = std::move(*found);
    presses.erase(found);
    Ended(*ending, touch.phase == TouchPhase::Cancelled);
  }
  if (input.Scroll() == Vec2()) return;
  Pointer pointer;
  pointer.position = input.Position();
  if (!Aim(pointer)) return;
  Tell(pointer.object->InParents<IPointerScroll>(),
       [&](IPointerScroll& handler) { handler.Scroll(pointer, input.Scroll()); });
}

// Finds what lies under the pointer; false: nothing.
bool Ui::Aim(Pointer& pointer) const {
  const std::vector<UiHit> hits = HitsAt(pointer.position);
  pointer.object = hits.empty() ? nullptr : hits[0].object;
  // While something is pressed, its own canvas converts the position, even when the finger is over
  // another one. Otherwise the world position could jump between canvases during a drag.
  const Canvas* canvas = pointer.pressed ? Canvas::Nearest(*pointer.pressed) : hits.empty() ? nullptr : hits[0].canvas;
  if (canvas) pointer.world = canvas->FromScreen(pointer.position);
  return !hits.empty();
}

void Ui::Began(const Touch& touch) {
  auto press = std::make_unique<Press>();
  Pointer& pointer = press->pointer;
  pointer.finger = touch.finger;
  pointer.position = pointer.pressedAt = touch.position;
  const bool hit = Aim(pointer);
  // Set after Aim(), which takes the canvas that was hit as long as nothing is pressed.
  pointer.pressed = pointer.object;
  // Whoever was written in loses the keyboard, unless it is touched again.
  if (focused && (!hit || pointer.object->InParents<IPointerDown>() != dynamic_cast<IPointerDown*>(focused.Get())))
    Focus(nullptr);
  // No press is kept for a miss, but the focus has been taken away by then.
  if (!hit) return;
  press->down = pointer.object->InParents<IPointerDown>();
  press->click = pointer.object->InParents<IPointerClick>();
  press->drag = pointer.object->InParents<IPointerDrag>();
  Press& kept = *presses.emplace_back(std::move(press));
  // The handler gets a copy, which stays valid whatever happens to the list of presses during the
  // call.
  const Pointer told = kept.pointer;
  Tell(kept.down.Get(), [&](IPointerDown& handler) { handler.PointerDown(told); });
}

void Ui::Moved(Press& press) {
  Aim(press.pointer);
  // The distance counts from where the finger landed, not from the last frame: with a threshold of
  // 10, two moves of 6 in one direction begin a drag.
  const bool begins = !press.pointer.dragging && press.drag &&
                      (press.pointer.position - press.pointer.pressedAt).Length() > dragThreshold;
  if (begins) {
    press.pointer.dragging = true;
    // What is dragged as a whole is not tapped: a button on a list that scrolls.
    if (dynamic_cast<Component*>(press.drag.Get()) != dynamic_cast<Component*>(press.click.Get())) {
      // Remembered because down is emptied before the call; thus Ended() does not tell PointerUp a
      // second time. A component that handles both the press and the drag keeps its press until
      // the end. The casts to Component make pointers to different interfaces comparable.
      const Ref<IPointerDown> released = press.down;
      press.click = nullptr;
      if (dynamic_cast<Component*>(press.drag.Get()) != dynamic_cast<Component*>(released.Get())) {
        press.down = nullptr;
        Tell(released.Get(), [&](IPointerDown& handler) { handler.PointerUp(press.pointer); });
      }
    }
    Tell(press.drag.Get(), [&](IPointerDrag& handler) { handler.DragBegin(press.pointer); });
  }
  // Follows DragBegin in the same frame, so the distance up to the threshold is not lost.
  if (press.pointer.dragging) Tell(press.drag.Get(), [&](IPointerDrag& handler) { handler.Drag(press.pointer); });
}

void Ui::Ended(Press& press, bool cancelled) {
  const Pointer& pointer = press.pointer;
  Aim(press.pointer);
  Tell(press.down.Get(), [&](IPointerDown& handler) { handler.PointerUp(pointer); });
  // A click needs the same handler under the finger at the end as at the beginning. Landing on a
  // button's label and leaving from its edge counts, since both searches lead up to the button;
  // sliding off it does not.
  const IPointerClick* above = pointer.object ? pointer.object->InParents<IPointerClick>() : nullptr;
  if (!cancelled && press.click && press.click.Get() == above)
    Tell(press.click.Get(), [&](IPointerClick& handler) { handler.PointerClick(pointer); });
  if (pointer.dragging) Tell(press.drag.Get(), [&](IPointerDrag& handler) { handler.DragEnd(pointer); });
}

}  // namespace lumora
