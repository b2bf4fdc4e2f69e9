#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "modules/dice_game/rules/gameplay_manager.h"

namespace lumora::yatzy {

// The game's own tune, and what is heard of the dice.
class DiceGameSounds final : public Component {
 public:
  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  std::shared_ptr<YatzyGameplayManager> gameplayManager;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora::yatzy
