#pragma once
#include <memory>
#include <span>

#include "puzzle/animations/goals/flights.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/features/bonuses/bonus_generators.h"
#include "puzzle/features/bonuses/combinations.h"

// The life of bonus pieces.
namespace lumora {

class BonusView;
class SignalBus;

class PlayGenerateBonus final : public Animation<puzzle::BonusGenerationResult> {
 public:
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::BonusGenerationResult& bonus, const Cue& cue) override;
  void TrackAnalytic(const puzzle::Match3Chip& chip) const;
  std::shared_ptr<SignalBus> signalBus;
};

// A bonus goes off. Its views stay on the board until nothing is left to see.
template <class Result>
class BonusActivation : public Animation<Result> {
 public:
  void Inject(Injector& needs);

 protected:
  void Report(const puzzle::ComponentClass& bonus, std::span<const puzzle::ComponentClass* const> parts) const;

 private:
  std::shared_ptr<SignalBus> signalBus;
};

class PlayActivateBonusAnimation final : public BonusActivation<puzzle::ActivateBonusViewResult> {
  void Play(const puzzle::ActivateBonusViewResult& bonus, const Cue& cue) override;
};
class PlayActivateBombPlusRocketBonusAnimation final
    : public BonusActivation<puzzle::ActivateBombPlusRocketBonusViewResult> {
  void Play(const puzzle::ActivateBombPlusRocketBonusViewResult& bonus, const Cue& cue) override;
};
// Lightning strikes other pieces. Without any, the bulb just goes out.
class PlayBulbActivationAnimation final : public BonusActivation<puzzle::ActivateBulbBonusResult> {
  void Play(const puzzle::ActivateBulbBonusResult& bulb, const Cue& cue) override;
};

class PlayRotateRocketAnimation final : public Animation<puzzle::RotateRocketViewResult> {
  void Play(const puzzle::RotateRocketViewResult& rocket, const Cue& cue) override;
};

class PlayFlyBonusToTargetAnimation final : public FlightAnimation<puzzle::CollectBonusViewResult> {
  void Play(const puzzle::CollectBonusViewResult& bonus, const Cue& cue) override;
};

}  // namespace lumora
