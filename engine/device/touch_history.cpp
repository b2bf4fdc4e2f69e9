/*
 * Remembers where recent fingers went down, when they last moved and which tap of a series each
 * was. Look runs in the input phase, after Input's snapshot: it drops old traces, then starts or
 * refreshes those of the current touches. The queries only read these traces against the frame's
 * time.
 */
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
  const double now = world.clock.seen;
  // A lifted finger is no longer seen, but its trace stays for up to 0.3 seconds so that the next
  // tap can count on from it.
  std::erase_if(traces, [now](const Trace& trace) { return now - trace.seenAt > PauseBetweenTaps; });
  for (const Touch& touch : world.Use<Input>().Touches()) {
    if (touch.phase != TouchPhase::Still) lastTouch = now;
    if (touch.phase == TouchPhase::Began) {
      // In front, so that Find meets it before an older trace of the same finger.
      traces.insert(traces.begin(), {touch.finger, touch.position, CountTap(touch.position), now, now});
      continue;
    }
    const auto trace = std::ranges::find(traces, touch.finger, &Trace::finger);
    if (trace == traces.end()) continue;
    if (touch.moved != Vec2()) trace->changedAt = now;
    trace->seenAt = now;
  }
}

// With a density of 320 the reach is 80: a tap 50 away from a trace of count 1 gets 2, one 90 away
// gets 1.
int TouchHistory::CountTap(Vec2 position) const {
  const float reach = InchesBetweenTaps * Device::Current().screenDensity;
  for (const Trace& trace : traces)  // whoever still touches has been seen in this frame
    if (trace.seenAt < world.clock.seen && (trace.position - position).Length() <= reach) return trace.tapCount + 1;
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
  return trace ? world.clock.seen - trace->changedAt : 0;
}

double TouchHistory::SecondsWithoutTouch() const { return world.clock.seen - lastTouch; }

}  // namespace lumora
