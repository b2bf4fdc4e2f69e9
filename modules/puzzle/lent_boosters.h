#pragma once
#include <memory>
#include <vector>

#include "engine/objects/value_fields.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/services.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {

class Injector;

struct LentBoostersPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<LentBoostersPlayerProfile> FullName =
      "Modules.ZudaDerView.Entities.LentBoostersPlayerProfile";
  std::vector<Guid> Boosters;  // their items, spent on a level without a move yet
  void Describe(Fields& fields) override { fields("Boosters", Boosters, {CofferDontSave}); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// Boosters that are spent on a level come back when it is left without a move, as its life does: at once, or on the map
// when the program has ended meanwhile.
class LentBoosters {
 public:
  void Inject(Injector& needs);

  void Spend(const Guid& booster);  // one of this item, once the level has opened

  void OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal);
  void OnMovesChanged(const OnLevelMovesChangedSignal& signal);
  void OnLevelLeft(const GameFieldExitFlowParametrizedSignal&) { GiveBack(); }
  void OnMapEntered(const OnRegionsEnteredSignal&) { GiveBack(); }

 private:
  void GiveBack();

  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  int movesLeft = 0;
};

}  // namespace lumora
