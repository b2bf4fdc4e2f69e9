#include "framework/views/move_along_curve.h"

#include <cfloat>
#include <memory>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"

namespace lumora {
namespace {

bool Trigger(const Ref<Animator>& animator, const std::string& trigger) {
  if (trigger.empty()) {
    ZemblaLogger::LogError("No trigger name was specified");
    return false;
  }
  if (animator) animator->SetTrigger(trigger);
  return animator.Get();
}

// Looks anew each time: counters come and go with their screens.
template <class T>
T* FindEnd(World& world, std::string T::*name, const std::string& wanted, const std::string& what) {
  bool any = false;
  for (T* found : world.All<T>()) {
    if (!found->IsWorking()) continue;
    if (found->*name == wanted) return found;
    any = true;
  }
  ZemblaLogger::LogError(any ? "No " + what + " was found" : "No " + what + "s were specified");
  return nullptr;
}

// Where the other one seems to be: one of them may lie on the screen, and the other in the world.
Vec3 SeenFrom(const Object& one, const Object& other) {
  const Canvas *const here = Canvas::Topmost(one), *const there = Canvas::Topmost(other);
  return here && there && here != there ? here->FromScreen(there->ToScreen(other.Position())) : other.Position();
}

Vec3 Each(Vec3 a, Vec3 b, float (*combine)(float, float)) {
  return {combine(a.x, b.x), combine(a.y, b.y), combine(a.z, b.z)};
}

}  // namespace

void MoveAlongCurveSource::Describe(Fields& fields) {
  fields("SourceName", SourceName);
  fields("useAnimation", useAnimation);
  fields("sourceAnimator", sourceAnimator);
  fields("triggerName", triggerName);
}

void MoveAlongCurveSource::Depart() {
  if (useAnimation) Trigger(sourceAnimator, triggerName);
}

void MoveAlongCurveDestination::Describe(Fields& fields) {
  fields("DestinationName", DestinationName);
  fields("useAnimation", useAnimation);
  fields("destinationAnimator", destinationAnimator);
  fields("triggerName", triggerName);
  fields.Operation("OnCollectedAnimationComplete", &MoveAlongCurveDestination::OnCollectedAnimationComplete);
}

void MoveAlongCurveDestination::CheckContent(ContentCheck& check) const {
  if (useAnimation) check.MustCall(*this, "OnCollectedAnimationComplete");
}

void MoveAlongCurveDestination::Arrive(Callback onComplete) {
  if (useAnimation && Trigger(destinationAnimator, triggerName)) {
    onAnimationComplete = std::move(onComplete);
  } else {
    Call(onComplete);
  }
}

void MoveAlongCurveDestination::OnCollectedAnimationComplete() { Call(std::exchange(onAnimationComplete, {})); }

void MoveAlongCurveAnimation::Describe(Fields& fields) {
  fields("movementAnimationDelay", movementAnimationDelay);
  fields("movementAnimationDuration", movementAnimationDuration);
  fields("movementCurve", movementCurve);
  fields("movementCurveStrength", movementCurveStrength);
  fields("scale", scale);
  fields("sourceName", sourceName);
  fields("destinationName", destinationName);
}

bool MoveAlongCurveAnimation::StartAnimation(Object& icon, Callback onComplete, Callback onArrived) {
  auto* const source = FindEnd(GetWorld(), &MoveAlongCurveSource::SourceName, sourceName, "source");
  auto* const destination =
      FindEnd(GetWorld(), &MoveAlongCurveDestination::DestinationName, destinationName, "destination");
  if (!source || !destination) return false;
  Run([=, this, icon = Ref(icon), source = Ref(*source), destination = Ref(*destination)] {
    return Fly(icon, source, destination, onComplete, onArrived);
  });
  return true;
}

void MoveAlongCurveAnimation::CheckSourceWithin(const Object& top, ContentCheck& check) const {
  for (const auto* source : top.All<MoveAlongCurveSource>(Include::Inactive))
    if (source->SourceName == sourceName) return;
  check.Refuse(*this, "there is no source \"" + sourceName + "\" here");
}

Vec3 SidewaysBy(const Curve& curve, float share, float strength, Vec3 way) {
  return curve.keys.size() < 2 ? Vec3() : Vec3(way.y, -way.x) * (curve.At(share) * strength);
}

Routine MoveAlongCurveAnimation::Fly(Ref<Object> icon, Ref<MoveAlongCurveSource> source,
                                     Ref<MoveAlongCurveDestination> destination, Callback onComplete,
                                     Callback onArrived) {
  const Ref<Object> parent = icon->Parent();
  const Vec3 home = icon->Position();
  if (movementAnimationDelay > 0) co_await Seconds(movementAnimationDelay);
  // It may still be growing out of nothing.
  for (int i = 0; i < 100 && icon && (icon->LocalScale().x < FLT_MIN || icon->WorldScale().y < FLT_MIN); ++i)
    co_await NextFrame();
  if (!icon || !source || !destination) co_return;

  source->Depart();
  icon->SetActive(true);
  const Vec3 homeScale = icon->LocalScale();
  const auto divide = [](float a, float b) { return b == 0 ? a : a / b; };
  const Vec3 ratio = Each(icon->WorldScale(), homeScale, divide);
  Canvas* const canvas = Canvas::Nearest(source->Owner());
  icon->SetParent(canvas ? &canvas->Owner() : nullptr, Placement::World);
  const Vec3 startScale = Each(icon->WorldScale(), ratio, divide);

  for (float passed = 0; passed < movementAnimationDuration; co_await NextFrame()) {
    if (!icon || !source || !destination) co_return;
    passed += static_cast<float>(GetWorld().clock.delta);
    const float share = Clamp01(passed / movementAnimationDuration);
    const Vec3 start = source->Owner().Position(), end = SeenFrom(source->Owner(), destination->Owner());
    icon->SetPosition(Lerp(start, end, share) + SidewaysBy(movementCurve, share, movementCurveStrength, start - end));
    icon->SetLocalScale(Lerp(startScale, scale, share));
  }
  if (!icon || !destination) co_return;

  icon->SetActive(false);
  icon->SetParent(parent.Get());
  icon->SetPosition(home);
  icon->SetLocalScale(homeScale);
  const auto complete = std::make_shared<bool>(false);
  destination->Arrive([complete] { *complete = true; });
  Call(onArrived);
  const auto isComplete = [complete] { return *complete; };
  co_await Done(isComplete);
  Call(onComplete);
}

}  // namespace lumora
