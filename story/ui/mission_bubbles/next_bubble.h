#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "base/event.h"
#include "engine/geometry/math.h"
#include "engine/services/container.h"
#include "framework/contracts/popups.h"
#include "ui/hud/map_rest.h"

namespace lumora {

class MapObjectBubbleView;
class ObjectBubblesViewManager;
struct IServices;

// Who gets the map back, after a mission or from elsewhere, sees what there is to do: when no bubble lies clear of the
// HUD, the camera goes to one. From then on it is the player's.
class NextBubble final : public ITickable {
 public:
  void Inject(Injector& needs);
  void Tick() override;

 private:
  // Repeatable missions count only where nothing else is left. The first is the one to show.
  std::vector<MapObjectBubbleView*> Offered() const;

  std::shared_ptr<ObjectBubblesViewManager> views;
  std::shared_ptr<IServices> services;
  std::shared_ptr<IPopupViewManager> popups;
  std::shared_ptr<Container> hud;  // null in a game without one
  MapRest map;
  std::vector<Subscription> listening;
  bool isDue = true;
  std::optional<Vec2> touched;  // where the camera was in the last frame, while a finger rests
};

}  // namespace lumora
