#include "story/ui/text_show/text_views.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "engine/widgets/text.h"

namespace lumora {

void TextAnimation::Describe(Fields& fields) {
  fields("animationCurve", animationCurve);
  fields("animationTimeForCharacter", animationTimeForCharacter);
  fields("animationTimeBetweenCharacter", animationTimeBetweenCharacter);
  fields("minPointOffset", minPointOffset);
  fields("maxPointOffset", maxPointOffset);
}

Vec2 TextAnimation::OffsetOf(TextAnimationDirection direction) const {
  const auto place = static_cast<Alignment>(direction);  // both count row by row from the upper left
  const auto [left, right] = std::minmax(minPointOffset.x, maxPointOffset.x);
  const auto [bottom, top] = std::minmax(minPointOffset.y, maxPointOffset.y);
  return {Lerp(left, right, AlignX(place)), Lerp(bottom, top, AlignY(place))};
}

void TextAnimation::Play(bool fadeIn, TextAnimationDirection direction) {
  routine.Stop();
  routine = Run([this, fadeIn, offset = OffsetOf(direction)]() -> Routine {
    for (double time = 0; PoseLetters(fadeIn, offset, static_cast<float>(time += GetWorld().clock.delta));)
      co_await NextFrame();
    routine = {};
    OnAnimationComplete.Fire();
  });
}

bool TextAnimation::PoseLetters(bool fadeIn, Vec2 offset, float time) const {
  const Ref<Text> text = Owner().Get<Text>();
  text->ResetLetters();
  float start = 0;
  for (Text::Letter& letter : text->Letters()) {
    if (!letter.visible) continue;
    const float eased = animationCurve.At(Clamp01((time - start) / std::max(animationTimeForCharacter, 0.001f)));
    const float presence = fadeIn ? eased : 1 - eased;
    letter.moved.fill(offset * (1 - presence));
    for (Color& corner : letter.colors) corner.a *= Clamp01(presence);
    start += animationTimeBetweenCharacter;
  }
  return !text->Letters().empty() && time < start + animationTimeForCharacter;
}

void TopCenterTextView::Describe(Fields& fields) {
  fields("text", text);
  fields("textAnimation", textAnimation);
}

void TopCenterTextView::Created() {
  Keep(textAnimation->OnAnimationComplete.On([this] {
    if (!show) text->SetEnabled(false);
    Call(std::exchange(pending, {}));
  }));
}

void TopCenterTextView::ShowText(const TextEntity& entity, Callback onComplete) {
  show = true;
  pending = std::move(onComplete);
  text->gradient.reset();
  if (entity.UseGradient)
    text->gradient = {entity.TopLeftColor, entity.TopRightColor, entity.BottomLeftColor, entity.BottomRightColor};
  if (entity.TextMaterial) text->material = entity.TextMaterial;
  text->text = entity.Text;
  text->color = entity.FontColor;
  text->size = entity.FontSize;
  text->SetEnabled(true);
  textAnimation->PlayShowTextAnimation(entity.Direction);
}

void TopCenterTextView::HideText(const TextEntity& entity, Callback onComplete) {
  show = false;
  pending = std::move(onComplete);
  textAnimation->PlayHideTextAnimation(entity.Direction);
}

}  // namespace lumora
