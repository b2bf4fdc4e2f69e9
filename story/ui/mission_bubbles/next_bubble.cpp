#include "story/ui/mission_bubbles/next_bubble.h"

#include <algorithm>

#include "engine/device/input.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/ui/mission_bubbles/bubbles_view_manager.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

static bool Holds(const Rect& part, const Rect& thing) {
  return part.Contains(thing.Min()) && part.Contains(thing.Max());
}

void NextBubble::Inject(Injector& needs) {
  needs(views);
  needs(services);
  needs(popups);
  needs.Optional(hud, "HudModuleContainer");
  map.Inject(needs);
  std::shared_ptr<SignalBus> signalBus;
  needs(signalBus);
  listening.push_back(signalBus->On<OnLoadingStartedSignal>([this](auto&) { isDue = true; }));
  listening.push_back(signalBus->On<OnMissionCompletedSignal>([this](auto&) { isDue = true; }));
}

void NextBubble::Tick() {
  if (!isDue || !map.IsShown()) return;  // a tutorial may point to that very bubble, so it is not waited for
  const BasePopup* const popup = popups->CurrentOpenedPopup();
  const bool isUnseen = popup && popup->CoversAll();  // behind a loading screen it is there at once
  if (popups->IsPopups() && !isUnseen) return;

  const std::vector<MapObjectBubbleView*> bubbles = Offered();
  if (bubbles.empty()) return;
  CameraController& camera = services->Camera->Controller();
  if (camera.IsTaken()) return;  // it may still be on the way that a mission gave it
  // A tap or a resting finger only delays it. Who drags the map looks for himself.
  if (!isUnseen && camera.GetWorld().Use<Input>().IsDown()) {
    const Vec2 place = camera.Owner().Position().XY();
    isDue = place == touched.value_or(place);
    touched = isDue ? std::optional(place) : std::nullopt;
    return;
  }
  touched.reset();
  isDue = false;
  const Rect part = hud->Get<HudViewManager>()->MapPart();
  const auto isSeen = [&](const MapObjectBubbleView* bubble) { return Holds(part, bubble->PlaceOnScreen()); };
  if (std::ranges::any_of(bubbles, isSeen)) return;
  const Rect next = bubbles.front()->PlaceOnScreen();
  camera.BringInto(part.Grown(-next.width / 2), next, isUnseen ? 0 : 0.6f);
}

std::vector<MapObjectBubbleView*> NextBubble::Offered() const {
  std::vector<MapObjectBubbleView*> bubbles;
  for (const Ref<MapObjectBubbleView>& view : views->Views())
    if (view && view->DataEntity()->IsOffered()) bubbles.push_back(view.Get());
  const auto rank = [](const MapObjectBubbleView* bubble) {
    const MapObjectBubbleDataEntity& data = *bubble->DataEntity();
    return data.InfoEntity->Repeatable * 2 + !data.HasEnoughResources();
  };
  std::ranges::stable_sort(bubbles, {}, rank);
  if (!bubbles.empty() && rank(bubbles.front()) < 2)
    std::erase_if(bubbles, [&](auto* bubble) { return rank(bubble) > 1; });
  return bubbles;
}

}  // namespace lumora
