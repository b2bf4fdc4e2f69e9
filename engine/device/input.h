#pragma once
#include <array>
#include <deque>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "engine/geometry/math.h"

namespace lumora {

class World;
struct Clock;

enum class PointerButton { Primary, Secondary, Middle };
enum class Key { Back, Enter, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, SelectAll, Copy, Paste, Count };
enum class TouchPhase { Began, Moved, Still, Ended, Cancelled };

struct Touch {
  int finger = 0;
  TouchPhase phase = TouchPhase::Began;
  Vec2 position;
  Vec2 moved;  // since the last frame; a quick finger does so in the frame in which it is lifted, too

  // Whether it is put down in this frame. Not if it only begins to show now, because it drags: see Input::Ignore.
  bool WentDown() const { return phase == TouchPhase::Began && moved == Vec2(); }
};

// What the player does with the screen and the keyboard: one snapshot per frame, taken when the frame begins. Positions
// are pixels from the lower left corner. The mouse and the finger that was put down last are one pointer, whatever
// other fingers rest on the glass: each presses the primary button, in a frame of its own. The pressed mouse shows as
// touch 0, so that code may follow either.
//
//   Input& input = GetWorld().Use<Input>();
//   if (input.WentDown()) Tap(input.Position());
class Input {
 public:
  explicit Input(World& world);

  // --- the snapshot
  Vec2 Position() const { return position; }  // of the pointer
  Vec2 Scroll() const { return scroll; }      // of the mouse wheel, in steps; up is positive
  bool IsDown(PointerButton button = PointerButton::Primary) const { return Of(button).down; }
  bool WentDown(PointerButton button = PointerButton::Primary) const { return Of(button).wentDown; }
  bool WentUp(PointerButton button = PointerButton::Primary) const { return Of(button).wentUp; }
  const std::vector<Touch>& Touches() const { return touches; }            // in the order in which they began
  bool WentDown(Key key) const { return keys[static_cast<size_t>(key)]; }  // repeats while it is held
  const std::string& Typed() const { return typed; }                       // text entered in this frame, UTF-8

  // --- what happens; shows in the next frame. Back ends and tests call these in the order of events. A tap that begins
  // and ends between two frames still shows as two frames. So taps may have to wait; after half a second they are lost.
  void MovePointer(Vec2 position);  // the mouse
  void Press(PointerButton button = PointerButton::Primary);
  void Release(PointerButton button = PointerButton::Primary);
  void ScrollBy(Vec2 steps);
  void TouchDown(int finger, Vec2 position);
  void TouchMove(int finger, Vec2 position);
  void TouchUp(int finger, Vec2 position);
  void TouchCancel(int finger);
  void PressKey(Key key);
  void Type(std::string_view text);

  // Nothing of this finger shows any more until it is put down anew, or has moved so many pixels: then it begins there,
  // already moving.
  void Ignore(int finger, float pixels);

  // Text entry: the back end shows a keyboard while this is on.
  bool wantsText = false;

 private:
  struct Button {
    bool down = false, wentDown = false, wentUp = false;
  };
  // Tells whether it could still show in this frame; if not, it waits for the next one together with all that follows.
  using Report = std::function<bool()>;

  const Button& Of(PointerButton button) const { return buttons[static_cast<size_t>(button)]; }
  void NextFrame();
  bool Set(PointerButton button, bool down);
  bool HasKeys() const;
  Touch* FindTouch(int finger);
  bool NoticeDrag(int finger, Vec2 to);
  bool BeginTouch(int finger, Vec2 at, double reported);
  bool DragTouch(int finger, Vec2 to);
  bool EndTouch(int finger, TouchPhase phase);

  static constexpr int MouseFinger = 0;
  const Clock& clock;
  std::deque<Report> reports;
  std::array<Button, 3> buttons;
  std::array<bool, static_cast<size_t>(Key::Count)> keys{};
  std::vector<Touch> touches;
  struct Ignored {
    Vec2 position;
    float pixels;
  };
  std::map<int, Ignored> ignored;  // by finger
  int pointerFinger = MouseFinger;
  std::string typed;
  Vec2 position, scroll;
  Subscription frames;
};

}  // namespace lumora
