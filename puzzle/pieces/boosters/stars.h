#pragma once
#include <string>

#include "puzzle/animations/animation.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/boosters/star_meter.h"
#include "puzzle/view/effects/effects.h"

// The star meter, and the stars that it sends to the pieces of the board.
namespace lumora {

struct SuperGlintStarExplosion final : PlainEffectView<SuperGlintStarExplosion> {
  static constexpr const char* POOL_KEY = "SuperGlintStarExplosion";
};

// The stars that the star meter sends out. They are on as soon as they leave the pool.
class FlyingStar : public EffectView {
 public:
  void PlayHit();
  void CheckContent(ContentCheck& check) const override;
  void Describe(Fields& fields) override { fields("animator", animator); }
  void OnAddToPool(Object& poolRoot) override;
  void OnRemoveFromPool() override { IPoolable::OnRemoveFromPool(); }

 private:
  Ref<Animator> animator;
};
struct GlintFlyingStar final : FlyingStar {
  static constexpr const char* POOL_KEY = "GlintStarFlyingStars";
  std::string PoolKey() const override { return POOL_KEY; }
};
struct SuperGlintFlyingStar final : FlyingStar {
  static constexpr const char* POOL_KEY = "SuperGlintStarFlyingStars";
  std::string PoolKey() const override { return POOL_KEY; }
};

class PlayGlintStarFiller final : public Animation<puzzle::GlintStarMeterChangedViewResult> {
  void Play(const puzzle::GlintStarMeterChangedViewResult& meter, const Cue& cue) override;
};

class PlayRotateStarAnimation final : public Animation<puzzle::RotateStarViewResult> {
  void Play(const puzzle::RotateStarViewResult&, const Cue& cue) override;
};

// One star flies for as long as the result lasts, and bursts on its piece.
class PlayShootStarGlintsAnimation final : public Animation<puzzle::ShootGlintStarViewResult> {
 public:
  static constexpr double BurstTime = 1;

 private:
  void Play(const puzzle::ShootGlintStarViewResult& shot, const Cue& cue) override;
};

class PlaySetGlintStarSuperModeActive final : public Animation<puzzle::SetGlintStarSuperModeActive> {
  void Play(const puzzle::SetGlintStarSuperModeActive& mode, const Cue& cue) override;
};

// The board darkens around pieces that the super star may enchant, or lightens up without any. Unused in this game.
struct SlotsOverlayBySuperGlintStarResult {
  int32_t Delay = 0;  // milliseconds until it lightens up
  std::span<const Vec2Int> Slots;
  std::string ToString(const puzzle::ViewResult&) const { return puzzle::OverlayText(Slots); }
};
class PlaySlotsOverlayBySuperGlintStar final : public Animation<SlotsOverlayBySuperGlintStarResult> {
  void Play(const SlotsOverlayBySuperGlintStarResult& overlay, const Cue& cue) override;
};

// The super star sends a star to every piece of the chosen colour, one after the other.
class PlaySuperGlintStarEnchance final : public Animation<puzzle::EnchanceBySuperGlintStarResult> {
 public:
  static constexpr double Rhythm = 0.08;    // seconds from star to star, and until the first
  static constexpr double BurstTime = 0.5;  // that a star is seen after its hit
  static constexpr double FlightTime(float way) { return way * way / 35 * 0.5; }

 private:
  void Play(const puzzle::EnchanceBySuperGlintStarResult& chosen, const Cue& cue) override;
};

}  // namespace lumora
