#include "modules/chests/unanswered_offers.h"

#include "ui/hud/hud_state_machine.h"

namespace lumora {

void UnansweredOffers::Inject(Injector& needs) {
  needs(chests);
  needs.Optional(hud, "HudModuleContainer");
  needs(profiles);
  needs(popups);
  needs(world);
}

bool UnansweredOffers::IsMapAtRest() {
  const auto machine = hud ? hud->Get<HudStateMachine>() : nullptr;
  return machine && machine->CurrentStateType() == HudStateStatus::Shown && !popups->IsPopups();
}

void UnansweredOffers::Tick() {
  constexpr double secondsOfRest = 1.5;
  const auto& waiting = profiles->GetOrEmpty<ChestsPlayerProfileState>()->ChestsOutsideSlot;
  const double now = world->clock.real;
  if (waiting.empty() || !IsMapAtRest()) restsSince = now;
  if (now - restsSince < secondsOfRest) return;
  for (const ChestOutsideSlot& chest : waiting)
    if (offered.insert(chest.Id).second) return void(chests->TryOpenChestOutsideSlot(chest.Id, {}));
}

}  // namespace lumora
