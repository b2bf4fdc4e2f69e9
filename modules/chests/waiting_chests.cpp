#include "modules/chests/waiting_chests.h"

#include <algorithm>

namespace lumora {

void WaitingChests::Inject(Injector& needs) {
  needs(chests);
  needs(profiles);
  rest.Inject(needs);
}

void WaitingChests::Tick() {
  constexpr double EnoughRest = 0.5;
  const auto& waiting = profiles->GetOrEmpty<ChestsPlayerProfileState>()->ChestsOutsideSlot;
  if (waiting.empty()) return rest.StartOver();
  if (rest.Seconds().value_or(0) < EnoughRest || chests->TakeIn()) return;
  const auto next = std::ranges::find(waiting, false, &ChestOutsideSlot::WasOffered);
  if (next != waiting.end()) chests->TryOpenChestOutsideSlot(next->Id, {});
}

}  // namespace lumora
