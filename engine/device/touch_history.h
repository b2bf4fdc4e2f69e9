#pragma once
#include <vector>

#include "engine/device/input.h"

namespace lumora {

// What the fingers did before this frame. It watches them from its first use on:
//
//   GetWorld().Use<TouchHistory>().TapCount(touch.finger)
class TouchHistory {
 public:
  explicit TouchHistory(World& world);

  int TapCount(int finger) const;        // 2 for the second of two quick taps at one place, and so on; 0: not down
  double RestingTime(int finger) const;  // seconds since it was put down or moved
  double SecondsWithoutTouch() const;    // since any finger was put down, moved or lifted

 private:
  struct Trace {
    int finger;
    Vec2 position;  // where it was put down
    int tapCount;
    double changedAt, seenAt;  // by Clock::seen: when it was put down or moved, and when it last touched
  };
  void Look();
  int CountTap(Vec2 position) const;
  const Trace* Find(int finger) const;

  World& world;
  std::vector<Trace> traces;
  double lastTouch = -1e9;
  Subscription looking;
};

}  // namespace lumora
