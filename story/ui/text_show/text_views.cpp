/*
 * Shows and hides words by setting up a Text and letting textAnimation move its letters. Both
 * calls leave their direction in show and their callback in pending, which the one completion
 * handler reads.
 */
#include "story/ui/text_show/text_views.h"

#include "engine/widgets/text.h"

namespace lumora {

void TopCenterTextView::Describe(Fields& fields) {
  fields("text", text);
  fields("textAnimation", textAnimation);
}

void TopCenterTextView::Created() {
  Keep(textAnimation->OnAnimationComplete.On([this] {
    // The text stays enabled until a hide has played out, or its letters would vanish at once.
    if (!show) text->SetEnabled(false);
    // Emptied before the call, so that a callback may start the next animation and leave its own
    // callback in pending.
    Call(std::exchange(pending, {}));
  }));
}

void TopCenterTextView::ShowText(const TextEntity& entity, Callback onComplete) {
  show = true;
  // Stored before the animation starts, because with an empty text it can complete within the
  // call.
  pending = std::move(onComplete);
  // A gradient from earlier words must not stay; a material does stay when the entity brings none.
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
