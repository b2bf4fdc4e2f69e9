#pragma once
#include <string>

#include "engine/animation/animator.h"
#include "framework/contracts/callbacks.h"

// Rewards that fly in a bow from where they were won to where they are counted.
namespace lumora {

// Where a flight begins.
class MoveAlongCurveSource final : public Component {
 public:
  std::string SourceName;
  bool useAnimation = false;
  Ref<Animator> sourceAnimator;
  std::string triggerName;

  void Describe(Fields& fields) override;
  void Depart();
};

// Where it ends. Its animation, if it has one, tells its end through OnCollectedAnimationComplete.
class MoveAlongCurveDestination final : public Component {
 public:
  std::string DestinationName;
  bool useAnimation = false;
  Ref<Animator> destinationAnimator;
  std::string triggerName;

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Arrive(Callback onComplete);
  void OnCollectedAnimationComplete();

 private:
  Callback onAnimationComplete;
};

class MoveAlongCurveAnimation final : public Component {
 public:
  float movementAnimationDelay = 0, movementAnimationDuration = 0;  // seconds
  Curve movementCurve;                                              // how far beside the straight line, over the flight
  float movementCurveStrength = 0;
  Vec3 scale{1, 1, 1};  // of the icon when it arrives
  std::string sourceName, destinationName;

  void Describe(Fields& fields) override;
  // The icon goes back to its place, switched off, when it has arrived. Completed is the flight only after the
  // destination's own animation. False: one of its ends is missing, and nobody will be called.
  bool StartAnimation(Object& icon, Callback onComplete, Callback onArrived);
  // For those whose flight begins within their own template.
  void CheckSourceWithin(const Object& top, ContentCheck& check) const;

 private:
  Routine Fly(Ref<Object> icon, Ref<MoveAlongCurveSource> source, Ref<MoveAlongCurveDestination> destination,
              Callback onComplete, Callback onArrived);
};

// How far a bow lies beside the straight way, at this share of it. A curve needs two keys to lead aside.
Vec3 SidewaysBy(const Curve& curve, float share, float strength, Vec3 way);

}  // namespace lumora
