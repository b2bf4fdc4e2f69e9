#pragma once
#include <functional>
#include <vector>

#include "engine/objects/bound_event.h"
#include "engine/time/tween.h"

namespace lumora {

// Flies an object along a curved path at a steady speed, and grows or shrinks it on the way. The path belongs to the
// parent of what flies: when that moves or grows meanwhile, so does the path.
class PathMovementView final : public Component {
 public:
  enum class Axis { none, x, y, z };
  using Call = std::function<void()>;

  Ref<Object> MoveObject;  // what flies
  float StartDelay = 0;    // seconds of real time

  // From one of its two objects to the other.
  void Move();
  // Keeps the coordinate on one axis: with z the flight stays in the plane of the board.
  void Move(Vec3 startPosition, Vec3 targetPosition, Axis ignoreAxis = Axis::z, Call onStart = {},
            Call onComplete = {});
  void Move(Object& moveObject, Vec3 startPosition, Vec3 targetPosition, Axis ignoreAxis = Axis::z, Call onStart = {},
            Call onComplete = {});
  // Puts it on the target at once; everything that belongs to the arrival happens. Nothing before the flight began.
  void Finish();

  std::vector<Vec3> CalculatePath(Vec3 startPosition, Vec3 targetPosition) const;

  void Describe(Fields& fields) override;

 private:
  void Fly(const std::vector<Vec3>& path, double seconds, Call onStart, Call onComplete);

  Curve scaleCurve;           // size over the way from 0 to 1; without keys it stays the same
  float speed = 100;          // units of the world a second
  float porabolaCoef = 0.1f;  // how far the path sags, as a share of its length
  Ease movemantEase = Ease::Linear;
  Ref<Object> startPositionObj, targetPositionObj;
  Axis ignoreAxis = Axis::none;
  BoundEvent<> startEvent, finishEvent;
  Tween flyTween;
};

template <>
inline constexpr std::string_view EnumNames<PathMovementView::Axis>[] = {"none", "x", "y", "z"};

}  // namespace lumora
