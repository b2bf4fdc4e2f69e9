#pragma once
#include <memory>
#include <set>

#include "modules/chests/chests_manager.h"
#include "ui/hud/map_rest.h"

namespace lumora {

// A chest for which there was no slot is offered when it is won. When that offer got no answer, as in a game that was
// killed, it comes once more as soon as the map is at rest.
class UnansweredOffers : public ITickable {
 public:
  void Inject(Injector& needs);
  void Tick() override;

 private:
  std::shared_ptr<ChestsManager> chests;
  std::shared_ptr<IPlayerProfileManager> profiles;
  MapRest rest;
  std::set<Guid> offered;
};

}  // namespace lumora
