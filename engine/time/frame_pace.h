#pragma once
#include <chrono>
#include <memory>

namespace lumora {

class World;

// Runs a world by the clock, for who plays it: sixty frames a second. A frame always gets the time that has really
// passed.
//   FramePace& pace = world.Use<FramePace>();
//   while (!world.IsQuitting()) pace.Step();
class FramePace {
 public:
  static constexpr double FrameTime = 1.0 / 60;  // seconds

  explicit FramePace(World& world) : world(world) {}

  void Step();                 // one frame, then the wait until the next one is due
  void Begin() { last = {}; }  // anew, when somebody else has stepped the world meanwhile

  // For a screen that covers everything while work goes on behind it, step by step. As long as somebody holds this,
  // frames come one after the other, and at most sixty of them a second are drawn.
  [[nodiscard]] std::shared_ptr<const void> Hurry() const { return hurry; }
  bool IsHurried() const { return hurry.use_count() > 1; }
  bool IsDrawn() const { return isDrawn; }  // this frame

 private:
  // Goes on while the machine sleeps, which the standard's steady clock does not.
  struct Clock : std::chrono::steady_clock {
    using time_point = std::chrono::time_point<Clock>;
    static time_point now();
  };

  World& world;
  const std::shared_ptr<const void> hurry = std::make_shared<char>();
  Clock::time_point last, nextDrawn;
  bool isDrawn = true;
};

}  // namespace lumora
