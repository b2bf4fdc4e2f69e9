#include "framework/views/delay_component.h"

#include "engine/services/container.h"

namespace lumora {

void DelayComponent::Entity::Describe(Fields& fields) {
  fields("EngineEvent", EngineEvent);
  fields("Delay", Delay);
}

void DelayComponent::Describe(Fields& fields) {
  fields("delayCalls", delayCalls);
  fields.Operation("InvokeAll", &DelayComponent::InvokeAll);
}

void DelayComponent::Inject(Injector& needs) { needs(asyncProcessor); }

void DelayComponent::InvokeAll() {
  for (const Entity& entity : delayCalls)
    asyncProcessor->ScheduleSeconds(entity.Delay, [events = entity.EngineEvent] {
      for (const BoundCalls& event : events) event.Invoke();
    });
}

}  // namespace lumora
