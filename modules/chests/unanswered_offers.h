#pragma once
#include <memory>
#include <set>

#include "engine/objects/world.h"
#include "framework/contracts/popups.h"
#include "modules/chests/chests_manager.h"

namespace lumora {

// A chest for which there was no slot is offered when it is won. When that offer got no answer, as in a game that was
// killed, it comes once more as soon as the map is at rest.
class UnansweredOffers : public ITickable {
 public:
  void Inject(Injector& needs);
  void Tick() override;

 private:
  bool IsMapAtRest();

  std::shared_ptr<ChestsManager> chests;
  std::shared_ptr<Container> hud;  // null in a game without one
  std::shared_ptr<IPlayerProfileManager> profiles;
  std::shared_ptr<IPopupViewManager> popups;
  std::shared_ptr<World> world;
  std::set<Guid> offered;
  double restsSince = 0;  // on the world's clock
};

}  // namespace lumora
