/*
 * Queues what the back end reports and turns it into one snapshot per frame. Public calls append
 * closures to the queue; NextFrame, which the world runs in its input phase, clears what lasts a
 * single frame and then plays the queue from the front. A closure that returns false stays there
 * and holds back all that follows, so order survives when events need several frames. Ignore is
 * the exception: it changes the snapshot at once.
 */
#include "engine/device/input.h"

#include <algorithm>

#include "engine/objects/world.h"

namespace lumora {

// The clock is kept by reference, so the world must outlive this object.
Input::Input(World& world) : clock(world.clock), frames(world.On(Phase::Input, [this] { NextFrame(); })) {}

void Input::NextFrame() {
  // This has to come before the queue is played: Set refuses a button whose change is still
  // showing.
  for (Button& button : buttons) button.wentDown = button.wentUp = false;
  // An ended touch has had its one frame. The comparison relies on Ended and Cancelled being the
  // last values of TouchPhase.
  std::erase_if(touches, [](const Touch& touch) { return touch.phase >= TouchPhase::Ended; });
  for (Touch& touch : touches) {
    touch.phase = TouchPhase::Still;
    touch.moved = {};
  }
  keys.fill(false);
  typed.clear();
  scroll = {};
  while (!reports.empty() && reports.front()()) reports.pop_front();
}

// The press and the release of a button never show in the same frame.
bool Input::Set(PointerButton which, bool down) {
  Button& button = buttons[static_cast<size_t>(which)];
  // A release without a press counts as done; otherwise it would show a WentUp that nobody can
  // match.
  if (!down && !button.down) return true;
  if (button.wentDown || button.wentUp) return false;
  button.down = down;
  (down ? button.wentDown : button.wentUp) = true;
  return true;
}

// The pointer leads into the vector, so it holds until a touch is added or erased.
Touch* Input::FindTouch(int finger) {
  const auto found = std::ranges::find(touches, finger, &Touch::finger);
  return found == touches.end() ? nullptr : &*found;
}

// On a slow device quick thumbs are ahead of the frames. What shows too late would press what they have not seen.
bool Input::BeginTouch(int finger, Vec2 at, double reported) {
  constexpr double Patience = 0.5;  // seconds
  ignored.erase(finger);
  // True means done, so a late touch is dropped: reported at 10.0 and played at 10.6, it never
  // begins. Its moves and its release then find no touch and vanish, too.
  if (clock.seen - reported > Patience) return true;
  // A second report for a finger that is still down is swallowed. If the finger ended in this
  // frame, the new touch waits until NextFrame has removed the old one.
  if (const Touch* known = FindTouch(finger)) return known->phase < TouchPhase::Ended;
  // Set comes last because it changes the button; a touch that has to wait must leave no trace.
  if (HasKeys() || !Set(PointerButton::Primary, true)) return false;
  pointerFinger = finger;
  position = at;
  touches.push_back({finger, TouchPhase::Began, at, {}});
  return true;
}

bool Input::DragTouch(int finger, Vec2 to) {
  Touch* touch = FindTouch(finger);
  if (!touch) return NoticeDrag(finger, to);
  // A touch that began in this frame shows where it began, and its moves wait. Later moves within
  // one frame add up: from 1 to 2 to 5 gives moved 4.
  if (touch->phase != TouchPhase::Still && touch->phase != TouchPhase::Moved) return false;
  touch->phase = TouchPhase::Moved;
  touch->moved += to - touch->position;
  touch->position = to;
  if (finger == pointerFinger) position = to;
  return true;
}

bool Input::NoticeDrag(int finger, Vec2 to) {
  const auto found = ignored.find(finger);
  if (found == ignored.end()) return true;
  // The pointer follows the finger even while its touch is ignored.
  if (finger == pointerFinger) position = to;
  const auto [from, pixels] = found->second;
  if ((to - from).Length() <= pixels) return true;
  // The current time is passed, so this touch is never too old. BeginTouch forgets the ignored
  // entry even when it refuses, so the entry is put back for the next try.
  if (!BeginTouch(finger, to, clock.seen)) {
    ignored[finger] = {from, pixels};
    return false;
  }
  touches.back().moved = to - from;
  buttons[static_cast<size_t>(PointerButton::Primary)].wentDown = false;  // it was put down long ago
  return true;
}

bool Input::EndTouch(int finger, TouchPhase phase) {
  ignored.erase(finger);
  Touch* touch = FindTouch(finger);
  if (!touch || touch->phase >= TouchPhase::Ended) return true;
  // A touch shows as Began for a whole frame before it may end.
  if (touch->phase == TouchPhase::Began) return false;
  // Another finger that lifts leaves the button as it is, since the button follows the pointer's
  // finger.
  if (finger == pointerFinger && !Set(PointerButton::Primary, false)) return false;
  touch->phase = phase;
  return true;
}

void Input::Ignore(int finger, float pixels) {
  if (const Touch* touch = FindTouch(finger)) ignored[finger] = {touch->position, pixels};
  std::erase_if(touches, [finger](const Touch& touch) { return touch.finger == finger; });
  // The button is reset rather than released, so no WentUp shows and nobody takes this for a tap.
  if (finger == pointerFinger) buttons[static_cast<size_t>(PointerButton::Primary)] = {};
}

void Input::MovePointer(Vec2 to) {
  reports.push_back([=, this] {
    for (const Button& button : buttons)
      if (button.wentDown || button.wentUp) return false;  // it happened where the pointer was
    // A pressed or ignored mouse moves as touch 0. While just a finger holds the button, the mouse
    // has no touch, and its move is dropped.
    if (IsDown() || FindTouch(MouseFinger) || ignored.contains(MouseFinger)) return DragTouch(MouseFinger, to);
    position = to;
    return true;
  });
}

void Input::Press(PointerButton button) {
  // The time is taken now, so that BeginTouch can tell how long the press has waited. The position
  // is read when the press is played, after the moves queued before it.
  reports.push_back([=, this, now = clock.seen] {
    return button == PointerButton::Primary ? BeginTouch(MouseFinger, position, now) : Set(button, true);
  });
}

void Input::Release(PointerButton button) {
  reports.push_back([=, this] {
    return button == PointerButton::Primary ? EndTouch(MouseFinger, TouchPhase::Ended) : Set(button, false);
  });
}

void Input::ScrollBy(Vec2 steps) {
  reports.push_back([=, this] {
    scroll += steps;
    return true;
  });
}

void Input::TouchDown(int finger, Vec2 at) {
  reports.push_back([=, this, now = clock.seen] { return BeginTouch(finger, at, now); });
}
void Input::TouchMove(int finger, Vec2 to) {
  reports.push_back([=, this] { return DragTouch(finger, to); });
}
void Input::TouchUp(int finger, Vec2 at) {
  // The last stretch is queued as a move, so a finger can show Ended and a distance in the same
  // frame.
  TouchMove(finger, at);
  reports.push_back([=, this] { return EndTouch(finger, TouchPhase::Ended); });
}
void Input::TouchCancel(int finger) {
  reports.push_back([=, this] { return EndTouch(finger, TouchPhase::Cancelled); });
}

// Keys and text keep their order: only one key shows in a frame, and no text after it. No touch does, either: it could
// take the keyboard from what they were meant for.
bool Input::HasKeys() const { return !typed.empty() || std::ranges::count(keys, true); }
void Input::PressKey(Key key) {
  reports.push_back([=, this] {
    if (HasKeys()) return false;
    // The assignment also yields the answer true, which takes the report off the queue.
    return keys[static_cast<size_t>(key)] = true;
  });
}
void Input::Type(std::string_view text) {
  // The text is copied because the report may run long after the caller's view is gone.
  reports.push_back([text = std::string(text), this] {
    // Texts may join in one frame; a key that shows makes them wait.
    if (std::ranges::count(keys, true)) return false;
    typed += text;
    return true;
  });
}

}  // namespace lumora
