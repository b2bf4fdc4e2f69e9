#include "ui/hud/map_rest.h"

#include "engine/device/touch_history.h"
#include "engine/objects/world.h"
#include "ui/hud/chest_view.h"
#include "ui/hud/hud_state_machine.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

void MapRest::Inject(Injector& needs) {
  needs.Optional(hud, "HudModuleContainer");
  needs.Optional(tutorials);
  needs(popups);
  needs(world);
}

void MapRest::StartOver() { since = world->clock.now; }

HudStateMachine* MapRest::Hud() { return hud ? hud->Get<HudStateMachine>().get() : nullptr; }

bool MapRest::IsShown() {
  const auto* const machine = Hud();
  return machine && machine->CurrentStateType() == HudStateStatus::Shown && !hud->Get<HudViewManager>()->IsLocked();
}

bool MapRest::IsFree() {
  if (!Hud()) return true;
  const bool isWanted =
      popups->IsPopups() || ChestView::HasOpenPopup(*world) || (tutorials && tutorials->TutorialInPlaying());
  return !isWanted && IsShown();
}

std::optional<double> MapRest::Seconds() {
  if (!Hud()) return {};
  const bool isTouched = world->Use<TouchHistory>().SecondsWithoutTouch() == 0;
  if (!IsFree() || isTouched) StartOver();
  return world->clock.now - since;
}

}  // namespace lumora
