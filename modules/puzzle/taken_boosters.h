#pragma once
#include <memory>

#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"

namespace lumora {

class Injector;

// Boosters that are taken into a level are spent with its first move. Who leaves it before still has them, as his life.
class TakenBoosters {
 public:
  void Inject(Injector& needs);

  void Take(const Guid& booster);  // one of this item, once the level has opened

  void OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal);
  void OnMovesChanged(const OnLevelMovesChangedSignal& signal);

 private:
  std::shared_ptr<IItemsManager> itemsManager;
  Items taken;
  int movesLeft = 0;
};

}  // namespace lumora
