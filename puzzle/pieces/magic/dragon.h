#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/dragon.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/effects/effects.h"

// The dragon, the hoard that it sits on, and its coins.
namespace lumora {

class DragonView final : public AnimatedViewOf<DragonView> {
 public:
  static constexpr const char* POOL_KEY = "DragonView";
  void PlayTakeoff() { Trigger("Takeoff"); }
  void PlayLanding() { Trigger("Landing"); }
  void PlayCoinCollect() { Trigger("CoinCollect"); }
  Object& CoinReference() const { return coinReference ? *coinReference : Owner(); }  // where its coins appear
  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> coinReference;
};
struct DragonCoinView final : PlainEffectView<DragonCoinView> {
  static constexpr const char* POOL_KEY = "DragonCoinView";
};

class PlayDragonTakeoffAnimation final : public Animation<puzzle::DragonTakeoffAnimationResult> {
  static constexpr double animationDuration = 1.85;
  void Play(const puzzle::DragonTakeoffAnimationResult& result, const Cue& cue) override;
};

class PlayDragonLandingAnimation final : public Animation<puzzle::DragonLandingAnimationResult> {
  static constexpr double animationDuration = 2.5;
  void Play(const puzzle::DragonLandingAnimationResult& result, const Cue& cue) override;
};

// A coin leaps out of the hoard and flies to its goal. The game does not wait for that flight.
class PlayDragonCoinCollectAnimation final : public Animation<puzzle::DragonCoinCollectResult> {
  static constexpr double animationDuration = 0.916;
  void Play(const puzzle::DragonCoinCollectResult& result, const Cue& cue) override;
};

}  // namespace lumora
