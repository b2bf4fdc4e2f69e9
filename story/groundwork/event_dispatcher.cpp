/*
 * Files listeners under an event and a value type together, and passes a value only to those filed
 * under both.
 */
#include "story/groundwork/event_dispatcher.h"

namespace lumora {

Subscription EventDispatcherService::AddEventListener(EditorEventType event, std::function<void()> listener) {
  // An event without a value uses the type void, and its null pointer is never read.
  return Add(event, typeid(void), [listener = std::move(listener)](const void*) { listener(); });
}

Subscription EventDispatcherService::Add(Key event, std::type_index type, std::function<void(const void*)> listener) {
  return events[{event, type}].On(std::move(listener));
}

void EventDispatcherService::Dispatch(Key event, std::type_index type, const void* value) const {
  if (const auto found = events.find({event, type}); found != events.end()) found->second.Fire(value);
}

}  // namespace lumora
