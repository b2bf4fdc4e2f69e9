#include "engine/time/frame_pace.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <thread>

#include "engine/objects/world.h"

namespace lumora {

// Phones tell 59 for 59.94. A frame that is a little short waits for the screen, but one that is too long would miss a
// picture now and then. So an odd rate counts as the even one above it.
static int WholeRate(int screenRate) { return screenRate + screenRate % 2; }

int FrameBeat::PicturesPerFrame() const { return std::max(1, WholeRate(screenRate) / 60); }

double FrameBeat::BetweenFrames() const {
  if (screenRate <= 1) return FramePace::FrameTime;  // some systems say 1 when they don't know
  return static_cast<double>(PicturesPerFrame()) / WholeRate(screenRate);
}

double FrameBeat::Begin(double now) {
  if (now - due > between) due = now;
  return due;
}

double FrameBeat::End(double now, double between) {
  this->between = between;
  // What took too long is not caught up. So a swap that waits for the screen sets the beat, too.
  return due = std::max(due + between, now);
}

// Goes on while the machine sleeps, which the standard's steady clock does not.
static double SecondsSinceBoot() {
  timespec time;
  clock_gettime(CLOCK_BOOTTIME, &time);
  return static_cast<double>(time.tv_sec) + time.tv_nsec * 1e-9;
}

void FramePace::Step() {
  // Some steps wait for a server: asking more often would only heat the device.
  constexpr double ShortestFrame = 0.001;

  const double now = SecondsSinceBoot();
  const double shown = beat.Begin(now);
  const double passed = last ? shown - last : FrameTime;
  last = shown;
  isDrawn = !IsHurried() || now >= nextDrawn;
  world.Step(passed);
  const double end = SecondsSinceBoot();
  if (isDrawn) nextDrawn = std::max(now + FrameTime, end + (end - now));  // slow drawing takes half of the time
  isDrawn = true;                                                         // whoever draws between two frames
  const double next = beat.End(end, IsHurried() ? ShortestFrame : beat.BetweenFrames());
  std::this_thread::sleep_for(std::chrono::duration<double>(next - SecondsSinceBoot()));
}

}  // namespace lumora
