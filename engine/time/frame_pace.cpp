#include "engine/time/frame_pace.h"

#include <algorithm>
#include <ctime>
#include <thread>

#include "engine/objects/world.h"

namespace lumora {

FramePace::Clock::time_point FramePace::Clock::now() {
  timespec time;
  clock_gettime(CLOCK_BOOTTIME, &time);
  return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
}

void FramePace::Step() {
  using Seconds = std::chrono::duration<double>;
  constexpr auto BetweenPictures = std::chrono::duration_cast<Clock::duration>(Seconds(FrameTime));
  // Some steps wait for a server: asking more often would only heat the device.
  constexpr Clock::duration ShortestFrame = std::chrono::milliseconds(1);

  const Clock::time_point now = Clock::now();
  const double passed = last == Clock::time_point() ? FrameTime : Seconds(now - last).count();
  last = now;
  isDrawn = !IsHurried() || now >= nextDrawn;
  world.Step(passed);
  const Clock::time_point end = Clock::now();
  if (isDrawn) nextDrawn = std::max(now + BetweenPictures, end + (end - now));  // slow drawing takes half of the time
  isDrawn = true;                                                               // whoever draws between two frames
  std::this_thread::sleep_until(now + (IsHurried() ? ShortestFrame : BetweenPictures));
}

}  // namespace lumora
