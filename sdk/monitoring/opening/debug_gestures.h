#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/device/input.h"

// Secret signs by which testers open the console. They look at the world's input once a frame.
namespace lumora {

class HeldKeys;
enum class GestureType;

class IDebugGesture {
 public:
  virtual ~IDebugGesture() = default;
  virtual bool Check() = 0;  // true once when it is complete
};

// One step of a sequence.
class GestureDetector {
 public:
  GestureDetector(World& world, std::string id);
  virtual ~GestureDetector() = default;
  const std::string Id;
  virtual void Reset() {}
  virtual bool Read() = 0;

 protected:
  World& world;
};

enum class SwipeGestureType { Up, Down, Left, Right };

// One finger that moves this way, at least a tenth of an inch, and never rests for more than a second.
class SwipeGestureDetector : public GestureDetector {
 public:
  static constexpr double SWIPE_DELAY_RESET_TIME = 1;
  static constexpr float MIN_SWIPE_DISTANCE = 0.1f;  // inches

  SwipeGestureDetector(World& world, SwipeGestureType targetType);
  void Reset() override { isDown = false; }
  bool Read() override;

 private:
  const SwipeGestureType targetType;
  bool isDown = false;
  Vec2 start;
};

// So many fingers that have each tapped so many times. Unused in this game.
class TapGestureDetector : public GestureDetector {
 public:
  TapGestureDetector(World& world, int fingerCount, int targetTapCount);
  bool Read() override;

 private:
  const size_t fingerCount;
  const int targetTapCount;
};

// Gestures one after the other, with a short time between them.
class GesturesSequence {
 public:
  static constexpr double SEQUENCE_RESET_TIME = 3;

  GesturesSequence(World& world, std::vector<std::unique_ptr<GestureDetector>> detectors);
  void Reset();
  bool CheckSequenceComplete();  // stays true until it is reset

 private:
  World& world;
  const std::vector<std::unique_ptr<GestureDetector>> gestureDetectors;
  size_t currentDetector = 0;
  double time = 0;
};

class MobileDebugGesture : public IDebugGesture {
 public:
  MobileDebugGesture(World& world, const std::vector<GestureType>& gestures);  // none: it is never complete
  bool Check() override;

 private:
  GesturesSequence sequence;
};

// Keys that are held down together. Unused in this game.
class StandaloneDebugGesture : public IDebugGesture {
 public:
  StandaloneDebugGesture(World& world, const std::vector<Key>& keys);
  bool Check() override;

 private:
  struct KeyProcess {
    Key key;
    bool isPressed = false, wasHeld = false;
    bool Update(const HeldKeys& keys);
  };
  World& world;
  std::vector<KeyProcess> kpArray;
};

}  // namespace lumora
