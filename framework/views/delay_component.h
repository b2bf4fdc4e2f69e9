#pragma once
#include <memory>
#include <vector>

#include "engine/objects/bound_event.h"
#include "engine/objects/object.h"
#include "framework/routines/async_processor.h"

namespace lumora {

// Calls operations that a template binds, each group after its own time. Unused in this game.
class DelayComponent final : public Component {
 public:
  struct Entity {
    std::vector<BoundCalls> EngineEvent;
    float Delay = 0;  // seconds
    void Describe(Fields& fields);
  };
  std::vector<Entity> delayCalls;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void InvokeAll();

 private:
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
};

}  // namespace lumora
