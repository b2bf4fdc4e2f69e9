#pragma once
#include <memory>

#include "engine/container.h"
#include "engine/object.h"
#include "engine/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "puzzle/view/hud.h"

namespace lumora {

// Shows which level comes next, and starts it.
class MapScreen final : public Component {
 public:
  Ref<LevelCaption> caption;
  Ref<Object> play, everythingPlayed;  // one of them shows

  void Play();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
