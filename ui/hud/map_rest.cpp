#include "ui/hud/map_rest.h"

#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "ui/hud/chest_view.h"
#include "ui/hud/hud_state_machine.h"

namespace lumora {

void MapRest::Inject(Injector& needs) {
  needs.Optional(hud, "HudModuleContainer");
  needs.Optional(tutorials);
  needs(popups);
  needs(world);
  std::shared_ptr<SignalBus> signalBus;
  needs(signalBus);
  listening.push_back(signalBus->On<StartTaskAnimationStarted>([this](auto&) { isPaying = true; }));
  listening.push_back(signalBus->On<StartTaskAnimationFinished>([this](auto&) { isPaying = false; }));
  listening.push_back(signalBus->On<OnLoadingStartedSignal>([this](auto&) { isPaying = false; }));
}

void MapRest::StartOver() { since = world->clock.real; }

HudStateMachine* MapRest::Hud() { return hud ? hud->Get<HudStateMachine>().get() : nullptr; }

bool MapRest::IsFree() {
  const auto* const machine = Hud();
  if (!machine) return true;
  const bool isWanted = isPaying || popups->IsPopups() || ChestView::HasOpenPopup(*world) ||
                        (tutorials && tutorials->TutorialInPlaying());
  return !isWanted && machine->CurrentStateType() == HudStateStatus::Shown;
}

std::optional<double> MapRest::Seconds() {
  if (!Hud()) return {};
  if (!IsFree()) StartOver();
  return world->clock.real - since;
}

}  // namespace lumora
