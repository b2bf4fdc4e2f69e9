/*
 * Runs one bubble from opening to destruction: it shows the parts of its kind, grows, waits out
 * its duration, shrinks and removes its object. ShowBubble has to come first, since it stores the
 * target that GetTargetPosition and SetPosition ask. The timer, the target's end and outside
 * callers all close it through HideBubble, which acts only once. Measures are given in screen
 * pixels and turned back into canvas units when the bubble is placed.
 */
#include "story/ui/speech/story_bubble_view.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "engine/widgets/text.h"
#include "story/ui/speech/bubble_target.h"
#include "story/ui/views/localization.h"

namespace lumora {
namespace {

Vec3 Mirror(bool x, bool y = false) { return {x ? -1.f : 1.f, y ? -1.f : 1.f, 1}; }

}  // namespace

void StoryBubbleView::Balloon::Describe(Fields& fields) {
  fields("root", root);
  fields("bounds", bounds);
  fields("tailBottom", tailBottom);
  fields("tailTop", tailTop);
  fields("layoutElement", layoutElement);
  fields("localizedText", localizedText);
  fields("textElement", textElement);
  fields("maxWidth", maxWidth);
}

void StoryBubbleView::Balloon::Say(const OpenBubbleParameters& parameters) const {
  localizedText->SetTextKey(parameters.Text, parameters.RichText);
  layoutElement->preferredWidth = maxWidth;
  // The fixed width applies only to words that need more. With a limit of 400, a text of 250 stays
  // 250 wide, while one of 700 is held to 400 and wraps. The text has to be set before this, as
  // its width decides.
  layoutElement->SetEnabled(textElement->PreferredWidth() > maxWidth);
  // Done now so that GetSize measures the new words when the bubble is placed.
  RebuildLayout(*root);
}

void StoryBubbleView::Balloon::PointTail(bool isBelowTarget, bool isMirrored) const {
  tailTop->SetActive(isBelowTarget);
  tailBottom->SetActive(!isBelowTarget);
  (isBelowTarget ? tailTop : tailBottom)->SetLocalScale(Mirror(isMirrored));
}

void StoryBubbleView::Sign::Describe(Fields& fields) {
  fields("root", root);
  fields("bounds", bounds);
}

void StoryBubbleView::Describe(Fields& fields) {
  fields("canvasGroup", canvasGroup);
  fields("speech", speech);
  fields("thought", thought);
  fields("indicator", indicator);
  fields("exclamation", exclamation);
  fields("exclamationNormalSprite", exclamationNormalSprite);
  fields("exclamationFlippedSprite", exclamationFlippedSprite);
  fields("showCurve", showCurve);
  fields("hideCurve", hideCurve);
  fields("showDurationScale", showDurationScale);
  fields("hideDurationScale", hideDurationScale);
}

// Reduces all kinds to a root and bounds, so that measuring and switching need not tell balloons
// from signs.
StoryBubbleView::Sign StoryBubbleView::PartsOf(BubbleType type) const {
  if (type == BubbleType::Speech) return {speech.root, speech.bounds};
  if (type == BubbleType::Thought) return {thought.root, thought.bounds};
  return type == BubbleType::Indicator ? indicator : exclamation;
}

void StoryBubbleView::ShowBubble(IBubbleTarget& over, OpenBubbleParameters given) {
  parameters = std::move(given);
  target = over;
  Keep(over.OnTargetDestroyed.On([this] { HideBubble(); }));
  over.SetupTarget(parameters.Placement);

  for (const auto type : {BubbleType::Speech, BubbleType::Indicator, BubbleType::Thought, BubbleType::Exclamation})
    PartsOf(type).root->SetActive(type == parameters.Type);
  if (parameters.Type == BubbleType::Speech) speech.Say(parameters);
  if (parameters.Type == BubbleType::Thought) thought.Say(parameters);

  currentRoutine = Run([this]() -> Routine {
    SetPresence(0);
    co_await Follow(showCurve, showDurationScale);
    // Follow sets nothing when its seconds are 0, and the curve need not end at 1, so the full
    // size is set here.
    SetPresence(1);
    if (parameters.DurationInSeconds <= 0) co_return;
    co_await Seconds(parameters.DurationInSeconds);
    // HideBubble stops the routine in this handle, which would be the one now running, so the
    // handle is emptied first.
    currentRoutine = {};
    HideBubble();
  });
}

void StoryBubbleView::HideBubble() {
  // Sets the mark and tests its old value in one go, so later calls do nothing.
  if (std::exchange(isHidden, true)) return;
  currentRoutine.Stop();
  if (!IsWorking()) return;
  Run([this]() -> Routine {
    co_await Follow(hideCurve, hideDurationScale);
    SetPresence(0);
    // OnClose empties the callback as it takes it, so a later call has nothing left to run.
    OnClose();
    GetWorld().Destroy(Owner());
  });
}

Routine StoryBubbleView::Follow(const Curve& curve, float seconds) {
  const double start = GetWorld().clock.now;
  // Ends at the curve's length or at 1, whichever is less; with 0 seconds the body, and so its
  // division, is never reached. For 0.4 seconds, 0.1 seconds after the start is time 0.25.
  for (float time = 0; seconds > 0 && time < std::min(curve.Length(), 1.f);) {
    time = Clamp01(static_cast<float>(GetWorld().clock.now - start) / seconds);
    SetPresence(curve.At(time));
    co_await NextFrame();
  }
}

void StoryBubbleView::SetPresence(float presence) {
  // Only the opacity is clamped: a curve that rises above 1 makes the bubble larger than its full
  // size for a while.
  canvasGroup->alpha = Clamp01(presence);
  Owner().SetLocalScale({presence, presence, presence});
}

float StoryBubbleView::PixelsPerUnit() const {
  const Ref<Canvas> canvas = Canvas::Topmost(Owner());
  return canvas->Owner().WorldScale().x * canvas->PixelsPerUnit();
}

Vec2 StoryBubbleView::GetSize() const { return PartsOf(parameters.Type).bounds->GetRect().Size() * PixelsPerUnit(); }

Vec2 StoryBubbleView::GetRootOffset() const {
  const Sign parts = PartsOf(parameters.Type);
  Vec2 offset = parts.root->GetPlace().position;
  if (parameters.Type == BubbleType::Speech) offset = offset - parts.bounds->GetRect().Min();
  return offset * PixelsPerUnit();
}

Vec2 StoryBubbleView::GetTargetPosition() const { return target->GetTargetScreenPosition(); }

void StoryBubbleView::SetPosition(Vec2 position) {
  if (isHidden) return;
  const Vec2 real = target->GetRealTargetScreenPosition();
  const bool isBelow = position.y < real.y, isLeft = position.x < real.x;
  switch (parameters.Type) {
    case BubbleType::Speech:
      speech.PointTail(isBelow, isLeft);
      break;
    case BubbleType::Thought:
      // The two tails are mirrored on opposite sides: the upper one when the bubble is left of the
      // target, the lower one when it is not.
      thought.PointTail(isBelow, isBelow == isLeft);
      break;
    case BubbleType::Indicator:
      // There is no tail to choose here, so the whole sign is flipped, upside down when it is
      // below.
      indicator.root->SetLocalScale(Mirror(!isLeft, isBelow));
      break;
    case BubbleType::Exclamation:
      // Below the target another picture takes over, and only the sideways flip is done by scale.
      exclamationNormalSprite->SetActive(!isBelow);
      exclamationFlippedSprite->SetActive(isBelow);
      exclamation.root->SetLocalScale(Mirror(!isLeft));
      break;
  }
  // The reverse of the factor in GetSize: at 2 pixels per unit, pixel 300 becomes 150.
  Owner().SetAnchoredPosition(position / PixelsPerUnit());
}

}  // namespace lumora
