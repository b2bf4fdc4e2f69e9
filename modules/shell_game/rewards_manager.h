#pragma once
#include <memory>
#include <vector>

#include "modules/shell_game/shuffler.h"

namespace lumora::shell_game {

// Shows what is in the chests, for a while or for good.
class RewardsManager {
 public:
  Event<> RewardsShown;  // and all are closed again
  Event<> LidsMoved;

  void Inject(Injector& needs);
  void SetUp(const Chests& all) { chests = &all; }

  void Show(bool forever);
  void FixedTick(float seconds);
  void Reset();

 private:
  void CloseAll();
  void OnClosed(IChest& chest);

  std::shared_ptr<RewardsManagerSettings> settings;
  const Chests* chests = nullptr;
  bool isStarted = false, showForever = false;
  float timeLeft = 0;            // seconds
  std::vector<IChest*> closing;  // it waits for
  std::vector<Subscription> hearing;
};

}  // namespace lumora::shell_game
