#include "framework/popups/animated_popup.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "engine/time/tween.h"
#include "engine/widgets/canvas.h"
#include "engine/widgets/pointer.h"
#include "framework/contracts/services.h"

namespace lumora {

void AnimatedPopup::Describe(Fields& fields) {
  BasePopup::Describe(fields);
  fields("window", window);
  fields("openSeconds", openSeconds);
  fields("closeSeconds", closeSeconds);
}

void AnimatedPopup::Open() {
  isClosing = false;
  loadingStarts.End();
  if (window) {
    auto& group = window->GetOrAdd<CanvasGroup>();
    group.interactable = true;
    group.alpha = 0;
    window->SetLocalScale({0.7f, 0.7f, 1});
    tween::Fade(group, 1, openSeconds / 2).Opening();
    tween::Scale(*window, 1, openSeconds).With(Ease::OutBack).Opening();
  }
  BasePopup::Open();
}

void AnimatedPopup::Close() {
  if (std::exchange(isClosing, true)) return;
  if (!window) return BasePopup::Close();
  Tweens& tweens = GetWorld().Use<Tweens>();
  auto& group = window->GetOrAdd<CanvasGroup>();
  group.interactable = false;
  tweens.Kill(*window);
  tweens.Kill(group);
  tween::Fade(group, 0, closeSeconds).Unscaled();
  tween::Scale(*window, 0.8f, closeSeconds).With(Ease::InQuad).Unscaled();
  const auto close = GetWorld().Use<Ui>().Later([this] { BasePopup::Close(); });
  tweens.Call(closeSeconds, close).LivesWith(*this).Unscaled();
}

void AnimatedPopup::Hide() {
  BasePopup::Hide();
  const bool staysOpen = !OnHide.bound.calls.empty();
  if (!staysOpen) Close();
}

void AnimatedPopup::CheckContent(ContentCheck& check) const { check.MustCall(*this, "Close"); }

void AnimatedPopup::CloseBehindLoadingScreen(SignalBus& signals) {
  loadingStarts = signals.On<OnLoadingStartedSignal>([this](const OnLoadingStartedSignal&) {
    loadingStarts.End();
    BasePopup::Close();
  });
}

}  // namespace lumora
