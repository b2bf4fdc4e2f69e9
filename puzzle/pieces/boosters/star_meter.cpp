/*
 * Moves the meter's slider, switches it to the blue super star mode and back, and keeps the star
 * beside it swaying. The fill that matches have earned is kept apart from what the slider shows:
 * the super star mode drives the slider to full, and leaving it returns to the stored percent. A
 * new mode change kills the one under way, so that two never pull at the slider. The meter puts
 * itself to sleep when idle, and SetPercent and ActivateSuperStarMode wake it.
 */
#include "puzzle/pieces/boosters/star_meter.h"

#include "engine/animation/animator.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "puzzle/view/board/template_needs.h"

namespace lumora {

// --- the star beside it

void BonusStar::Describe(Fields& fields) {
  fields("burst", burst);
  fields("holder", holder);
  fields("starAnimator", starAnimator);
}

// Four legs of half a second make a round of two seconds. It ends at height 0, where the next one
// sets out, so there is no jump. Both tweens repeat without end and are therefore tied to the life
// of the component.
void BonusStar::Start() {
  if (holder) {
    Tween sway = GetWorld().Use<Tweens>().Timeline();
    for (const float y : {3.0f, 0.0f, -3.0f, 0.0f})
      sway.Append(tween::MoveAnchored(*holder, {holder->GetPlace().position.x, y}, 0.5).With(Ease::Linear));
    sway.Repeat(-1).LivesWith(*this);
  }
  if (burst) tween::RotateFully(*burst, {0, 0, -360}, 2.4).With(Ease::Linear).Repeat(-1).LivesWith(*this);
}

void BonusStar::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("starAnimator", bool(starAnimator)).Of(starAnimator.Get()).Triggers({"burst"});
}

void BonusStar::BurstStar() {
  if (starAnimator) starAnimator->SetTrigger("burst");
}

// --- the meter

void GlintStarMeterView::Describe(Fields& fields) {
  fields("bonusStar", bonusStar);
  fields("superStar", superStar);
  fields("effectLayer", effectLayer);
  fields("slider", slider);
  fields("regularSliderBg", regularSliderBg);
  fields("blueSliderBg", blueSliderBg);
}

void GlintStarMeterView::Created() {
  if (superStar) superStartAnimator = superStar->Get<Animator>();
}

// With the fill at zero, the meter must still stay for a running mode change, a visible super star
// or stars in flight, whose parent is the effect layer.
void GlintStarMeterView::Update() {
  const bool isInUse =
      currentPercent > 0 || modeChange.IsActive() || superStar->IsActive() || effectLayer->ChildCount() > 0;
  Owner().SetActive(isInUse);
}

void GlintStarMeterView::CheckContent(ContentCheck& check) const {
  TemplateNeeds needs(check, *this);
  needs.Field("bonusStar", bool(bonusStar)).Field("superStar", bool(superStar)).Field("slider", bool(slider));
  needs.Field("effectLayer", bool(effectLayer));
  if (superStar) needs.Of(superStar->Get<Animator>()).Triggers({"explode"});
}

// Starts from whatever the slider shows. The time may come in negative, when the slider already
// stands below the percent it should go back to; it then jumps there.
Tween GlintStarMeterView::Fill(float percent, double seconds) const {
  Slider* target = slider.Get();
  return GetWorld()
      .Use<Tweens>()
      .Value<float>([=] { return target->value; }, [=](float value) { target->SetValue(value); }, percent,
                    std::max(0.0, seconds), target)
      .With(Ease::Linear);
}

// Both fades start together and cross. Either background may be missing.
Tween GlintStarMeterView::Turn(bool blue) const {
  Tween turning = GetWorld().Use<Tweens>().Timeline();
  if (blueSliderBg) turning.Insert(0, tween::Fade(*blueSliderBg, blue, 0.5).With(Ease::Linear));
  if (regularSliderBg) turning.Insert(0, tween::Fade(*regularSliderBg, !blue, 0.5).With(Ease::Linear));
  return turning;
}

void GlintStarMeterView::SetPercent(float percent) {
  Owner().SetActive(true);
  currentPercent = percent;
  sliderAnimation.Kill();
  sliderAnimation = Fill(percent, 0.5);
}

Tween GlintStarMeterView::ActivateSuperStarMode() {
  Owner().SetActive(true);
  sliderAnimation.Kill();
  modeChange.Kill();
  modeChange = GetWorld().Use<Tweens>().Timeline();
  // The slider moves 200 units a second, so from 40 to 100 it takes 0.3 seconds. The super star
  // appears only once the slider is full, and the blue follows.
  modeChange.Append(
      Fill(100, (slider->max - slider->value) / 200).OnComplete([star = superStar] { star->SetActive(true); }));
  return modeChange.Append(Turn(true));
}

void GlintStarMeterView::DeActivateSuperStarMode() {
  modeChange.Kill();
  modeChange = GetWorld().Use<Tweens>().Timeline();
  // The way back keeps the same pace and order: from 100 to a stored 40 in 0.3 seconds, then the
  // star goes, then the colour.
  modeChange.Append(Fill(currentPercent, (slider->value - currentPercent) / 200).OnComplete([star = superStar] {
    star->SetActive(false);
  }));
  modeChange.Append(Turn(false));
}

void GlintStarMeterView::PlayExplodeAnim() {
  if (superStartAnimator) superStartAnimator->SetTrigger("explode");
}

}  // namespace lumora
