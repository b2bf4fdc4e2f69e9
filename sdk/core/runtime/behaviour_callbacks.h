#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "base/date_time.h"
#include "base/event.h"

namespace lumora {

// The SDK's hook into the frame loop and the life of the application. All of it happens on the main thread.
class BehaviourCallbacks {
 public:
  using UpdateCallback = std::function<void(float deltaTime, DateTime reliableUtcTime)>;

  // Every frame, in the order of subscription; one that is added meanwhile is called in that same frame.
  [[nodiscard]] Subscription ApplicationUpdate(UpdateCallback callback);
  Event<bool> PreFocusChanged, FocusChanged;  // in this order; true when the focus is gained
  Event<> ApplicationQuit;
  int FrameCount() const { return frameCount; }

  void InternalUpdate(float deltaTime, DateTime reliableUtcTime);

 private:
  struct Slot : Subscription::Slot {
    UpdateCallback callback;
  };
  std::vector<std::shared_ptr<Slot>> applicationUpdateActions;
  int frameCount = 0;
};

}  // namespace lumora
