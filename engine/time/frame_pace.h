#pragma once
#include <memory>

namespace lumora {

class World;

// Tells when frames are due, by a clock that is handed in, in seconds. They are counted from when the last one was due
// and not from when it began: each begins a little late, and that would add up until the screen shows a picture twice.
class FrameBeat {
 public:
  int screenRate = 0;  // how many pictures the screen shows in a second; 0: unknown
  // Each frame shows for as many of them, so that all show equally long. Of the rates that allow this, the game takes
  // the next from sixty frames a second upwards: 72 on a screen with 144 pictures.
  int PicturesPerFrame() const;
  double BetweenFrames() const;

  double Begin(double now);  // returns the moment that this frame shows: when it was due, if it is in time
  double End(double now, double between);  // returns when the next one is due

 private:
  double due = 0, between = 0;
};

// Runs a world by the clock, for who plays it. Its frames get all the time that really passes, evenly as long as they
// are in time.
//   FramePace& pace = world.Use<FramePace>();
//   while (!world.IsQuitting()) pace.Step();
class FramePace {
 public:
  static constexpr double FrameTime = 1.0 / 60;  // seconds, where no screen says otherwise

  explicit FramePace(World& world) : world(world) {}

  FrameBeat beat;  // the window tells it about its screen

  void Step();                // one frame, then the wait until the next one is due
  void Begin() { last = 0; }  // anew, when somebody else has stepped the world meanwhile

  // For a screen that covers everything while work goes on behind it, step by step. As long as somebody holds this,
  // frames come one after the other, and at most sixty of them a second are drawn.
  [[nodiscard]] std::shared_ptr<const void> Hurry() const { return hurry; }
  bool IsHurried() const { return hurry.use_count() > 1; }
  bool IsDrawn() const { return isDrawn; }  // this frame

 private:
  World& world;
  const std::shared_ptr<const void> hurry = std::make_shared<char>();
  double last = 0, nextDrawn = 0;
  bool isDrawn = true;
};

}  // namespace lumora
