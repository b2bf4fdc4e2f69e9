#pragma once
#include <memory>

#include "puzzle/animations/animation.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/score.h"

namespace lumora {

class SignalBus;
struct IAudioManager;

// A piece has counted for a goal. Its points are announced there; they show when the piece lands.
class PlayChipCollected final : public Animation<puzzle::ChipCollectedResult> {
 public:
  static constexpr double FlightTime = 0.5;  // seconds until it is heard landing
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::ChipCollectedResult& collected, const Cue& cue) override;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<SignalBus> signalBus;
};

class PlayScoreIncrease final : public Animation<puzzle::ScoreIncreasedResult> {
  void Play(const puzzle::ScoreIncreasedResult&, const Cue&) override {}  // the goals show it
};

}  // namespace lumora
