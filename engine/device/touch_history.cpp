#include "engine/device/touch_history.h"

#include <algorithm>

#include "engine/device/device.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr double PauseBetweenTaps = 0.3;  // seconds, at most
constexpr float InchesBetweenTaps = 0.25f;

}  // namespace

TouchHistory::TouchHistory(World& world) : world(world) {
  world.Use<Input>();  // its snapshot comes first
  looking = world.On(Phase::Input, [this] { Look(); });
}

void TouchHistory::Look() {
  const double now = world.clock.real;
  std::erase_if(traces,
                [now](const Trace& trace) { return trace.endedAt >= 0 && now - trace.endedAt > PauseBetweenTaps; });
  for (const Touch& touch : world.Use<Input>().Touches()) {
    if (touch.phase != TouchPhase::Still) lastTouch = now;
    if (touch.phase == TouchPhase::Began) {
      traces.insert(traces.begin(), {touch.finger, touch.position, CountTap(touch.position), now, -1});
      continue;
    }
    const auto trace = std::ranges::find(traces, touch.finger, &Trace::finger);
    if (trace == traces.end()) continue;
    if (touch.moved != Vec2()) trace->changedAt = now;
    if (touch.phase >= TouchPhase::Ended) trace->endedAt = now;
  }
}

int TouchHistory::CountTap(Vec2 position) const {
  const float reach = InchesBetweenTaps * Device::Current().screenDensity;
  for (const Trace& trace : traces)
    if (trace.endedAt >= 0 && (trace.position - position).Length() <= reach) return trace.tapCount + 1;
  return 1;
}

const TouchHistory::Trace* TouchHistory::Find(int finger) const {
  const auto trace = std::ranges::find(traces, finger, &Trace::finger);
  return trace == traces.end() ? nullptr : &*trace;
}

int TouchHistory::TapCount(int finger) const {
  const Trace* trace = Find(finger);
  return trace ? trace->tapCount : 0;
}

double TouchHistory::RestingTime(int finger) const {
  const Trace* trace = Find(finger);
  return trace ? world.clock.real - trace->changedAt : 0;
}

double TouchHistory::SecondsWithoutTouch() const { return world.clock.real - lastTouch; }

}  // namespace lumora
