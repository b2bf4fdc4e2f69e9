#include "framework/views/text_animation.h"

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
  fields.Operation("PlayShowTextAnimation", &TextAnimation::PlayShowTextAnimation);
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

}  // namespace lumora
