#pragma once
#include <memory>

#include "puzzle/animations/animation.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/boosters/pre_game_boosters.h"

namespace lumora {

class SignalBus;
struct IAudioManager;

class MovesAmountAnimation final : public Animation<puzzle::MovesAmountResult> {
 public:
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::MovesAmountResult& moves, const Cue& cue) override;
  std::shared_ptr<SignalBus> signalBus;
};

// Three more moves fly to the counter.
class PlayPlus3Moves final : public Animation<puzzle::Plus3MovesResult> {
 public:
  using Rules = puzzle::PreGamePlus3MovesActivateAction;
  static constexpr double animationDuration = Rules::animationDuration / 1000.0;  // seconds until it flies
  static constexpr double scaleDuration = Rules::scaleDuration / 1000.0;          // of the flight
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::Plus3MovesResult&, const Cue& cue) override;
  std::shared_ptr<IAudioManager> audioManager;
};

// The moves have run out: the field makes room for an offer.
class PlayDownscaleAnimation final : public Animation<puzzle::DownscaleFieldViewResult> {
  void Play(const puzzle::DownscaleFieldViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
