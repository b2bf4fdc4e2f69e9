#include "sdk/monitoring/opening/debug_gestures.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/device/device.h"
#include "engine/device/held_keys.h"
#include "engine/device/touch_history.h"
#include "engine/objects/world.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

constexpr const char* SwipeNames[] = {"Up", "Down", "Left", "Right"};

SwipeGestureType DirectionOf(Vec2 way) {
  if (std::abs(way.x) > std::abs(way.y)) return way.x > 0 ? SwipeGestureType::Right : SwipeGestureType::Left;
  return way.y > 0 ? SwipeGestureType::Up : SwipeGestureType::Down;
}

SwipeGestureType SwipeOf(GestureType gestureType) {
  switch (gestureType) {
    case GestureType::SwipeUp:
      return SwipeGestureType::Up;
    case GestureType::SwipeDown:
      return SwipeGestureType::Down;
    case GestureType::SwipeLeft:
      return SwipeGestureType::Left;
    case GestureType::SwipeRight:
      return SwipeGestureType::Right;
  }
  throw std::out_of_range("gestureType");
}

std::vector<std::unique_ptr<GestureDetector>> SwipesOf(World& world, const std::vector<GestureType>& gestures) {
  std::vector<std::unique_ptr<GestureDetector>> detectors;
  for (const GestureType gesture : gestures)
    detectors.push_back(std::make_unique<SwipeGestureDetector>(world, SwipeOf(gesture)));
  return detectors;
}

}  // namespace

GestureDetector::GestureDetector(World& world, std::string id) : Id(std::move(id)), world(world) {
  world.Use<TouchHistory>();  // it watches from now on
}

SwipeGestureDetector::SwipeGestureDetector(World& world, SwipeGestureType targetType)
    : GestureDetector(world, std::string("swipe:") + SwipeNames[static_cast<int>(targetType)]),
      targetType(targetType) {}

bool SwipeGestureDetector::Read() {
  const std::vector<Touch>& touches = world.Use<Input>().Touches();
  const auto& history = world.Use<TouchHistory>();
  if (touches.size() != 1 || history.RestingTime(touches[0].finger) > SWIPE_DELAY_RESET_TIME) return isDown = false;
  const Touch& touch = touches[0];
  if (touch.phase == TouchPhase::Began) {
    isDown = true;
    start = touch.position;
  }
  if (!isDown || touch.phase != TouchPhase::Ended) return false;
  isDown = false;
  const Vec2 way = touch.position - start;
  return way.Length() >= MIN_SWIPE_DISTANCE * Device::Current().screenDensity && DirectionOf(way) == targetType;
}

TapGestureDetector::TapGestureDetector(World& world, int fingerCount, int targetTapCount)
    : GestureDetector(world, "fingerCount" + std::to_string(fingerCount) + "tapCount" + std::to_string(targetTapCount)),
      fingerCount(std::max(1, fingerCount)),
      targetTapCount(std::max(1, targetTapCount)) {}

bool TapGestureDetector::Read() {
  const std::vector<Touch>& touches = world.Use<Input>().Touches();
  const auto& history = world.Use<TouchHistory>();
  return touches.size() >= fingerCount && std::ranges::all_of(touches, [&](const Touch& touch) {
           return history.TapCount(touch.finger) == targetTapCount;
         });
}

GesturesSequence::GesturesSequence(World& world, std::vector<std::unique_ptr<GestureDetector>> detectors)
    : world(world), gestureDetectors(std::move(detectors)) {}

void GesturesSequence::Reset() {
  time = 0;
  currentDetector = 0;
  for (const auto& detector : gestureDetectors) detector->Reset();
}

bool GesturesSequence::CheckSequenceComplete() {
  if (gestureDetectors.empty()) return false;
  if (currentDetector == gestureDetectors.size()) return true;
  if (currentDetector > 0) time += world.clock.delta;
  if (time > SEQUENCE_RESET_TIME) Reset();
  if (!gestureDetectors[currentDetector]->Read()) return false;
  time = 0;
  return ++currentDetector == gestureDetectors.size();
}

MobileDebugGesture::MobileDebugGesture(World& world, const std::vector<GestureType>& gestures)
    : sequence(world, SwipesOf(world, gestures)) {}

bool MobileDebugGesture::Check() {
  if (!sequence.CheckSequenceComplete()) return false;
  sequence.Reset();
  return true;
}

StandaloneDebugGesture::StandaloneDebugGesture(World& world, const std::vector<Key>& keys) : world(world) {
  for (const Key key : keys) kpArray.push_back({key});
}

bool StandaloneDebugGesture::KeyProcess::Update(const HeldKeys& keys) {
  const bool isHeld = keys.IsHeld(key);
  isPressed = isHeld && (isPressed || !wasHeld);
  wasHeld = isHeld;
  return isPressed;
}

bool StandaloneDebugGesture::Check() {
  bool isComplete = true;
  for (KeyProcess& key : kpArray) isComplete &= key.Update(world.Use<HeldKeys>());
  if (isComplete)
    for (KeyProcess& key : kpArray) key.isPressed = false;
  return isComplete;
}

}  // namespace lumora
