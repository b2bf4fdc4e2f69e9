#pragma once
#include "engine/time/tween.h"

namespace lumora {

class Animator;
class Image;
class Slider;

// The star beside the meter, which sways for ever.
class BonusStar final : public Component {
 public:
  void BurstStar();
  void Start() override;
  void CheckContent(ContentCheck& check) const override;
  void Describe(Fields& fields) override;

 private:
  Ref<Object> burst;   // its rays
  Ref<Object> holder;  // its body
  Ref<Animator> starAnimator;
};

// Fills up with every match, in percent. When it is full it may turn blue and show the super star. It is only there
// while it has something to show: where no match fills it, it comes and goes with that star.
class GlintStarMeterView final : public Component {
 public:
  Vec3 SuperStarPosition() const { return superStar->Position(); }  // in the world
  Vec3 BonusStarPosition() const { return bonusStar->Owner().Position(); }
  Object* MatchMeterEffectsLayer() const { return effectLayer.Get(); }

  void SetPercent(float percent);  // moves there
  Tween ActivateSuperStarMode();   // may become part of a timeline
  void DeActivateSuperStarMode();
  void PlayExplodeAnim();

  void Describe(Fields& fields) override;
  void Created() override;
  void Update() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Tween Fill(float percent, double seconds) const;
  Tween Turn(bool blue) const;

  Ref<BonusStar> bonusStar;
  Ref<Object> superStar, effectLayer;
  Ref<Slider> slider;
  Ref<Image> regularSliderBg, blueSliderBg;
  Ref<Animator> superStartAnimator;
  Tween sliderAnimation;
  Tween modeChange;  // the newer one holds
  float currentPercent = 0;
};

}  // namespace lumora
