#pragma once
#include "engine/geometry/curve.h"
#include "engine/objects/object.h"
#include "framework/contracts/story.h"

namespace lumora {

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

}  // namespace lumora
