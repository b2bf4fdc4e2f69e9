#include "story/ui/decorations/controllers.h"

#include "engine/animation/animator.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "framework/module_frame/module.h"
#include "story/ui/decorations/ping_pongs.h"
#include "story/ui/decorations/sheen.h"

namespace lumora {
namespace {

template <class T>
void CollectUnlessListed(std::vector<Ref<T>>& list, const Object& top) {
  if (list.empty())
    for (T* found : top.All<T>(Include::Inactive)) list.emplace_back(found);
}

}  // namespace

void AnimatorPlaybackController::Describe(Fields& fields) {
  fields("PlaybackSpeed", PlaybackSpeed);
  fields("_animators", animators);
}

void AnimatorPlaybackController::Start() { CollectUnlessListed(animators, Owner()); }

void AnimatorPlaybackController::Update() {
  for (const Ref<Animator>& animator : animators)
    if (animator) animator->speed = PlaybackSpeed;
}

void PingPongPlaybackController::Describe(Fields& fields) {
  fields("playbackSpeedMultiplier", playbackSpeedMultiplier);
  fields("_pongs", pongs);
}

void PingPongPlaybackController::Start() { CollectUnlessListed(pongs, Owner()); }

void PingPongPlaybackController::Update() {
  for (const Ref<PingPong>& pong : pongs)
    if (pong) pong->speedMul = playbackSpeedMultiplier;
}

void AnimatorValueSetter::Describe(Fields& fields) {
  fields("animator", animator);
  fields("variable", variable);
  fields("value", value);
}

void AnimatorValueSetter::Enabled() {
  if (!animator) animator = Owner().Get<Animator>();
  Write();
}

void AnimatorValueSetter::Update() {
  if (std::exchange(cachedFloatValue, value) == value && static_cast<int>(value) != cachedValue) Write();
}

void AnimatorValueSetter::Write() {
  cachedValue = static_cast<int>(value);
  if (animator) animator->SetInt(variable, cachedValue);
}

void CameraToCanvas::Describe(Fields& fields) { fields("canvas", canvas); }

void CameraToCanvas::Start() {
  const auto apply = [this](auto&&...) {
    if (canvas && !canvas->camera) canvas->camera = Camera::Main(GetWorld());
  };
  Keep(GetWorld().Use<Scenes>().loaded.On(apply));
  apply();
}

void SelfDestroy::DestroyMe() { GetWorld().Destroy(Owner()); }
void SelfDestroy::Describe(Fields& fields) { fields.Operation("DestroyMe", &SelfDestroy::DestroyMe); }

void SelfDestroyTimed::Describe(Fields& fields) {
  SelfDestroy::Describe(fields);
  fields("countDownTime", countDownTime);
}

void SelfDestroyTimed::Update() {
  if (countDownTime <= 0) return;
  countDownTime -= static_cast<float>(GetWorld().clock.delta);
  if (countDownTime <= 0) DestroyMe();
}

void AddDecorationClasses(ModuleLibrary& library) {
  library.Add<ColorPingPong>();
  library.Add<ComboPingPong>();
  library.Add<RotateMe>();
  library.Add<RotatePingPong>();
  library.Add<ScalePingPong>();
  library.Add<ScalePingPongBubble>();
  library.Add<TranslatePingPong>();
  library.Add<TranslatePingPongLoop>();
  library.Add<AnimatorPlaybackController>();
  library.Add<PingPongPlaybackController>();
  library.Add<AnimatorValueSetter>();
  library.Add<CameraToCanvas>();
  library.Add<SelfDestroy>();
  library.Add<SelfDestroyTimed>();
  library.Add<scrollMaterialSheen>();
}

}  // namespace lumora
