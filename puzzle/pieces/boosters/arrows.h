#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/view/effects/effects.h"

// The arrow and the volley of arrows. Their times count from the start of the batch.
namespace lumora {

// Takes aim at its place, and strikes it in its outro.
struct ArrowShot final : PlainEffectView<ArrowShot> {
  static constexpr const char* POOL_KEY = "ArrowShot";
  void Aim(bool strikesByItself);
  void Strike();
  void CheckContent(ContentCheck& check) const override;
};

class PlayArrowShot final : public Animation<puzzle::ArrowShotResult> {
 public:
  static constexpr double Length = 1;  // seconds

 private:
  void Play(const puzzle::ArrowShotResult& shot, const Cue& cue) override;
};

// They take aim one after the other, and strike together.
class PlayArrowVolley final : public Animation<puzzle::ArrowVolleyResult> {
 public:
  static constexpr double delayBetweenArrows = 0.2, ArrowIntroTime = 0.9, ArrowOutroTime = 0.1;  // seconds

 private:
  void Play(const puzzle::ArrowVolleyResult& volley, const Cue& cue) override;
};

}  // namespace lumora
