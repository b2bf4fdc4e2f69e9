#include "modules/chests/unanswered_offers.h"

namespace lumora {

void UnansweredOffers::Inject(Injector& needs) {
  needs(chests);
  needs(profiles);
  rest.Inject(needs);
}

void UnansweredOffers::Tick() {
  constexpr double EnoughRest = 1.5;
  const auto& waiting = profiles->GetOrEmpty<ChestsPlayerProfileState>()->ChestsOutsideSlot;
  if (waiting.empty()) return rest.StartOver();
  if (rest.Seconds().value_or(0) < EnoughRest) return;
  for (const ChestOutsideSlot& chest : waiting)
    if (offered.insert(chest.Id).second) return void(chests->TryOpenChestOutsideSlot(chest.Id, {}));
}

}  // namespace lumora
