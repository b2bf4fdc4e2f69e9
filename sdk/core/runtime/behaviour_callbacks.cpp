#include "sdk/core/runtime/behaviour_callbacks.h"

#include "base/log.h"

namespace lumora {

Subscription BehaviourCallbacks::ApplicationUpdate(UpdateCallback callback) {
  const auto& slot = applicationUpdateActions.emplace_back(std::make_shared<Slot>());
  slot->callback = std::move(callback);
  return Subscription(slot);
}

void BehaviourCallbacks::InternalUpdate(float deltaTime, DateTime reliableUtcTime) {
  for (size_t i = 0; i < applicationUpdateActions.size(); ++i) {
    Slot& slot = *applicationUpdateActions[i];
    if (!slot.ended) log::Guarded([&] { slot.callback(deltaTime, reliableUtcTime); });
  }
  std::erase_if(applicationUpdateActions, [](const auto& slot) { return slot->ended.load(); });
  ++frameCount;
}

}  // namespace lumora
