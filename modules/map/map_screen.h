#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "modules/map/map_stop.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {

// Shows how far the player has come and which level is next, and starts it.
class MapScreen final : public Component {
 public:
  Ref<LevelCaption> caption;
  Ref<Object> play, everythingPlayed;  // one of them shows
  std::vector<Ref<MapStop>> stops;     // in the order of the road, which begins anew after the last one
  Ref<Object> player;                  // stands at the level that comes next

  void Play();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void ShowRoad(Level level, bool isNew);

  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
