#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/device/input.h"
#include "engine/objects/object.h"

namespace lumora {

class Canvas;
class Font;
class Graphic;
class Sprite;

// One finger, or the mouse, on the user interface. Points are pixels from the lower left corner of the screen.
struct Pointer {
  int finger = 0;
  Vec2 position, moved;
  Vec2 pressedAt;
  Ref<Object> object;   // what lies under it now
  Ref<Object> pressed;  // what it was put down on
  bool dragging = false;
  Vec3 world;  // the point of the canvas under it
};

// Components implement these to hear of pointers. Those at work on the nearest object at or above the one that was hit
// are told; further up nobody hears of it.
class IPointerDown {
 public:
  virtual ~IPointerDown() = default;
  virtual void PointerDown(const Pointer& pointer) = 0;
  virtual void PointerUp(const Pointer&) {}  // wherever it is lifted
};
class IPointerClick {
 public:
  virtual ~IPointerClick() = default;
  virtual void PointerClick(const Pointer& pointer) = 0;  // put down and lifted on it, without dragging anything
};
class IPointerDrag {
 public:
  virtual ~IPointerDrag() = default;
  // Stops what still moves by itself when a finger is put down there. True: that is all the finger does, unless it
  // drags.
  virtual bool Catch() { return false; }
  virtual void DragBegin(const Pointer&) {}
  virtual void Drag(const Pointer& pointer) = 0;
  virtual void DragEnd(const Pointer&) {}
};
class IPointerScroll {
 public:
  virtual ~IPointerScroll() = default;
  virtual void Scroll(const Pointer& pointer, Vec2 steps) = 0;  // the mouse wheel
};

struct UiHit {
  Graphic* graphic;
  Canvas* canvas;
  Object* object;
};

// The user interface of a world:  GetWorld().Use<Ui>()
//
// Of two quick taps at one place the second means what the first has met. If something else lies there by then, it
// reaches nobody, unless the finger goes on to drag. Quick is what comes within 0.4 seconds of a tap on a button, or
// within 0.7 of any other: who taps a speech away, or beside a popup, often taps once more. Behind a window that has
// closed since, they begin anew. What still waits for its pictures takes no tap, nor does what it will cover.
class Ui {
 public:
  explicit Ui(World& world);
  ~Ui();

  bool isEnabled = true;     // false: pointers reach nothing
  float dragThreshold = 20;  // pixels that a finger may move and still tap

  // Everything at a point of the screen that takes touches, topmost first.
  std::vector<UiHit> HitsAt(Vec2 position) const;
  // Whether the pointer is over the user interface. What lies behind should leave it alone then.
  bool IsPointerOver() const;
  // Taps a chosen object, as if nothing covered it: the nearest IPointerClick at or above it hears. False: there is
  // none.
  bool Tap(Object& object, Vec2 position = {});
  // Whether somebody hears of a tap right now: then what he opens is the player's own doing. Whoever finds out by
  // himself what a finger has tapped lets it hear within Answer.
  bool IsAnswering() const { return isAnswering; }
  void Answer(const std::function<void()>& tap);
  // Wraps work for later. If a tap has led to it, IsAnswering() is true for it, too.
  std::function<void()> Later(std::function<void()> work);
  // For a window that has gone: whoever taps on there has hardly seen yet what it has covered.
  void Uncover();

  std::shared_ptr<Font> defaultFont;  // of texts that name none
  // Looks up <sprite name="..."> in texts. Null as long as it is not loaded: the text asks again.
  std::function<std::shared_ptr<Sprite>(const std::string& name)> findSprite;

  // The control that keys and typed text go to.
  void Focus(Component* control);
  Component* Focused() const { return focused.Get(); }

 private:
  friend class Canvas;
  struct Press;
  struct QuickTap {
    Vec2 place;
    int met = 0;       // see MeantAt
    double pause = 0;  // seconds in which the next one there means the same
    double at = -1e9;  // by Clock::seen: when it was lifted, or put down if nobody has heard of it
  };
  void HandleInput();
  bool Aim(Pointer& pointer) const;
  int MeantAt(Vec2 position) const;
  bool ComesTooSoon(Vec2 position) const;
  bool IsUnseen(Vec2 position) const;
  void Began(const Touch& touch);
  void Moved(Press& press);
  bool IsClick(const Press& press) const;
  void Click(const Object* handler, const Pointer& pointer);
  void Ended(Press& press, bool cancelled);

  World& world;
  std::vector<Canvas*> canvases;
  std::vector<std::unique_ptr<Press>> presses;
  bool isAnswering = false;
  QuickTap lastTap;
  Ref<Component> focused;
  std::vector<Subscription> subscriptions;
};

}  // namespace lumora
