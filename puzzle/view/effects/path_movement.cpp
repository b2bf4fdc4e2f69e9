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
  startEvent.Fire();
  GetWorld()
      .Use<Tweens>()
      .Call(StartDelay, [=, this] { Fly(startPosition, targetPosition, ignoreAxis, onStart, onComplete); })
      .Unscaled()
      .LivesWith(*this);
}

std::vector<Vec3> PathMovementView::CalculatePath(Vec3 start, Vec3 target) const {
  const float distance = (target - start).Length();
  return {start, Lerp(start, target, 0.5f) - Vec3(0, distance * porabolaCoef), target};
}

void PathMovementView::Fly(Vec3 start, Vec3 target, Axis keptAxis, Call onStart, Call onComplete) {
  const Ref<Object> flying = MoveObject;
  if (keptAxis == Axis::x) target.x = start.x;
  if (keptAxis == Axis::y) target.y = start.y;
  if (keptAxis == Axis::z) target.z = start.z;
  const auto arrive = [=, this] {
    finishEvent.Fire();
    if (onComplete) onComplete();
  };
  // Whoever waits for the arrival must hear of it, even when there is nothing left that could fly.
  if (!flying) return arrive();

  flying->SetPosition(start);
  const Vec3 startScale = flying->LocalScale();
  const float wayLength = (target - start).Length();
  const auto grow = [=, this] {
    if (!flying || scaleCurve.keys.empty()) return;
    const float left = (target - flying->Position()).Length();
    flying->SetLocalScale(startScale * scaleCurve.At(wayLength > 0 ? (wayLength - left) / wayLength : 1));
  };
  const std::vector<Vec3> path = CalculatePath(start, target);
  flyTween = tween::Path(*flying, path, tween::PathLength(path) / (speed > 0 ? speed : SlowFlight))
                 .With(movemantEase)
                 .OnStart(onStart)
                 .OnUpdate(grow)
                 .OnComplete([=] {
                   if (flying) flying->SetLocalScale(startScale);
                   arrive();
                 });
}

void PathMovementView::Finish() { Tween(flyTween).Kill(true); }

}  // namespace lumora
