#pragma once
#include <vector>

#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/view/effects/effects.h"

// Multipliers, and the pieces that they have doubled.
namespace lumora {

// Doubles what goes through it, except through its walls.
class MultiplierChipView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "MultiplierChipView";
  void ShowWalls(bool left, bool top, bool right, bool bottom);
  std::string PoolKey() const override { return POOL_KEY; }
  void Describe(Fields& fields) override { fields("walls", walls); }
  void CheckContent(ContentCheck& check) const override;

 private:
  std::vector<Ref<Object>> walls;  // left, top, right, bottom
};

struct MultiplierEffect final : PlainEffectView<MultiplierEffect> {
  static constexpr const char* POOL_KEY = "MultiplierEffect";
};

// Something bumped against a multiplier.
class PlayMultiplierAnimation final : public Animation<puzzle::MultiplierAnimationResult> {
  void Play(const puzzle::MultiplierAnimationResult& bump, const Cue& cue) override;
};

// A multiplied piece sparkles and trembles before it goes.
class PlayApplyMultiplier final : public FlightAnimation<puzzle::ApplyMultiplierResult> {
 public:
  static constexpr double FlightStart = 1;  // seconds after the start of the batch

 private:
  void Play(const puzzle::ApplyMultiplierResult& piece, const Cue& cue) override;
};

}  // namespace lumora
