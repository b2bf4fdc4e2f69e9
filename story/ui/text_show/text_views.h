#pragma once
#include "engine/geometry/curve.h"
#include "engine/objects/object.h"
#include "framework/contracts/story.h"

// Large words over the map, such as the title of a chapter.
namespace lumora {

class Text;

// Lets the letters of the Text on its object fly in or out, one after the other. A new flight ends the one before.
class TextAnimation final : public Component {
 public:
  void PlayShowTextAnimation(TextAnimationDirection from) { Play(true, from); }
  void PlayHideTextAnimation(TextAnimationDirection to) { Play(false, to); }
  Event<> OnAnimationComplete;

  void Describe(Fields& fields) override;

 private:
  void Play(bool fadeIn, TextAnimationDirection direction);
  Vec2 OffsetOf(TextAnimationDirection direction) const;
  bool PoseLetters(bool fadeIn, Vec2 offset, float time) const;  // false: the last one has arrived

  Curve animationCurve = Curve::Linear();
  float animationTimeForCharacter = 0.5f, animationTimeBetweenCharacter = 0.01f;
  Vec2 minPointOffset, maxPointOffset;  // corners of the box in which the nine directions lie
  Routines::Handle routine;
};

// Of two calls in a row only the second calls back.
class TopCenterTextView final : public Component, public ITextView {
 public:
  void ShowText(const TextEntity& entity, Callback onComplete) override;
  void HideText(const TextEntity& entity, Callback onComplete) override;

  void Describe(Fields& fields) override;
  void Created() override;

 private:
  Ref<Text> text;
  Ref<TextAnimation> textAnimation;
  Callback pending;
  bool show = false;
};

}  // namespace lumora
