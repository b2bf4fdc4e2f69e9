#pragma once
#include <memory>

#include "modules/chests/chests_manager.h"

namespace lumora {

// Cares for the chests that found no slot, one by one and whenever the map has been at rest for a moment: a slot that
// has become free takes one in, and each is offered once for opening right away.
class WaitingChests : public ITickable {
 public:
  void Inject(Injector& needs);
  void Tick() override;

 private:
  std::shared_ptr<ChestsManager> chests;
  std::shared_ptr<IPlayerProfileManager> profiles;
  MapRest rest;
};

}  // namespace lumora
