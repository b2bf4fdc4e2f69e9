#include "puzzle/view/effects/path_movement.h"

#include "engine/objects/world.h"

namespace lumora {
namespace {
constexpr float SlowFlight = 5;  // of those without a speed of their own: they must arrive, too
}

void PathMovementView::Describe(Fields& fields) {
  fields("moveObject", MoveObject);
  fields("startDelay", StartDelay);
  fields("scaleCurve", scaleCurve);
  fields("speed", speed);
  fields("porabolaCoef", porabolaCoef);
  fields("movemantEase", movemantEase);
  fields("startPositionObj", startPositionObj);
  fields("targetPositionObj", targetPositionObj);
  fields("ignoreAxis", ignoreAxis);
  fields("startEvent", startEvent);
  fields("finishEvent", finishEvent);
  fields.Operation<PathMovementView, void>("Move", &PathMovementView::Move);
  fields.Operation("Finish", &PathMovementView::Finish);
}

void PathMovementView::Move() {
  if (!MoveObject || !startPositionObj || !targetPositionObj) return;
  Move(startPositionObj->Position(), targetPositionObj->Position(), ignoreAxis);
}

void PathMovementView::Move(Object& moveObject, Vec3 startPosition, Vec3 targetPosition, Axis ignoreAxis, Call onStart,
                            Call onComplete) {
  MoveObject = moveObject;
  Move(startPosition, targetPosition, ignoreAxis, std::move(onStart), std::move(onComplete));
}

void PathMovementView::Move(Vec3 startPosition, Vec3 targetPosition, Axis ignoreAxis, Call onStart, Call onComplete) {
  if (ignoreAxis == Axis::x) targetPosition.x = startPosition.x;
  if (ignoreAxis == Axis::y) targetPosition.y = startPosition.y;
  if (ignoreAxis == Axis::z) targetPosition.z = startPosition.z;
  std::vector<Vec3> path = CalculatePath(startPosition, targetPosition);
  const double seconds = tween::PathLength(path) / (speed > 0 ? speed : SlowFlight);
  if (const Object* space = MoveObject ? MoveObject->Parent() : nullptr)
    for (Vec3& point : path) point = space->ToLocal(point);
  startEvent.Fire();
  if (StartDelay <= 0) return Fly(path, seconds, onStart, onComplete);  // or its first frame would show it elsewhere
  GetWorld()
      .Use<Tweens>()
      .Call(StartDelay, [=, this] { Fly(path, seconds, onStart, onComplete); })
      .Unscaled()
      .LivesWith(*this);
}

std::vector<Vec3> PathMovementView::CalculatePath(Vec3 start, Vec3 target) const {
  const float distance = (target - start).Length();
  return {start, Lerp(start, target, 0.5f) - Vec3(0, distance * porabolaCoef), target};
}

void PathMovementView::Fly(const std::vector<Vec3>& path, double seconds, Call onStart, Call onComplete) {
  const Ref<Object> flying = MoveObject;
  const auto arrive = [=, this] {
    finishEvent.Fire();
    if (onComplete) onComplete();
  };
  // Whoever waits for the arrival must hear of it, even when there is nothing left that could fly.
  if (!flying) return arrive();

  flying->SetLocalPosition(path.front());
  const Vec3 startScale = flying->LocalScale(), target = path.back();
  const float wayLength = (target - path.front()).Length();
  const auto grow = [=, this] {
    if (!flying || scaleCurve.keys.empty()) return;
    const float left = (target - flying->LocalPosition()).Length();
    flying->SetLocalScale(startScale * scaleCurve.At(wayLength > 0 ? (wayLength - left) / wayLength : 1));
  };
  flyTween = tween::Path(*flying, path, seconds).With(movemantEase).OnStart(onStart).OnUpdate(grow).OnComplete([=] {
    if (flying) flying->SetLocalScale(startScale);
    arrive();
  });
  grow();
}

void PathMovementView::Finish() { Tween(flyTween).Kill(true); }

}  // namespace lumora
