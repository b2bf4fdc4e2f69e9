#pragma once
#include <memory>
#include <vector>

#include "framework/contracts/services.h"
#include "modules/shell_game/board_settings.h"
#include "modules/shell_game/chest_contracts.h"
#include "modules/shell_game/shell_game_entity.h"

namespace lumora {
class Injector;
}

namespace lumora::shell_game {

using Chests = std::vector<std::shared_ptr<IChest>>;

// Swaps two closed chests after another, the first time one with a reward.
class Shuffler {
 public:
  Event<> Ended, SwapStarted;

  void Inject(Injector& needs);
  void SetUp(const Chests& chests, float minSwapLength);  // which it goes on looking at

  void Start();
  void FixedTick(float seconds);
  void Reset();

 private:
  struct Swap {
    std::shared_ptr<IChest> first, second;
    Vec3 firstCell, secondCell;  // where they came from
  };
  void StartSwap();
  void Land();

  std::shared_ptr<ShellGameEntity> game;
  std::shared_ptr<ShufflerSettings> settings;
  std::shared_ptr<IRandomManager> random;
  const Chests* chests = nullptr;
  float minSwapLength = 1;

  bool isStarted = false, isWaitingForAfterSwapDelay = false;
  float timeLeft = 0;  // seconds
  int swapsCount = 0;  // still to start
  int currentSwapNumber = 0;
  Swap swap;
};

}  // namespace lumora::shell_game
