/*
 * Animates what lies over the map. The letterbox and the fade each run a routine that awaits
 * Progress, turns the share of time passed into heights or alpha, and then calls back; the sliding
 * rectangle counts its own time in Update.
 */
#include "story/ui/panels/screen_effects.h"

#include "engine/objects/world.h"
#include "engine/widgets/image.h"

namespace lumora {

// Adds the frame's time before showing, so the first frame already moves. With 1 second and frames
// of 0.25 it shows 0.25, 0.5, 0.75 and 1, and 1 once more at the end. With 0 seconds it shows 1
// without waiting for a frame. The clock is held by reference and must outlive the routine.
Routine Progress(const Clock& clock, float seconds, std::function<void(float)> show) {
  for (float time = 0; time < seconds;) {
    time += static_cast<float>(clock.delta);
    show(Clamp01(time / seconds));
    co_await NextFrame();
  }
  show(1);
}

void AnimatedPosition::Describe(Fields& fields) {
  fields("showPosition", showPosition);
  fields("hidePosition", hidePosition);
  fields("animationTime", animationTime);
  fields("show", show);
}

void AnimatedPosition::SetShow(bool shown) {
  // Asking again for the state it has does not restart a slide under way.
  if (std::exchange(show, shown) != shown) StartSlide();
}

void AnimatedPosition::StartSlide() {
  animate = true;
  currnetAnimationTime = 0;
  // Starts from the current place, so a slide that is turned round midway does not jump.
  startPosition = Owner().GetPlace().position;
}

void AnimatedPosition::Update() {
  if (!animate) return;
  currnetAnimationTime += static_cast<float>(GetWorld().clock.delta);
  animate = currnetAnimationTime < animationTime;
  // The last step uses exactly 1, which lands on the target and also avoids a division by an
  // animation time of 0.
  const float done = animate ? currnetAnimationTime / animationTime : 1;
  Owner().SetAnchoredPosition(Lerp(startPosition, show ? showPosition : hidePosition, done));
}

void LetterBoxView::Describe(Fields& fields) {
  fields("topBox", topBox);
  fields("bottomBox", bottomBox);
}

void LetterBoxView::Move(bool visible, float seconds, Callback onFinish) {
  // Otherwise two routines would write the heights of the same bars.
  transitionRoutine.Stop();
  transitionRoutine = Run([this, visible, seconds, onFinish]() -> Routine {
    const auto show = [this, visible](float done) { SetShare(visible ? done : 1 - done); };
    co_await Progress(GetWorld().clock, seconds, show);
    Call(onFinish);
  });
}

void LetterBoxView::SetShare(float share) {
  // Widths stay as they are. A size of (100, 200) and a share of 0.5 give heights of 50 and 100.
  topBox->SetSizeDelta({topBox->GetPlace().size.x, share * cinematicViewSize.x});
  bottomBox->SetSizeDelta({bottomBox->GetPlace().size.x, share * cinematicViewSize.y});
}

void ScreenFadeView::Describe(Fields& fields) { fields("fadeImage", fadeImage); }

void ScreenFadeView::OnCreate() { fadeImage->takesTouches = false; }

void ScreenFadeView::Initialize(const ScreenFadeActionModel& fade, Callback onHide) {
  // Must come first, because it still paints with the old fade's data and calls the old callback.
  CompleteFade();
  onHideCallback = std::move(onHide);
  Initialize(fade);
}

void ScreenFadeView::OnInitialize() {
  // isFading is set before the routine runs, since a fade of no time reaches CompleteFade within
  // Run.
  fadeImage->takesTouches = isFading = true;
  fadeRoutine.Stop();
  fadeRoutine = Run([this]() -> Routine {
    const auto paint = [this](float done) { Paint(done); };
    co_await Progress(GetWorld().clock, ContextData->FadeTimeInSeconds, paint);
    // Lets go of the handle first, so that CompleteFade does not stop the routine it is called
    // from.
    fadeRoutine = {};
    CompleteFade();
  });
}

void ScreenFadeView::Paint(float done) {
  fadeImage->color = ContextData->FadeColor;
  fadeImage->color.a = ContextData->FadeType == FadeType::FadeIn ? done : 1 - done;
}

void ScreenFadeView::CompleteFade() {
  if (!std::exchange(isFading, false)) return;
  fadeRoutine.Stop();
  Paint(1);
  fadeImage->takesTouches = ContextData->FadeType == FadeType::FadeIn;
  // The flag and the stored callback are cleared before the call, so the callback may start the
  // next fade.
  Call(std::exchange(onHideCallback, {}));
}

}  // namespace lumora
