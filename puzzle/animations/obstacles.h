#pragma once
#include <memory>

#include "puzzle/animations/animation.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/features/obstacles/strength_obstacles.h"

// Pieces that stay where they are.
namespace lumora {

class CrateChipView;
class GoldenOreChipView;
class SignalBus;
struct IAudioManager;

// Not in use: an obstacle that is gone is destroyed like any other piece.
struct DestroyCrateViewResult {
  Vec2Int Position;
};
struct DestroyGoldenOreViewResult {
  Vec2Int Position;
};

// Loses a tier.
template <class Result, class TView>
class DecreaseStrengthAnimation : public Animation<Result> {
 public:
  void Inject(Injector& needs);

 private:
  void Play(const Result& hit, const Cue& cue) override;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IAudioManager> audioManager;
};
struct PlayCrateDecreaseStrengthAnimation final
    : DecreaseStrengthAnimation<puzzle::CrateStrengthDecreaseResult, CrateChipView> {};
struct PlayGoldenOreDecreaseStrengthAnimation final
    : DecreaseStrengthAnimation<puzzle::GoldenOreStrengthDecreaseResult, GoldenOreChipView> {};

template <class Result, class TView>
class DestroyObstacleAnimation : public Animation<Result> {
  void Play(const Result& result, const Cue& cue) override;
};
struct PlayDestroyCrateAnimation final : DestroyObstacleAnimation<DestroyCrateViewResult, CrateChipView> {};
struct PlayDestroyGoldenOre final : DestroyObstacleAnimation<DestroyGoldenOreViewResult, GoldenOreChipView> {};

// Something bumped against a multiplier.
class PlayMultiplierAnimation final : public Animation<puzzle::MultiplierAnimationResult> {
  void Play(const puzzle::MultiplierAnimationResult& bump, const Cue& cue) override;
};

}  // namespace lumora
